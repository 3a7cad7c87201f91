// The nodes of the joints and their animation.
#include <algorithm>
#include <cmath>

#include "fbxkit/conversion/node_limits_editor.h"
#include "fbxkit/fileio/motion/bvh_file.h"
#include "fbxkit/fileio/motion/motion_scene.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/rotation_order.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

/// The Euler XYZ angles that turn the X axis to the direction, which has length 1.
FbxVec4 AimXAxis(const FbxVec4& direction) {
    FbxQuat turn(0, -direction.z, direction.y, direction.x + 1);
    if (std::fabs(turn.w) < 1e-9) turn = {0, 0, 1, 0};
    FbxTransformMatrix matrix;
    matrix.SetRotationPartQuat(turn);
    return matrix.RotationPartToEuler();
}

/// A joint's part of a frame.
class FramePose {
public:
    explicit FramePose(const FbxBvhJoint& joint)
        : joint(joint), channels(joint.channels, static_cast<std::size_t>(joint.channelCount)) {
        constexpr std::uint8_t kZYX[] = {FbxBvhJoint::kXRotation + 2, FbxBvhJoint::kXRotation + 1,
                                         FbxBvhJoint::kXRotation};
        for (const std::uint8_t channel : channels) {
            (IsRotation(channel) ? hasRotation : hasTranslation) = true;
        }
        isEulerXYZ = channels.size() >= 3 && std::ranges::equal(channels.last(3), kZYX) &&
                     std::ranges::count_if(channels, IsRotation) == 3;
    }
    bool HasTranslation() const { return hasTranslation; }
    bool HasRotation() const { return hasRotation; }

    FbxVec4 GetTranslation(const double* values) const {
        FbxVec4 translation = joint.offset;
        for (std::size_t i = 0; i < channels.size(); ++i) {
            if (!IsRotation(channels[i])) translation[channels[i]] = values[i];
        }
        return translation;
    }
    /// Euler XYZ. The channel that is listed last turns first.
    FbxVec4 GetRotation(const double* values) const {
        if (isEulerXYZ) {
            const double* const last = values + channels.size();
            return {last[-1], last[-2], last[-3], 0};
        }
        FbxTransformMatrix rotation;
        for (std::size_t i = 0; i < channels.size(); ++i) {
            if (!IsRotation(channels[i])) continue;
            FbxVec4 angles(0, 0, 0, 0);
            angles[channels[i] - FbxBvhJoint::kXRotation] = values[i];
            rotation = rotation.Product(FbxRotationOrderValue().AnglesToMatrix(angles));
        }
        return rotation.RotationPartToEuler();
    }

private:
    static bool IsRotation(std::uint8_t channel) { return channel >= FbxBvhJoint::kXRotation; }

    const FbxBvhJoint& joint;
    std::span<const std::uint8_t> channels;
    bool hasTranslation = false;
    bool hasRotation = false;
    bool isEulerXYZ = false;
};

}  // namespace

// Nodes

void FbxBvhFile::BuildNodes(FbxScene& scene, FbxNode& parent, FbxAnimLayer& layer) {
    for (FbxBvhJoint& joint : joints) {
        FbxNode& node = FbxCreateMotionJoint(scene, joint.name);
        joint.node = &node;
        if (joint.parent < 0) {
            parent.AddChildNode(&node);
        } else {
            joints[static_cast<std::size_t>(joint.parent)].node->AddChildNode(&node);
            node.LclTranslation().Set(FbxToVec3(joint.offset));
            LimitJoint(joint);
        }
        joint.translation = FbxAnimateMotion(node.LclTranslation(), layer);
        joint.rotation = FbxAnimateMotion(node.LclRotation(), layer);
    }
}

/// Keeps the joint at its place, and lets it turn about the bone to its only child.
void FbxBvhFile::LimitJoint(const FbxBvhJoint& joint) const {
    FbxNodeLimitsEditor editor(*joint.node);
    editor.SetLimitAuto(kTranslationKind, false);
    editor.SetLimitDefault(kTranslationKind, joint.offset);
    if (joint.isEndSite) editor.SetLimitAuto(kRotationKind, false);
    if (joint.childCount == 1) {
        const FbxVec4& bone = joints[static_cast<std::size_t>(joint.lastChild)].offset;
        if (const double length = bone.Length3(); length > 0) {
            const FbxVec4 aim = AimXAxis(bone.Divided(length));
            editor.SetLimitAuto(kRotationKind, false);
            editor.SetLimitDefault(kRotationKind, aim);
            editor.SetRotationAxis(aim);
            editor.SetRotationType(0);
            editor.SetLimitMin(kRotationKind, {-180, -150, -150, 0});
            editor.SetLimitMax(kRotationKind, {150, -150, -150, 0});
        }
    }
    joint.node->UpdatePropertiesFromTransformData();
}

// Frames

bool FbxBvhFile::ReadMotion(FbxTimeValue start, FbxTimeValue period) {
    Vector<double> values;
    const bool isComplete = ReadFrames(values);
    const std::size_t count = channelTotal == 0 ? 0 : values.size() / channelTotal;
    if (count == 0) return isComplete;

    Vector<std::int64_t> times;
    times.reserve(count);
    for (FbxTimeValue time = start; times.size() < count; time += period) times.push_back(time.GetTicks());

    FbxMotionTrack track;
    track.Reserve(count);
    const double* column = values.data();
    for (const FbxBvhJoint& joint : joints) {
        const FramePose pose(joint);
        const auto forEachFrame = [&](const auto& read) {
            track.Clear();
            for (std::size_t frame = 0; frame < count; ++frame) {
                track.Add(read(column + frame * channelTotal));
            }
        };
        if (pose.HasTranslation()) {
            forEachFrame([&](const double* frame) { return pose.GetTranslation(frame); });
            track.Store(*joint.translation, times);
        }
        if (pose.HasRotation()) {
            FbxVec4 previous(0, 0, 0, 0);
            forEachFrame([&](const double* frame) {
                FbxVec4 angles = pose.GetRotation(frame);
                FbxUnrollEulerXYZ(angles, previous);
                return previous = angles;
            });
            track.Store(*joint.rotation, times);
        }
        column += joint.channelCount;
    }
    return isComplete;
}

/// One frame after the other, each with the values of all joints.
bool FbxBvhFile::ReadFrames(Vector<double>& values) {
    constexpr std::size_t kShortestValue = 2;  // a digit and what separates it from the next
    const auto count = static_cast<std::size_t>(frameCount);
    values.reserve(std::min(count * channelTotal, GetBytesLeft() / kShortestValue + channelTotal));
    for (std::size_t frame = 0; frame < count; ++frame) {
        if (!NextToken()) return false;
        for (std::size_t i = 0; i < channelTotal; ++i) {
            double value;
            if (!ReadCoordinate(value)) {
                values.resize(frame * channelTotal);
                return false;
            }
            values.push_back(value);
        }
    }
    return true;
}

}  // namespace fbxkit
