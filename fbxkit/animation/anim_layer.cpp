#include "fbxkit/animation/anim_layer.h"

#include <algorithm>

#include "fbxkit/animation/curve_node.h"

namespace fbxkit {

void FbxAnimLayer::ConstructProperties(FbxPropertyTable& table) {
    static constexpr FbxPropertyDefinition kProperties[] = {{.id = kMute, .name = "Mute", .type = kBoolType}};
    FbxCollection::ConstructProperties(table);
    table.DefineProperties<FbxAnimLayer>(kProperties);
}

FbxAnimCurveNode* FbxAnimLayer::CreateCurveNode(FbxPropertyRef property) {
    FbxObject* scene = FindScene();
    if (!scene || !property.IsValid() || !property.HasFlag(FbxPropertyFlag::kAnimatable)) return nullptr;
    FbxAnimCurveNode* node =
        FbxAnimCurveNode::CreateInContainer(scene, FbxLegacyChannelName(property.GetName()));
    if (!node) return nullptr;
    node->CreateChannelsFor(property);
    node->SetTransformKindFromProperty(property);
    ConnectSrcObject(node);
    property.ConnectSrcObject(node);
    property.ModifyFlag(FbxPropertyFlag::kAnimated, true);
    return node;
}

namespace {

struct ShortName {
    std::string_view name;
    std::string_view shortName;
};
constexpr ShortName kShortNames[] = {{"Lcl Translation", "T"}, {"Lcl Rotation", "R"}, {"Lcl Scaling", "S"}};

std::string_view Rename(std::string_view text, std::string_view ShortName::*from,
                        std::string_view ShortName::*to) {
    const auto* const found = std::ranges::find(kShortNames, text, from);
    return found == std::end(kShortNames) ? text : found->*to;
}

}  // namespace

std::string_view FbxLegacyChannelName(std::string_view propertyName) {
    return Rename(propertyName, &ShortName::name, &ShortName::shortName);
}

std::string_view FbxPropertyNameOfChannel(std::string_view channelName) {
    return Rename(channelName, &ShortName::shortName, &ShortName::name);
}

}  // namespace fbxkit
