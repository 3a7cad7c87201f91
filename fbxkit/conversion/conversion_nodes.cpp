#include "fbxkit/conversion/conversion_nodes.h"

#include <algorithm>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/conversion/scene_objects.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/node_attribute.h"
#include "fbxkit/scene/node_walk.h"

namespace fbxkit {
namespace {

bool IsExcluded(const FbxNode& node, std::span<const FbxNodeAttributeType> excluded) {
    const FbxNodeAttribute* attribute = excluded.empty() ? nullptr : node.GetNodeAttribute();
    return attribute && std::ranges::find(excluded, attribute->GetAttributeType()) != excluded.end();
}

}  // namespace

bool FbxIsFbxRootNode(const FbxNode* node) {
    return node && std::string_view(node->GetName()).find("Fbx_Root") != std::string_view::npos;
}

void FbxConversionNodeList::Collect(const FbxNode& root, FbxConversionNodes which,
                                    std::span<const FbxNodeAttributeType> excluded) {
    for (FbxNodeWalk walk(root); FbxNode* node = walk.Next();) {
        const bool isMeant =
            which != FbxConversionNodes::kWithoutScaling || node->GetInheritType() == kInheritRrs;
        const bool isTaken = isMeant && walk.IsBelowFirstParent() && !IsExcluded(*node, excluded);
        if (isTaken) Add(*node);
        if (!isTaken || which == FbxConversionNodes::kChildren) walk.SkipChildren();
    }
}

void FbxConversionNodeList::Add(FbxNode& node) {
    nodes.push_back(&node);
    if (FbxHasObjectsOf<FbxAnimCurveNode>(node)) AddCurveNodes(node);
}

void FbxConversionNodeList::AddCurveNodes(const FbxNode& node) {
    const auto addAll = [](const FbxPropertyRef& property, Vector<FbxAnimCurveNode*>& curveNodes) {
        for (int i = 0; auto* curveNode = property.GetSrcObject<FbxAnimCurveNode>(i); ++i)
            curveNodes.push_back(curveNode);
    };
    addAll(node.LclTranslation(), translationCurveNodes);
    addAll(node.LclRotation(), rotationCurveNodes);
    const std::vector<FbxAnimCurveNode*> scalings = node.LclScaling().GetSrcObjects<FbxAnimCurveNode>();
    const FbxScene* scene = scalings.empty() ? nullptr : node.GetScene();
    if (!scene) return;
    // A scene can have thousands of stacks, and only a few of them animate the node.
    if (layerPlaces.empty()) FindLayers(*scene);
    Vector<std::pair<std::pair<int, int>, FbxAnimCurveNode*>> found;
    for (FbxAnimCurveNode* curveNode : scalings) {
        for (const FbxAnimLayer* layer : curveNode->GetDstObjects<FbxAnimLayer>()) {
            const auto place = layerPlaces.find(layer);
            if (place != layerPlaces.end()) found.emplace_back(place->second, curveNode);
        }
    }
    std::ranges::stable_sort(found, {}, [](const auto& entry) { return entry.first; });
    int lastStack = -1;
    for (const auto& [place, curveNode] : found) {
        if (std::exchange(lastStack, place.first) != place.first) scalingCurveNodes.push_back(curveNode);
    }
}

void FbxConversionNodeList::FindLayers(const FbxScene& scene) {
    int stackNumber = 0;
    for (const FbxAnimStack* stack : scene.GetSrcObjects<FbxAnimStack>()) {
        int layerNumber = 0;
        for (const FbxAnimLayer* layer : stack->GetSrcObjects<FbxAnimLayer>())
            layerPlaces.try_emplace(layer, stackNumber, layerNumber++);
        ++stackNumber;
    }
}

}  // namespace fbxkit
