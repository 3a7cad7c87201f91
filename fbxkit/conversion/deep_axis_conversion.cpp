#include "fbxkit/conversion/deep_axis_conversion.h"

#include "fbxkit/attributes/light.h"
#include "fbxkit/conversion/axis_rewriter.h"
#include "fbxkit/conversion/scene_remapping.h"
#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/pose.h"
#include "fbxkit/mathematics/axis_convention.h"
#include "fbxkit/rigging/constraint.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

/// The map that keeps a node's own axes, for cameras and lights: these look along the same one of their axes
/// in every scene. A change of handedness turns one axis round, the one that shows least. Null for other
/// nodes.
const FbxVectorMap* FindOwnAxes(const FbxNode& node, bool changesHandedness) {
    static constexpr FbxVectorMap kSame, kCamera = {{0, 1, 2}, {1, 1, -1}}, kLight = {{0, 1, 2}, {-1, 1, 1}};
    const FbxNodeAttribute* attribute = node.GetNodeAttribute();
    if (!attribute) return nullptr;
    switch (attribute->GetAttributeType()) {
        case FbxNodeAttributeType::kCamera:
        case FbxNodeAttributeType::kCameraStereo:
            return changesHandedness ? &kCamera : &kSame;
        case FbxNodeAttributeType::kLight: {
            const FbxLight::Type type = static_cast<const FbxLight&>(*attribute).LightType().Get();
            const bool hasDirection = type == FbxLight::Type::kInfinite || type == FbxLight::Type::kSpot ||
                                      type == FbxLight::Type::kArea;
            if (!hasDirection) return nullptr;
            return changesHandedness ? &kLight : &kSame;
        }
        default:
            return nullptr;
    }
}

class SceneConversion {
public:
    SceneConversion(const FbxAxisConvention& source, const FbxAxisConvention& target)
        : rewriter(source, target) {}

    void Convert(FbxScene& scene);

private:
    void Convert(FbxNode& node);
    void ConvertPivotSet(FbxNode& node, FbxNodePivotSetId set) const;
    void TurnChildrenBack(const FbxNode& node, const FbxVectorMap& ownAxes) const;
    void Convert(FbxPose& pose) const;
    void Convert(FbxCluster& cluster) const;

    FbxAxisRewriter rewriter;
};

void SceneConversion::Convert(FbxScene& scene) {
    for (FbxNode* node : scene.GetSrcObjects<FbxNode>()) Convert(*node);
    for (FbxNodeAttribute* attribute : scene.GetSrcObjects<FbxNodeAttribute>()) {
        FbxRewriteAttributeAxes(*attribute, rewriter);
    }
    for (FbxConstraint* constraint : scene.GetSrcObjects<FbxConstraint>()) {
        FbxRewriteConstraintAxes(*constraint, rewriter);
    }
    for (FbxPose* pose : scene.GetSrcObjects<FbxPose>()) Convert(*pose);
    for (FbxCluster* cluster : scene.GetSrcObjects<FbxCluster>()) Convert(*cluster);
    for (const FbxNode* node : scene.GetSrcObjects<FbxNode>()) {
        const FbxVectorMap* ownAxes = FindOwnAxes(*node, rewriter.ChangesHandedness());
        if (ownAxes && node->GetChildNodeCount() > 0) TurnChildrenBack(*node, *ownAxes);
    }
}

// Nodes

void SceneConversion::Convert(FbxNode& node) {
    for (const FbxNodePivotSetId set : {kSourcePivotSet, kDestinationPivotSet}) {
        // The angles of nodes are never evaluated as spheric ones.
        if (node.GetPivotSetRotationOrder(set) == kSphericXYZ) node.SetRotationOrderValue(set, kEulerXYZ);
    }
    if (!node.GetRotationLimits().IsActive() || node.GetRotationSpaceForLimitOnly(kSourcePivotSet)) {
        FbxActivatePlainRotation(node);
    }
    const std::int32_t oldOrder = node.GetPivotSetRotationOrder(kSourcePivotSet);
    for (const FbxNodePivotSetId set : {kSourcePivotSet, kDestinationPivotSet}) ConvertPivotSet(node, set);
    rewriter.Rewrite(node.LclTranslation(), rewriter.GetMap());
    rewriter.RewriteRotation(node.LclRotation(), oldOrder, node.GetPivotSetRotationOrder(kSourcePivotSet));
    rewriter.Rewrite(node.LclScaling(), rewriter.GetMagnitudeMap());

    const auto permute = [&](const FbxVec4& vector) {
        return rewriter.GetMagnitudeMap().Apply(FbxToVec3(vector));
    };
    node.SetRotationStiffnessVector(permute(node.GetRotationStiffnessVector()));
    node.SetMinDampRangeVector(permute(node.GetMinDampRangeVector()));
    node.SetMinDampStrengthVector(permute(node.GetMinDampStrengthVector()));
    node.SetMaxDampRangeVector(permute(node.GetMaxDampRangeVector()));
    node.SetMaxDampStrengthVector(permute(node.GetMaxDampStrengthVector()));
    node.SetPreferedAngleVector(permute(node.GetPreferedAngleVector()));

    if (node.GetTransformData().HasLimitValues()) {
        node.SetLimits(kTranslationKind, rewriter.GetMap().Apply(node.GetTranslationLimits()));
        node.SetLimits(kRotationKind, rewriter.GetAngleMap().Apply(node.GetRotationLimits()));
        node.SetLimits(kScalingKind, rewriter.GetMagnitudeMap().Apply(node.GetScalingLimits()));
    }
    node.UpdatePropertiesFromTransformData();
}

void SceneConversion::ConvertPivotSet(FbxNode& node, FbxNodePivotSetId set) const {
    const auto move = [&](const FbxVec4& point) { return rewriter.GetMap().Apply(FbxToVec3(point)); };
    const auto turn = [&](const FbxVec4& angles) { return rewriter.ApplyToRotation(FbxToVec3(angles)); };
    node.SetRotationOffsetVector(set, move(node.GetRotationOffsetVector(set)));
    node.SetRotationPivotVector(set, move(node.GetRotationPivotVector(set)));
    node.SetScalingOffsetVector(set, move(node.GetScalingOffsetVector(set)));
    node.SetScalingPivotVector(set, move(node.GetScalingPivotVector(set)));
    node.SetGeometricTranslation(set, move(node.GetGeometricTranslation(set)));
    node.SetGeometricRotation(set, turn(node.GetGeometricRotation(set)));
    node.SetGeometricScaling(set, rewriter.GetMagnitudeMap().Apply(FbxToVec3(node.GetGeometricScaling(set))));
    node.SetPreRotationVector(set, turn(node.GetPreRotationVector(set)));
    node.SetRotationOrderValue(set, rewriter.ApplyToRotationOrder(node.GetPivotSetRotationOrder(set)));

    const FbxVec4& postRotation = node.GetPostRotationVector(set);
    if (const FbxVectorMap* ownAxes = FindOwnAxes(node, rewriter.ChangesHandedness())) {
        // The node's own side of its transform comes first, and the post-rotation is inverted there.
        FbxTransformMatrix rotation;
        rotation.SetRotationPartEuler(postRotation);
        rotation = ownAxes->ToMatrix().Product(rotation).Product(rewriter.GetMatrix().Transposed());
        node.SetPostRotationVector(set, rotation.GetRotationEuler());
    } else {
        node.SetPostRotationVector(set, turn(postRotation));
    }
}

/// Turns the children of a camera or light back, since they follow its axes, which aren't rewritten.
void SceneConversion::TurnChildrenBack(const FbxNode& node, const FbxVectorMap& ownAxes) const {
    const FbxVectorMap& map = rewriter.GetMap();
    FbxVectorMap back;
    for (int axis = 0; axis < 3; ++axis) {
        back.from[map.from[axis]] = axis;
        back.factors[map.from[axis]] = map.factors[axis] * ownAxes.factors[map.from[axis]];
    }
    FbxSceneRemapper(back).RemapChildren(node);
}

// Where everything was

void SceneConversion::Convert(FbxPose& pose) const {
    const FbxMatrix4 matrix = rewriter.GetMatrix(), inverse = rewriter.GetMatrix().Transposed();
    for (int i = 0; i < pose.GetEntryCount(); ++i) {
        pose.SetEntryMatrix(i, matrix.Product(pose.GetEntryMatrix(i)).Product(inverse));
    }
}

void SceneConversion::Convert(FbxCluster& cluster) const {
    cluster.SetTransform(rewriter.Apply(cluster.GetTransform()));
    cluster.SetTransformLink(rewriter.Apply(cluster.GetTransformLink()));
    cluster.SetAssociateModelTransform(rewriter.Apply(cluster.GetAssociateModelTransform()));
    if (cluster.HasTransformParent())
        cluster.SetTransformParent(rewriter.Apply(cluster.GetTransformParent()));
}

}  // namespace

void FbxConvertSceneAxisDeep(FbxScene* scene, const FbxAxisConvention& wanted) {
    if (!scene) return;
    FbxGlobalSettings& settings = *scene->GetGlobalSettings();
    const FbxAxisConvention source = settings.GetAxisConvention();
    const FbxAxisConvention target = wanted.GetUsable();
    if (source == target) return;
    settings.SetAxisConvention(target);
    SceneConversion(source, target).Convert(*scene);
}

}  // namespace fbxkit
