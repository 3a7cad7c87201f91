#include "fbxkit/animation/anim_layer.h"

#include "fbxkit/animation/curve_node.h"

namespace fbxkit {

void FbxAnimLayer::ConstructProperties(FbxPropertyTable& table) {
    static constexpr FbxPropertyDefinition kProperties[] = {{.id = kMute, .name = "Mute", .type = kBoolType}};
    FbxCollection::ConstructProperties(table);
    table.DefineProperties(kProperties);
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

std::string_view FbxLegacyChannelName(std::string_view propertyName) {
    constexpr std::pair<std::string_view, std::string_view> kNames[] = {
        {"Lcl Translation", "T"}, {"Lcl Rotation", "R"}, {"Lcl Scaling", "S"}};
    for (const auto& [name, shortName] : kNames) {
        if (propertyName == name) return shortName;
    }
    return propertyName;
}

}  // namespace fbxkit
