// When a node is animated.
#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/node_attribute.h"
#include "fbxkit/scene/node_walk.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

/// The node, all below it, and their attributes.
HashSet<const FbxObject*> CollectTree(const FbxNode& top) {
    HashSet<const FbxObject*> objects{&top, top.GetNodeAttribute()};
    for (FbxNodeWalk walk(top); const FbxNode* node = walk.Next();) {
        objects.insert(node);
        objects.insert(node->GetNodeAttribute());
    }
    objects.erase(nullptr);
    return objects;
}

bool DrivesOneOf(const FbxAnimCurveNode& curveNode, const HashSet<const FbxObject*>& objects) {
    const int count = curveNode.RootProperty().GetDstPropertyCount();
    for (int i = 0; i < count; ++i) {
        if (objects.contains(curveNode.RootProperty().GetDstProperty(i).GetOwner())) return true;
    }
    return false;
}

}  // namespace

bool FbxNode::GetAnimationSpan(FbxTimeRange& span, const FbxAnimStack* stack, int layerIndex) const {
    span = {FbxTimeInfinite, FbxTimeMinusInfinite};
    if (!stack) {
        const FbxScene* scene = GetScene();
        stack = scene ? scene->GetSrcObject<FbxAnimStack>() : nullptr;
    }
    const FbxAnimLayer* layer = stack ? stack->GetSrcObject<FbxAnimLayer>(layerIndex) : nullptr;
    if (!layer) return false;

    const HashSet<const FbxObject*> objects = CollectTree(*this);
    bool isAnimated = false;
    for (const FbxAnimCurveNode* curveNode : layer->GetSrcObjects<FbxAnimCurveNode>()) {
        if (DrivesOneOf(*curveNode, objects)) isAnimated |= curveNode->GetAnimationInterval(span);
    }
    return isAnimated;
}

}  // namespace fbxkit
