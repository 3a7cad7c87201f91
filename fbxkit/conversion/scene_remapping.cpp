#include "fbxkit/conversion/scene_remapping.h"

#include "fbxkit/conversion/conversion_nodes.h"
#include "fbxkit/conversion/scene_objects.h"
#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/pose.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/node_attribute.h"
#include "fbxkit/scene/node_walk.h"

namespace fbxkit {
namespace {

void RemapLimits(FbxNode& node, FbxTransformKind kind, const FbxVectorMap& map) {
    if (node.GetTransformData().HasLimitValues()) node.SetLimits(kind, map.Apply(node.GetLimits(kind)));
}

/// Lets the properties of a node state the pivots and limits that its transform data has. Of a node that had
/// none before, only the pre-rotation can differ.
void UpdateProperties(FbxNode& node, bool hadPivots) {
    const FbxNodeTransformData& data = node.GetTransformData();
    if (data.HasLimitValues()) return node.UpdatePropertiesFromTransformData();
    if (!data.HasPivotSet(kSourcePivotSet)) return;
    if (hadPivots) {
        node.UpdatePivotProperties();
    } else {
        node.PreRotation().Set(FbxToVec3(node.GetPreRotationVector(kSourcePivotSet)));
    }
    node.RotationSpaceForLimitOnly().Set(data.GetPivotSet().rotationSpaceForLimitOnly);
}

/// Makes up for the way in which a new scaling moves a node around its scaling pivot.
void KeepPlace(FbxNode& node, double factor) {
    const FbxVec4& pivot = node.GetScalingPivotVector(kSourcePivotSet);
    if (pivot.SquaredLength3() == 0) return;
    const FbxVec4 change = node.GetLocalScalingAt().ComponentProduct(pivot).Scaled(factor - 1);
    const FbxVec4 offset = node.GetScalingOffsetVector(kSourcePivotSet).Sum(change);
    node.SetScalingOffsetVector(kSourcePivotSet, FbxToVec3(offset));
}

}  // namespace

FbxSceneRemapper::FbxSceneRemapper(const FbxVectorMap& map) : map(map), matrix(map.ToMatrix()) {
    scaling = std::fabs(map.factors[0]) * (matrix.HasNonNegativeDeterminant() ? 1 : -1);
    FbxVectorMap turn = map;
    for (double& factor : turn.factors) factor /= scaling;
    rotation = turn.ToMatrix();
    angles = rotation.GetRotationEuler();
}

void FbxSceneRemapper::RemapScene(FbxScene& scene, FbxNode* carrier, const FbxScalingOptions& options) {
    scene.AddTurn(rotation);
    if (carrier) {
        RemapCarrier(*carrier, options);
    } else {
        RemapChildren(*scene.GetRootNode(), options);
    }
    RemapPoses(scene);
}

// Nodes

void FbxSceneRemapper::RemapChildren(const FbxNode& root, const FbxScalingOptions& options) {
    FbxConversionNodeList children;
    children.Collect(root, FbxConversionNodes::kChildren);
    for (FbxAnimCurveNode* curveNode : children.GetTranslationCurveNodes()) curves.Remap(*curveNode, map);
    const bool isTurned = !rotation.IsIdentity(0);
    const FbxNode* turnedExample = nullptr;
    for (FbxNode* node : children.GetNodes()) {
        const bool hadPivots = node->GetTransformData().HasPivotSet(kSourcePivotSet);
        node->LclTranslation().Set(map.Apply(node->LclTranslation().Get()));
        if (options.limits) RemapLimits(*node, kTranslationKind, map);
        MovePivots(*node);
        if (isTurned) TurnNode(*node, turnedExample);
        UpdateProperties(*node, hadPivots);
    }
    ScaleNodes(children, options);
}

void FbxSceneRemapper::RemapCarrier(FbxNode& node, const FbxScalingOptions& options) {
    node.LclTranslation().Set(map.Apply(node.LclTranslation().Get()));
    node.LclRotation().Set(FbxToVec3(Turn(node.LclRotation().Get())));
    FbxConversionNodeList carrier;
    carrier.Add(node);
    ScaleNodes(carrier, options);
}

/// A rotation followed by the map, as Euler XYZ angles before and after.
FbxVec4 FbxSceneRemapper::Turn(const FbxVec4& oldAngles) const {
    FbxTransformMatrix old;
    old.SetRotationPartEuler(oldAngles);
    return rotation.Product(old).GetRotationEuler();
}

/// Turns a node by its pre-rotation, which comes behind its own rotation. Nodes without pivots, which most
/// are, become alike: the example is one that was turned.
void FbxSceneRemapper::TurnNode(FbxNode& node, const FbxNode*& example) const {
    if (!node.GetRotationLimits().IsActive() || node.GetRotationSpaceForLimitOnly(kSourcePivotSet)) {
        FbxActivatePlainRotation(node);
    }
    if (node.GetTransformData().HasPivotSet(kSourcePivotSet)) {
        const FbxVec4& before = node.GetPreRotationVector(kSourcePivotSet);
        const bool hasNone = before.SquaredLength3() == 0;
        node.SetPreRotationVector(kSourcePivotSet, hasNone ? angles : Turn(before));
    } else if (example) {
        node.TakePivotSet(kSourcePivotSet, *example);
    } else {
        node.SetPreRotationVector(kSourcePivotSet, angles);
        example = &node;
    }
}

/// Pivots grow with the scene and keep their directions, which are the node's own. Offsets make up for the
/// rest.
void FbxSceneRemapper::MovePivots(FbxNode& node) const {
    if (!node.GetTransformData().GetPivotSet().MovesNode()) return;
    const FbxVec4 pivot = node.GetRotationPivotVector(kSourcePivotSet);
    const FbxVec4 newPivot = pivot.Scaled(std::fabs(scaling));
    const FbxVec4 centre = node.GetRotationOffsetVector(kSourcePivotSet).Sum(pivot);
    const FbxVec4 newCenter = map.Apply(FbxToVec3(centre));
    const FbxVec4 scalingOffset = newPivot.Difference(pivot.Scaled(scaling))
                                      .Sum(node.GetScalingOffsetVector(kSourcePivotSet).Scaled(scaling))
                                      .Sum(node.GetScalingPivotVector(kSourcePivotSet).Scaled(scaling - 1));
    node.SetRotationPivotVector(kSourcePivotSet, FbxToVec3(newPivot));
    node.SetRotationOffsetVector(kSourcePivotSet, FbxToVec3(newCenter.Difference(newPivot)));
    node.SetScalingOffsetVector(kSourcePivotSet, FbxToVec3(scalingOffset));
}

/// Scales the nodes of a list themselves, and those that then have to follow.
void FbxSceneRemapper::ScaleNodes(const FbxConversionNodeList& list, const FbxScalingOptions& options) {
    if (scaling * options.multiplier == 1) return;
    FbxConversionNodeList below;
    if (options.nodesBelow) {
        for (const FbxNode* node : list.GetNodes()) below.Collect(*node, FbxConversionNodes::kWithoutScaling);
    }
    for (FbxNode* node : below.GetNodes()) KeepPlace(*node, scaling);
    const FbxVectorMap scale = FbxVectorMap::Scaling(scaling);
    const FbxVectorMap staticScale = FbxVectorMap::Scaling(scaling * options.multiplier);
    for (const FbxConversionNodeList* part : {&list, &std::as_const(below)}) {
        for (FbxAnimCurveNode* curveNode : part->GetScalingCurveNodes()) curves.Remap(*curveNode, scale);
        for (FbxNode* node : part->GetNodes()) {
            node->LclScaling().Set(staticScale.Apply(node->LclScaling().Get()));
            if (options.limits) RemapLimits(*node, kScalingKind, scale);
            if (part == &below || node->GetTransformData().HasLimitValues()) UpdateProperties(*node, true);
        }
    }
}

// Skins and poses

void FbxSceneRemapper::RemapSkins(const FbxNodeAttribute& geometry) {
    for (const FbxSkin* skin : geometry.GetSrcObjects<FbxSkin>()) {
        if (!remapped.insert(skin).second) continue;
        for (FbxCluster* cluster : skin->GetSrcObjects<FbxCluster>()) {
            if (!remapped.insert(cluster).second) continue;
            cluster->SetTransform(matrix.Product(cluster->GetTransform()));
            cluster->SetTransformLink(matrix.Product(cluster->GetTransformLink()));
            cluster->SetAssociateModelTransform(matrix.Product(cluster->GetAssociateModelTransform()));
        }
    }
}

/// Changes the entries of all poses. An entry relative to a parent follows that one. Changed entries move
/// behind the others.
void FbxSceneRemapper::RemapPoses(const FbxScene& scene) {
    for (FbxPose* pose : FbxGetObjectsOf<FbxPose>(scene)) {
        Vector<std::pair<FbxNode*, FbxMatrix4>> changed;
        for (int i = pose->GetEntryCount() - 1; i >= 0; --i) {
            FbxNode* node = pose->GetEntryNode(i);
            if (pose->IsEntryLocal(i) && node->GetParentNode() != scene.GetRootNode()) continue;
            changed.emplace_back(node, FbxMatrix4(matrix).Product(pose->GetEntryMatrix(i)));
            pose->RemoveEntry(i);
        }
        for (const auto& [node, place] : changed) pose->AddNodeMatrix(node, place);
    }
}

void FbxActivatePlainRotation(FbxNode& node) {
    if (node.GetRotationLimits().IsActive() && node.GetRotationLimits().HasEnabledAxis()) {
        node.LclRotation().Set(FbxToVec3(node.GetLocalRotationAt()));
    }
    node.SetPreRotationVector(kSourcePivotSet, {});
    node.SetPostRotationVector(kSourcePivotSet, {});
    node.SetRotationOrderValue(kSourcePivotSet, kEulerXYZ);
    node.SetRotationSpaceForLimitOnly(kSourcePivotSet, false);
    node.SetLimits(kRotationKind, FbxTransformLimits(true));
    node.RotationActive().Set(true);
}

std::vector<FbxNodeAttribute*> FbxCollectAttributesBelow(const FbxNode& root) {
    std::vector<FbxNodeAttribute*> attributes;
    HashSet<const FbxNodeAttribute*> shared;
    for (FbxNodeWalk walk(root); const FbxNode* node = walk.Next();) {
        FbxNodeAttribute* attribute = node->GetNodeAttribute();
        if (!attribute || !walk.IsBelowFirstParent()) continue;
        if (attribute->GetNodeCount() == 1 || shared.insert(attribute).second)
            attributes.push_back(attribute);
    }
    return attributes;
}

}  // namespace fbxkit
