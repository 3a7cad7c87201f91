#include "fbxkit/animation/legacy_curve_node.h"

#include <algorithm>

#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/legacy_curve_node_type.h"

namespace fbxkit {
namespace {

struct TransformTraits {
    FbxValueType type;
    FbxLegacyLayerType layerType;
};
// By FbxAnimatedTransform.
constexpr TransformTraits kTransforms[] = {
    {kNumberType, FbxLegacyLayerType::kPlain},           {kTranslationType, FbxLegacyLayerType::kTranslation},
    {kLclRotationType, FbxLegacyLayerType::kRotation},   {kScalingType, FbxLegacyLayerType::kScaling},
    {kLclRotationType, FbxLegacyLayerType::kQuaternion},
};

Owned<KFCurve> MakeCurve(float value) {
    Owned<KFCurve> curve = MakeOwned<KFCurve>();
    curve->SetDefaultValue(value);
    return curve;
}

/// Whether a node has the name, or is the local transform that the name is short for.
bool IsCalled(const FbxLegacyCurveNode& node, std::string_view name) {
    const FbxValueType type = node.GetType() ? node.GetType()->GetValueType() : FbxValueType();
    return FbxEqualNoCase(node.GetName(), name) || (name == "T" && type == kLclTranslationType) ||
           (name == "R" && type == kLclRotationType) || (name == "S" && type == kLclScalingType);
}

}  // namespace

FbxLegacyCurveNode::FbxLegacyCurveNode(std::string_view name, const FbxLegacyCurveNodeType* type,
                                       FbxLegacyLayerType layerType, std::int32_t layerId)
    : name(name), type(type), layerType(layerType), layerId(layerId) {
    if (!type || type->GetValueType() != kTimeWarpType) userName = name;
}

Owned<FbxLegacyCurveNode> FbxLegacyCurveNode::CreateFor(const FbxAnimCurveNode& curveNode) {
    const TransformTraits& traits = kTransforms[static_cast<std::size_t>(curveNode.GetAnimatedTransform())];
    Owned<FbxLegacyCurveNode> node = MakeOwned<FbxLegacyCurveNode>(
        curveNode.GetName(), FbxLegacyCurveNodeType::Find(traits.type.GetName()), traits.layerType);
    node->SetQuaternionInterpolation(curveNode.GetQuaternionInterpolation());
    const std::vector<FbxPropertyRef> channels = curveNode.GetChannels();
    const auto* const numberType = FbxLegacyCurveNodeType::Find(kNumberType.GetName());
    for (const FbxPropertyRef& channel : channels) {
        FbxLegacyCurveNode& owner =
            channels.size() == 1
                ? *node
                : node->AddChild(MakeOwned<FbxLegacyCurveNode>(channel.GetName(), numberType));
        owner.curve = MakeCurve(channel.Get<float>());
    }
    return node;
}

Owned<FbxLegacyCurveNode> FbxLegacyCurveNode::Clone(bool withKeys) const {
    Owned<FbxLegacyCurveNode> copy = MakeOwned<FbxLegacyCurveNode>(name, type, layerType, layerId);
    copy->userName = userName;
    copy->quaternionInterpolation = quaternionInterpolation;
    copy->rotationOrder = rotationOrder;
    if (curve) {
        copy->curve = MakeOwned<KFCurve>();
        copy->curve->CopyFrom(*curve, withKeys);
    }
    for (const Owned<FbxLegacyCurveNode>& child : children) copy->AddChild(child->Clone(withKeys));
    return copy;
}

void FbxLegacyCurveNode::Clear() {
    children.clear();
    curve.reset();
    nextLayer.reset();
    timeWarp.reset();
}

// Channels

bool FbxLegacyCurveNode::IsChild(const FbxLegacyCurveNode& node, bool recursive) const {
    const FbxLegacyCurveNode* above = node.parent;
    while (recursive && above && above != this) above = above->parent;
    return above == this;
}

FbxLegacyCurveNode& FbxLegacyCurveNode::AddChild(Owned<FbxLegacyCurveNode> child) {
    child->parent = this;
    return *children.emplace_back(std::move(child));
}

int FbxLegacyCurveNode::AddChildSorted(Owned<FbxLegacyCurveNode> child) {
    const auto next = std::ranges::find_if(children, [&](const Owned<FbxLegacyCurveNode>& other) {
        return FbxCompareNoCase(other->name, child->name) >= 0;
    });
    const auto index = next - children.begin();
    child->parent = this;
    children.insert(next, std::move(child));
    return static_cast<int>(index);
}

Owned<FbxLegacyCurveNode> FbxLegacyCurveNode::RemoveChildAt(int index) {
    Owned<FbxLegacyCurveNode> child = std::move(children[index]);
    children.erase(children.begin() + index);
    child->parent = nullptr;
    return child;
}

FbxLegacyCurveNode* FbxLegacyCurveNode::FindChildByType(const FbxLegacyCurveNodeType& childType) const {
    const auto found = std::ranges::find(children, &childType, &FbxLegacyCurveNode::type);
    return found == children.end() ? nullptr : found->get();
}

FbxLegacyCurveNode* FbxLegacyCurveNode::FindChildByName(std::string_view childName) const {
    for (const Owned<FbxLegacyCurveNode>& child : children) {
        if (IsCalled(*child, childName)) return child.get();
        if (FbxLegacyCurveNode* found = child->FindChildByName(childName)) return found;
    }
    return nullptr;
}

int FbxLegacyCurveNode::IndexOfChild(const FbxLegacyCurveNode& node) const {
    const auto found = std::ranges::find(children, &node, &Owned<FbxLegacyCurveNode>::get);
    return found == children.end() ? -1 : static_cast<int>(found - children.begin());
}

int FbxLegacyCurveNode::IndexOfChildByName(std::string_view childName) const {
    const auto found = std::ranges::find_if(children, [&](const Owned<FbxLegacyCurveNode>& child) {
        return FbxEqualNoCase(child->name, childName);
    });
    return found == children.end() ? -1 : static_cast<int>(found - children.begin());
}

template <class Visit>
void FbxLegacyCurveNode::ForEachCurve(bool withLayers, const Visit& visit) const {
    if (curve) visit(*curve);
    for (const Owned<FbxLegacyCurveNode>& child : children) child->ForEachCurve(false, visit);
    if (withLayers && nextLayer) nextLayer->ForEachCurve(true, visit);
}

std::vector<KFCurve*> FbxLegacyCurveNode::CollectCurves() const {
    std::vector<KFCurve*> curves;
    ForEachCurve(false, [&](KFCurve& keys) { curves.push_back(&keys); });
    return curves;
}

int FbxLegacyCurveNode::GetKeyCount(bool withLayers) const {
    int count = 0;
    ForEachCurve(withLayers, [&](const KFCurve& keys) { count += keys.KeyGetCount(); });
    return count;
}

bool FbxLegacyCurveNode::AllKeysInterpolated(std::uint32_t interpolations, bool withLayers) const {
    int others = 0;
    ForEachCurve(withLayers, [&](const KFCurve& keys) {
        for (int i = 0; i < keys.KeyGetCount(); ++i)
            others += !(keys.KeyGetInterpolation(i) & interpolations);
    });
    return others == 0 && GetKeyCount(withLayers) > 0;
}

// Layers

void FbxLegacyCurveNode::SetLayerType(FbxLegacyLayerType newType) {
    const FbxLegacyLayerType oldType = std::exchange(layerType, newType);
    if (newType == FbxLegacyLayerType::kQuaternion && children.size() == 3) {
        const auto* const numberType = FbxLegacyCurveNodeType::Find(kNumberType.GetName());
        AddChild(MakeOwned<FbxLegacyCurveNode>("W", numberType, FbxLegacyLayerType::kPlain, layerId))
            .ReplaceCurve(MakeCurve(0));
    } else if (newType == FbxLegacyLayerType::kRotation && oldType == FbxLegacyLayerType::kQuaternion &&
               children.size() == 4) {
        children.pop_back();
    }
}

FbxLegacyCurveNode* FbxLegacyCurveNode::GetLayer(std::int32_t id) {
    FbxLegacyCurveNode* node = this;
    while (node && node->layerId < id) node = node->nextLayer.get();
    return node && node->layerId == id ? node : nullptr;
}

FbxLegacyCurveNode& FbxLegacyCurveNode::CreateNextLayer() {
    nextLayer = Clone(false);
    nextLayer->layerId = layerId + 1;
    nextLayer->BecomeNeutral(GetNeutralValue(0));
    return *nextLayer;
}

/// The value of a channel that changes nothing when layers are combined.
float FbxLegacyCurveNode::GetNeutralValue(std::size_t channel) const {
    const bool isOne = layerType == FbxLegacyLayerType::kScaling ||
                       (layerType == FbxLegacyLayerType::kQuaternion && channel == 3);
    return isOne ? 1.0F : 0.0F;
}

void FbxLegacyCurveNode::BecomeNeutral(float neutralValue) {
    if (curve) curve->SetDefaultValue(neutralValue);
    for (std::size_t i = 0; i < children.size(); ++i) children[i]->BecomeNeutral(GetNeutralValue(i));
}

void FbxLegacyCurveNode::SetQuaternionInterpolation(std::int32_t interpolation) {
    for (FbxLegacyCurveNode* node = this; node; node = node->nextLayer.get())
        node->quaternionInterpolation = interpolation;
}

void FbxLegacyCurveNode::SetRotationOrder(std::int32_t order) {
    for (FbxLegacyCurveNode* node = this; node; node = node->nextLayer.get()) node->rotationOrder = order;
}

}  // namespace fbxkit
