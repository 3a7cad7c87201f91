#include "fbxkit/animation/property_animation.h"

#include "fbxkit/animation/anim_evaluator.h"
#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

FbxScene* GetScene(const FbxPropertyRef& property) {
    const FbxObject* owner = property.GetOwner();
    return owner ? owner->GetScene() : nullptr;
}

FbxAnimLayer* GetLayer(const FbxPropertyRef& property, const FbxAnimStack* stack) {
    FbxObject* owner = property.GetOwner();
    if (FbxAnimLayer* layer = owner ? owner->As<FbxAnimLayer>() : nullptr) return layer;
    return stack ? stack->GetSrcObject<FbxAnimLayer>() : nullptr;
}

FbxAnimLayer* GetCurrentLayer(const FbxPropertyRef& property) {
    const FbxScene* scene = GetScene(property);
    return scene ? GetLayer(property, scene->GetCurrentAnimStack()) : nullptr;
}

}  // namespace

/// Asks the curve nodes for their layers: a property has few of them, a layer has many.
FbxAnimCurveNode* FbxFindCurveNode(const FbxPropertyRef& property, const FbxAnimLayer& layer) {
    for (int i = 0; auto* node = property.GetSrcObject<FbxAnimCurveNode>(i); ++i) {
        if (node->IsConnectedDstObject(&layer)) return node;
    }
    return nullptr;
}

FbxAnimCurveNode* FbxGetCurveNode(const FbxPropertyRef& property, FbxAnimLayer* layer, bool create) {
    if (!property.GetOwner() || !layer) return nullptr;
    FbxAnimCurveNode* node = FbxFindCurveNode(property, *layer);
    return node || !create ? node : layer->CreateCurveNode(property);
}

FbxAnimCurveNode* FbxGetCurveNodeInStack(const FbxPropertyRef& property, FbxAnimStack* stack, bool create) {
    const FbxScene* scene = GetScene(property);
    if (!scene) return nullptr;
    if (!stack) stack = scene->GetSrcObject<FbxAnimStack>();
    return FbxGetCurveNode(property, GetLayer(property, stack), create);
}

FbxAnimCurveNode* FbxGetCurveNodeInCurrentLayer(const FbxPropertyRef& property, bool create) {
    return FbxGetCurveNode(property, GetCurrentLayer(property), create);
}

FbxAnimCurve* FbxGetCurve(const FbxPropertyRef& property, FbxAnimLayer* layer, std::string_view nodeName,
                          std::string_view channelName, bool create) {
    FbxAnimCurveNode* node = nodeName.empty() ? nullptr : FbxGetCurveNode(property, layer, create);
    const int channel = node ? node->GetChannelIndex(channelName) : -1;
    if (channel < 0) return nullptr;
    FbxAnimCurve* curve = node->GetCurveOfNamedNode(channel, 0, nodeName);
    return curve || !create ? curve : node->CreateCurveByName(nodeName, channelName);
}

bool FbxIsAnimated(const FbxPropertyRef& property, FbxAnimLayer* layer) {
    const FbxAnimCurveNode* node = FbxGetCurveNode(property, layer ? layer : GetCurrentLayer(property));
    return node && node->IsAnimated();
}

FbxAnimEvaluator* FbxGetEvaluator(const FbxPropertyRef& property) {
    const FbxObject* owner = property.GetOwner();
    if (!owner) return nullptr;
    const FbxScene* scene = GetScene(property);
    return scene ? scene->GetEvaluator() : owner->GetManager()->GetDefaultEvaluator();
}

double FbxEvaluateNumber(const FbxPropertyRef& property, FbxTimeValue time) {
    double number = 0;
    if (FbxAnimEvaluator* evaluator = FbxGetEvaluator(property)) {
        const FbxPropertyValue& value = evaluator->GetPropertyEntry(property, time);
        FbxValueConvertTo(number, value.GetData(), value.GetTypeCode());
    }
    return number;
}

}  // namespace fbxkit
