#include "fbxkit/conversion/fbx_root.h"

#include <optional>

#include "fbxkit/animation/curve_node.h"
#include "fbxkit/conversion/conversion_nodes.h"
#include "fbxkit/conversion/scene_axis_conversion.h"
#include "fbxkit/conversion/scene_remapping.h"
#include "fbxkit/foundation/unit_scale.h"
#include "fbxkit/mathematics/axis_convention.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/node_attribute.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

/// The matrix as a vector map; nothing for one that does more than to exchange, mirror and scale the axes.
std::optional<FbxVectorMap> ToVectorMap(const FbxTransformMatrix& matrix) {
    FbxVectorMap map;
    const double size = matrix.rows[0].Length3();
    for (int to = 0; to < 3; ++to) {
        for (int from = 0; from < 3; ++from) {
            const double factor = matrix.rows[from][to];
            if (std::fabs(factor) > size / 2) {
                map.from[to] = from;
                map.factors[to] = std::copysign(size, factor);
            }
        }
    }
    const bool isExact = size > 0 && map.ToMatrix().CompareWithin(matrix, size * kComponentTolerance) == 0;
    return isExact ? std::optional(map) : std::nullopt;
}

FbxVectorMap GetInverse(const FbxVectorMap& map) {
    FbxVectorMap inverse;
    for (int to = 0; to < 3; ++to) {
        inverse.from[map.from[to]] = to;
        inverse.factors[map.from[to]] = 1 / map.factors[to];
    }
    return inverse;
}

/// Whether a node has nothing but a transform, and always the same one.
bool IsPlain(const FbxNode& node) {
    const bool isAnimated = node.LclTranslation().GetSrcObject<FbxAnimCurveNode>() ||
                            node.LclRotation().GetSrcObject<FbxAnimCurveNode>() ||
                            node.LclScaling().GetSrcObject<FbxAnimCurveNode>();
    const FbxNodeAttribute* attribute = node.GetNodeAttribute();
    return !isAnimated && node.GetNodeAttributeCount() <= 1 &&
           (!attribute || attribute->GetAttributeType() == FbxNodeAttributeType::kNull);
}

void MoveChildren(FbxNode& from, FbxNode& to) {
    for (FbxNode* child : from.GetSrcObjects<FbxNode>()) {
        if (child->GetParentNode() == &from) to.AddChildNode(child);
    }
}

}  // namespace

bool FbxRemoveFbxRootNodes(FbxScene* scene) {
    if (!scene || !scene->GetRootNode()) return false;
    FbxNode& root = *scene->GetRootNode();
    HashSet<const FbxNode*> met;  // files can connect a node twice, and it ends at the first time
    for (FbxNode* node : root.GetSrcObjects<FbxNode>()) {
        if (!met.insert(node).second || !FbxIsFbxRootNode(node) || !IsPlain(*node)) continue;
        const std::optional<FbxVectorMap> map = ToVectorMap(node->ComputeLocalTransformAt());
        if (!map) continue;
        // What is below it comes back to the same places. Both steps also reach nodes that don't inherit
        // scalings.
        FbxSceneRemapper(GetInverse(*map)).RemapCarrier(*node);
        FbxSceneRemapper(*map).RemapChildren(*node);
        MoveChildren(*node, root);
        node->Destroy();
    }
    return true;
}

bool FbxWrapSceneUnderFbxRoot(FbxScene* scene, const FbxAxisConvention& axes, const FbxUnitScale& unit,
                              const FbxUnitConversionOptions& options) {
    if (!FbxRemoveFbxRootNodes(scene)) return false;
    const FbxGlobalSettings& settings = *scene->GetGlobalSettings();
    if (settings.GetAxisConvention() == axes && settings.GetUnitScale().IsEqual(unit)) return true;
    FbxNode* fbxRoot = FbxNode::CreateInContainer(scene, "Fbx_Root");
    MoveChildren(*scene->GetRootNode(), *fbxRoot);
    scene->GetRootNode()->AddChildNode(fbxRoot);
    FbxConvertSceneAxisUnderRoot(scene, fbxRoot, axes);
    FbxConvertSceneUnitUnderRoot(scene, fbxRoot, unit, options);
    return true;
}

}  // namespace fbxkit
