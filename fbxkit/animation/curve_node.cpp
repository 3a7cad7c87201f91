#include "fbxkit/animation/curve_node.h"

#include <array>

#include "fbxkit/animation/curve.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

/// Whether a property is a channel: a number without properties below it.
bool IsChannel(const FbxPropertyRef& property) {
    const FbxTypeCode code = property.GetTypeCode();
    return code >= FbxTypeCode::kByte && code <= FbxTypeCode::kNumber && !property.GetFirstChild().IsValid();
}

/// The first channel for which the function answers true, or the invalid handle.
template <class Function>
FbxPropertyRef FindChannel(const FbxAnimCurveNode& node, Function function) {
    const FbxPropertyRef root = node.RootProperty();
    FbxPropertyRef property = root.GetFirstDescendent();
    while (property.IsValid() && !(IsChannel(property) && function(property))) {
        property = root.GetNextDescendent(property);
    }
    return property;
}

/// A curve node and all below it, each one once: damaged files connect them in rings.
Vector<const FbxAnimCurveNode*> CollectFamily(const FbxAnimCurveNode& node) {
    Vector<const FbxAnimCurveNode*> family = {&node};
    HashSet<const FbxAnimCurveNode*> known = {&node};
    for (std::size_t i = 0; i < family.size(); ++i) {
        for (const FbxAnimCurveNode* child : family[i]->GetSrcObjects<FbxAnimCurveNode>()) {
            if (known.insert(child).second) family.push_back(child);
        }
    }
    return family;
}

std::string_view GetChannelName(const FbxPropertyRef& property, int channel) {
    constexpr std::array<const char*, 4> kAxes = {"X", "Y", "Z", "W"};
    constexpr std::array<const char*, 16> kElements = {"0", "1", "2",  "3",  "4",  "5",  "6",  "7",
                                                       "8", "9", "10", "11", "12", "13", "14", "15"};
    const int count = FbxValueTypeComponentCount(property.GetTypeCode());
    return count == 1 ? property.GetName() : count <= 4 ? kAxes[channel] : kElements[channel];
}

}  // namespace

// Channels

std::vector<FbxPropertyRef> FbxAnimCurveNode::GetChannels() const {
    std::vector<FbxPropertyRef> channels;
    FindChannel(*this, [&](const FbxPropertyRef& channel) { return channels.push_back(channel), false; });
    return channels;
}

int FbxAnimCurveNode::GetChannelCount() const {
    return static_cast<int>(GetChannels().size());
}

int FbxAnimCurveNode::GetChannelIndex(std::string_view name) const {
    if (name.empty()) return 0;
    int index = -1;
    const auto hasName = [&](const FbxPropertyRef& channel) { return ++index, name == channel.GetName(); };
    return FindChannel(*this, hasName).IsValid() ? index : -1;
}

FbxPropertyRef FbxAnimCurveNode::GetChannelProperty(int channel) const {
    return channel < 0 ? FbxPropertyRef()
                       : FindChannel(*this, [&](const FbxPropertyRef&) { return channel-- == 0; });
}

void FbxAnimCurveNode::CreateChannelsFor(const FbxPropertyRef& property) {
    std::array<double, 16> numbers = {};
    const FbxTypeCode code = property.GetTypeCode();
    const int count = FbxValueTypeComponentCount(code);
    if (count == 0) return;
    property.GetValue(numbers.data(), count == 1 ? FbxTypeCode::kNumber : code);
    for (int i = 0; i < count; ++i) {
        FbxPropertyRef channel = RootProperty().CreateChild(GetChannelName(property, i), kNumberType);
        channel.ModifyFlag(FbxPropertyFlag::kFromClass | FbxPropertyFlag::kAnimatable, true);
        channel.Set(numbers[i]);
    }
}

// Curves

int FbxAnimCurveNode::GetCurveCount(int channel) const {
    return GetChannelProperty(channel).GetSrcObjectCount<FbxAnimCurve>();
}

FbxAnimCurve* FbxAnimCurveNode::GetCurve(int channel, int index) const {
    return GetChannelProperty(channel).GetSrcObject<FbxAnimCurve>(index);
}

FbxAnimCurve* FbxAnimCurveNode::GetCurveOfNamedNode(int channel, int index, std::string_view nodeName) const {
    const FbxAnimCurveNode* child = nodeName.empty() ? nullptr : FindSrcObject<FbxAnimCurveNode>(nodeName);
    return (child ? child : this)->GetCurve(channel, index);
}

std::vector<FbxAnimCurve*> FbxAnimCurveNode::CollectCurves() const {
    std::vector<FbxAnimCurve*> curves;
    HashSet<const FbxAnimCurve*> known;
    for (const FbxPropertyRef& channel : GetChannels()) {
        for (FbxAnimCurve* curve : channel.GetSrcObjects<FbxAnimCurve>()) {
            if (known.insert(curve).second) curves.push_back(curve);
        }
    }
    return curves;
}

FbxAnimCurve* FbxAnimCurveNode::CreateCurve(std::string_view name, int channel) {
    const FbxPropertyRef property = GetChannelProperty(channel);
    FbxAnimCurve* curve = property.IsValid() ? FbxAnimCurve::CreateInContainer(FindScene(), name) : nullptr;
    if (!curve) return nullptr;
    curve->SetDefaultValue(property.Get<float>());
    ConnectToChannel(curve, channel);
    return curve;
}

FbxAnimCurve* FbxAnimCurveNode::CreateCurveByName(std::string_view nodeName, std::string_view channelName) {
    FbxAnimCurveNode* child = nodeName.empty() ? nullptr : FindSrcObject<FbxAnimCurveNode>(nodeName);
    FbxAnimCurveNode* owner = child ? child : this;
    return owner->CreateCurve(nodeName, owner->GetChannelIndex(channelName));
}

bool FbxAnimCurveNode::ConnectToChannel(FbxAnimCurve* curve, int channel) {
    FbxPropertyRef property = GetChannelProperty(channel);
    if (!curve || !property.IsValid()) return false;
    return property.IsConnectedSrcObject(curve) || property.ConnectSrcObject(curve);
}

bool FbxAnimCurveNode::DisconnectFromChannel(FbxAnimCurve* curve, int channel) {
    return curve && GetChannelProperty(channel).DisconnectSrcObject(curve);
}

void FbxAnimCurveNode::TakeCurvesFrom(FbxAnimCurveNode& other) {
    if (&other == this) return;
    const int channelCount = std::min(GetChannelCount(), other.GetChannelCount());
    for (int i = 0; i < channelCount; ++i) {
        GetChannelProperty(i).Set(other.GetChannelProperty(i).Get<float>());
        while (FbxAnimCurve* curve = other.GetCurve(i)) {
            other.DisconnectFromChannel(curve, i);
            ConnectToChannel(curve, i);
        }
    }
}

// What the curves do

bool FbxAnimCurveNode::IsAnimated(bool checkChildren) const {
    const auto hasKeys = [](const FbxPropertyRef& channel) {
        const auto curves = channel.GetSrcObjects<FbxAnimCurve>();
        return std::any_of(curves.begin(), curves.end(),
                           [](FbxAnimCurve* curve) { return curve->KeyGetCount() > 0; });
    };
    if (!checkChildren) return FindChannel(*this, hasKeys).IsValid();
    const auto family = CollectFamily(*this);
    return std::any_of(family.begin(), family.end(),
                       [&](const FbxAnimCurveNode* node) { return FindChannel(*node, hasKeys).IsValid(); });
}

bool FbxAnimCurveNode::GetAnimationInterval(FbxTimeRange& range) const {
    bool hasKeys = false;
    for (const FbxAnimCurveNode* node : CollectFamily(*this)) {
        for (const FbxPropertyRef& channel : node->GetChannels()) {
            const FbxAnimCurve* curve = channel.GetSrcObject<FbxAnimCurve>();
            const int count = curve ? curve->KeyGetCount() : 0;
            if (count == 0) continue;
            hasKeys = true;
            range.Merge({curve->KeyGetTime(0), curve->KeyGetTime(count - 1)},
                        FbxTimeRange::MergeMode::kUnion);
        }
    }
    return hasKeys;
}

void FbxAnimCurveNode::SetTransformKindFromProperty(const FbxPropertyRef& property) {
    constexpr FbxValueType kTypes[] = {kLclTranslationType, kLclRotationType, kLclScalingType,
                                       kLclQuaternionType};
    const auto found = std::find(std::begin(kTypes), std::end(kTypes), property.GetValueType());
    const auto number = found == std::end(kTypes) ? 0 : found - std::begin(kTypes) + 1;
    animatedTransform = static_cast<FbxAnimatedTransform>(number);
    const FbxObject* owner = property.GetOwner();
    const FbxNode* node = owner ? owner->As<FbxNode>() : nullptr;
    if (node && animatedTransform == FbxAnimatedTransform::kRotation)
        SetQuaternionInterpolation(node->QuaternionInterpolate().Get());
}

bool FbxAnimCurveNode::SetQuaternionInterpolation(int mode) {
    if (mode < 0 || mode > 4) return false;
    quaternionInterpolation = mode;
    return true;
}

FbxObject& FbxAnimCurveNode::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    FbxObject::Copy(other);
    const auto& source = static_cast<const FbxAnimCurveNode&>(other);
    animatedTransform = source.animatedTransform;
    quaternionInterpolation = source.quaternionInterpolation;
    return *this;
}

}  // namespace fbxkit
