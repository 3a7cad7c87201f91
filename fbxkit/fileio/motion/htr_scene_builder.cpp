#include "fbxkit/fileio/motion/htr_scene_builder.h"

#include "fbxkit/conversion/node_limits_editor.h"
#include "fbxkit/deformation/pose.h"
#include "fbxkit/fileio/motion/motion_scene.h"
#include "fbxkit/fileio/sampled_curves.h"
#include "fbxkit/mathematics/matrix4.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

/// Makes a bone of a segment without children: a short one along its X axis, whatever axis files state.
void AddEndNode(FbxScene& scene, FbxNode& node) {
    constexpr FbxVec4 kEnd(1, 0, 0, 0);
    FbxNode& end = FbxCreateMotionJoint(scene, FbxUtf8StringConcat(node.GetName(), "_End"));
    end.LclTranslation().Set(FbxToVec3(kEnd));
    FbxNodeLimitsEditor editor(end);
    editor.SetLimitAuto(kTranslationKind, false);
    editor.SetLimitAuto(kRotationKind, false);
    editor.SetLimitAxesEnabled(kTranslationKind, true);
    editor.SetLimitDefault(kTranslationKind, kEnd);
    end.UpdatePropertiesFromTransformData();
    node.AddChildNode(&end);
}

}  // namespace

void FbxHtrSceneBuilder::BuildNodes(FbxNode& parent) {
    const Vector<FbxHtrSegment>& segments = file.GetSegments();
    for (const FbxHtrSegment& segment : segments) {
        FbxNode& node = FbxCreateMotionJoint(scene, segment.name);
        if (options.translationInOffset) {
            node.SetRotationOffsetVector(kSourcePivotSet, segment.translation);
        } else {
            node.LclTranslation().Set(FbxToVec3(segment.translation));
        }
        const FbxVec4 angles = segment.rotation.RotationPartToEuler();
        if (options.rotationInPrerotation) {
            node.SetRotationActiveFlag(true);
            node.SetPreRotationVector(kSourcePivotSet, angles);
        } else {
            node.LclRotation().Set(FbxToVec3(angles));
        }
        node.UpdatePropertiesFromTransformData();
        nodes.push_back(&node);
    }
    // Only now: a parent may be listed behind its children.
    for (std::size_t i = 0; i < segments.size(); ++i) {
        const int above = segments[i].parent;
        (above < 0 ? parent : *nodes[above]).AddChildNode(nodes[i]);
        if (!segments[i].hasChildren) AddEndNode(scene, *nodes[i]);
    }
}

/// The file has all frames of a segment, then those of the next one.
bool FbxHtrSceneBuilder::AnimateNodes(FbxAnimLayer& layer, const FbxMotionTiming& timing) const {
    const Vector<FbxHtrSegment>& segments = file.GetSegments();
    Vector<std::int64_t> times;
    FbxVectorSamples translation, rotation, scaling;
    for (std::size_t section = 0; section < segments.size(); ++section) {
        if (section > 0 && !file.NextToken()) return false;
        const int index = file.ReadFrameTitle();
        if (index < 0) return false;
        const FbxHtrSegment& segment = segments[index];
        translation.Clear();
        rotation.Clear();
        scaling.Clear();
        FbxVec4 previous(0, 0, 0, 0);
        for (std::int32_t i = 0; i < file.GetFrameCount(); ++i) {
            FbxHtrFile::Frame frame;
            if (!file.ReadFrame(frame)) return false;
            if (!options.translationInOffset) frame.translation.AddInPlace(segment.translation);
            if (!options.rotationInPrerotation) frame.rotation = segment.rotation.Product(frame.rotation);
            FbxVec4 angles = frame.rotation.RotationPartToEuler();
            FbxUnrollEulerXYZ(angles, previous);
            translation.Add(frame.translation);
            rotation.Add(previous = angles);
            scaling.Add({1, 1, 1, 0});  // whatever the file says
        }
        if (section == 0) times = timing.TimesOf(translation.GetCount());
        const FbxNode& node = *nodes[index];
        translation.Store(*FbxAnimateProperty(node.LclTranslation(), layer), times);
        rotation.Store(*FbxAnimateProperty(node.LclRotation(), layer), times);
        scaling.Store(*FbxAnimateProperty(node.LclScaling(), layer), times);
    }
    return true;
}

void FbxHtrSceneBuilder::AddRestPose(std::string_view referenceName) const {
    FbxPose* const pose = FbxPose::CreateInContainer(&scene, FbxUtf8StringConcat(referenceName, "_RESTPOSE"));
    pose->SetPoseKind(false);
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        FbxTransformMatrix base = file.GetSegments()[i].rotation;
        base.SetTranslationOnly(file.GetSegments()[i].translation);
        pose->AddNodeMatrix(nodes[i], FbxMatrix4(base), true);
    }
}

}  // namespace fbxkit
