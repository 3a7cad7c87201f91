#include "fbxkit/fileio/motion/bvh_scene_builder.h"

#include <algorithm>
#include <cmath>

#include "fbxkit/conversion/node_limits_editor.h"
#include "fbxkit/fileio/motion/motion_scene.h"
#include "fbxkit/fileio/sampled_curves.h"
#include "fbxkit/mathematics/rotation_order.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

/// The Euler XYZ angles that turn the X axis to a direction of length 1.
FbxVec4 AimXAxis(const FbxVec4& direction) {
    FbxQuat turn(0, -direction.z, direction.y, direction.x + 1);
    if (std::fabs(turn.w) < 1e-9) turn = {0, 0, 1, 0};
    FbxTransformMatrix matrix;
    matrix.SetRotationPartQuat(turn);
    return matrix.RotationPartToEuler();
}

/// Makes a joint's values in a frame its translation and rotation.
class JointPose {
public:
    explicit JointPose(const FbxBvhJoint& joint)
        : joint(joint), channels(joint.channels, static_cast<std::size_t>(joint.channelCount)) {
        constexpr std::uint8_t kZYX[] = {FbxBvhJoint::kXRotation + 2, FbxBvhJoint::kXRotation + 1,
                                         FbxBvhJoint::kXRotation};
        isEulerXYZ = channels.size() >= 3 && std::ranges::equal(channels.last(3), kZYX) &&
                     std::ranges::count_if(channels, IsRotation) == 3;
    }
    bool HasTranslation() const { return !std::ranges::all_of(channels, IsRotation); }
    bool HasRotation() const { return std::ranges::any_of(channels, IsRotation); }

    FbxVec4 GetTranslation(const double* values) const {
        FbxVec4 translation = joint.offset;
        for (std::size_t i = 0; i < channels.size(); ++i) {
            if (!IsRotation(channels[i])) translation[channels[i]] = values[i];
        }
        return translation;
    }
    /// Answers Euler XYZ angles. The channel that is listed last turns first.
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
    bool isEulerXYZ;
};

}  // namespace

void FbxBvhSceneBuilder::BuildNodes(FbxNode& parent) {
    for (const FbxBvhJoint& joint : file.GetJoints()) {
        FbxNode& node = FbxCreateMotionJoint(scene, joint.name);
        nodes.push_back(&node);
        node.LclTranslation().Set(FbxToVec3(joint.offset));
        if (joint.parent < 0) {
            parent.AddChildNode(&node);
        } else {
            nodes[joint.parent]->AddChildNode(&node);
            LimitNode(node, joint);
        }
    }
}

/// Keeps a joint at its place, and lets it turn about the bone to its only child.
void FbxBvhSceneBuilder::LimitNode(FbxNode& node, const FbxBvhJoint& joint) const {
    FbxNodeLimitsEditor editor(node);
    editor.SetLimitAuto(kTranslationKind, false);
    editor.SetLimitDefault(kTranslationKind, joint.offset);
    if (joint.isEndSite) editor.SetLimitAuto(kRotationKind, false);
    if (joint.childCount == 1) {
        const FbxVec4& bone = file.GetJoints()[joint.lastChild].offset;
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
    node.UpdatePropertiesFromTransformData();
}

bool FbxBvhSceneBuilder::AnimateNodes(FbxAnimLayer& layer, const FbxMotionTiming& timing) const {
    Vector<double> values;
    const bool isComplete = file.ReadFrames(values);
    const std::size_t stride = file.GetChannelTotal();
    const std::size_t frameCount = stride == 0 ? 0 : values.size() / stride;
    const Vector<std::int64_t> times = timing.TimesOf(frameCount);

    FbxVectorSamples samples;
    samples.Reserve(frameCount);
    std::size_t column = 0;  // where the joint's values begin in each frame
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        const FbxBvhJoint& joint = file.GetJoints()[i];
        const FbxAnimCurveNode& translation = *FbxAnimateProperty(nodes[i]->LclTranslation(), layer);
        const FbxAnimCurveNode& rotation = *FbxAnimateProperty(nodes[i]->LclRotation(), layer);
        const JointPose pose(joint);
        if (pose.HasTranslation()) {
            samples.Clear();
            for (std::size_t frame = 0; frame < frameCount; ++frame)
                samples.Add(pose.GetTranslation(&values[frame * stride + column]));
            samples.Store(translation, times);
        }
        if (pose.HasRotation()) {
            samples.Clear();
            FbxVec4 previous(0, 0, 0, 0);
            for (std::size_t frame = 0; frame < frameCount; ++frame) {
                FbxVec4 angles = pose.GetRotation(&values[frame * stride + column]);
                FbxUnrollEulerXYZ(angles, previous);
                samples.Add(previous = angles);
            }
            samples.Store(rotation, times);
        }
        column += joint.channelCount;
    }
    return isComplete;
}

}  // namespace fbxkit
