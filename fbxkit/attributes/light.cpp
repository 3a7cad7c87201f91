#include "fbxkit/attributes/light.h"

#include "fbxkit/shading/texture.h"

namespace fbxkit {
namespace {

constexpr auto kAnimatable = FbxPropertyFlag::kAnimatable;

constexpr const char* kLightTypes[] = {"Point Light", "Infinite Light", "Spot Light", "Area Light",
                                       "Volume Light"};
constexpr const char* kDecayTypes[] = {"None", "Linear", "Quadratic", "Cubic"};
constexpr const char* kAreaLightShapes[] = {"Rectangle", "Sphere"};

constexpr FbxPropertyDefinition BarnDoor(int id, const char* name) {
    return {.id = id,
            .name = name,
            .type = kFloatType,
            .value = 20.0,
            .flags = kAnimatable,
            .minimum = -90.0,
            .maximum = 90.0};
}

using Light = FbxLight;
// clang-format off
constexpr FbxPropertyDefinition kProperties[] = {
    {.id = Light::kLightType, .name = "LightType", .type = kEnumType, .enumNames = kLightTypes},
    {.id = Light::kCastLightOnObject, .name = "CastLightOnObject", .type = kBoolType, .value = true},
    {.id = Light::kDrawVolumetricLight, .name = "DrawVolumetricLight", .type = kBoolType, .value = true},
    {.id = Light::kDrawGroundProjection, .name = "DrawGroundProjection", .type = kBoolType, .value = true},
    {.id = Light::kDrawFrontFacingVolumetricLight, .name = "DrawFrontFacingVolumetricLight", .type = kBoolType},
    {.id = Light::kIntensity, .name = "Intensity", .type = kNumberType, .value = 100.0, .flags = kAnimatable},
    {.id = Light::kInnerAngle, .name = "InnerAngle", .type = kNumberType, .flags = kAnimatable},
    {.id = Light::kOuterAngle, .name = "OuterAngle", .type = kNumberType, .value = 45.0, .flags = kAnimatable},
    {.id = Light::kFog, .name = "Fog", .type = kNumberType, .value = 50.0, .flags = kAnimatable},
    {.id = Light::kDecayType, .name = "DecayType", .type = kEnumType, .enumNames = kDecayTypes},
    {.id = Light::kDecayStart, .name = "DecayStart", .type = kNumberType, .flags = kAnimatable},
    {.id = Light::kFileName, .name = "FileName", .type = kKStringType},
    {.id = Light::kEnableNearAttenuation, .name = "EnableNearAttenuation", .type = kBoolType},
    {.id = Light::kNearAttenuationStart, .name = "NearAttenuationStart", .type = kNumberType, .flags = kAnimatable},
    {.id = Light::kNearAttenuationEnd, .name = "NearAttenuationEnd", .type = kNumberType, .flags = kAnimatable},
    {.id = Light::kEnableFarAttenuation, .name = "EnableFarAttenuation", .type = kBoolType},
    {.id = Light::kFarAttenuationStart, .name = "FarAttenuationStart", .type = kNumberType, .flags = kAnimatable},
    {.id = Light::kFarAttenuationEnd, .name = "FarAttenuationEnd", .type = kNumberType, .flags = kAnimatable},
    {.id = Light::kCastShadows, .name = "CastShadows", .type = kBoolType},
    {.id = Light::kShadowColor, .name = "ShadowColor", .type = kColorType, .flags = kAnimatable},
    {.id = Light::kAreaLightShape, .name = "AreaLightShape", .type = kEnumType, .enumNames = kAreaLightShapes},
    BarnDoor(Light::kLeftBarnDoor, "LeftBarnDoor"),
    BarnDoor(Light::kRightBarnDoor, "RightBarnDoor"),
    BarnDoor(Light::kTopBarnDoor, "TopBarnDoor"),
    BarnDoor(Light::kBottomBarnDoor, "BottomBarnDoor"),
    {.id = Light::kEnableBarnDoor, .name = "EnableBarnDoor", .type = kBoolType, .flags = kAnimatable},
};
// clang-format on

}  // namespace

void FbxLight::ConstructProperties(FbxPropertyTable& table) {
    FbxNodeAttribute::ConstructProperties(table);
    table.DefineProperties<FbxLight>(kProperties);
    FbxPropertyRef color(&table, kColor);
    color.Set(FbxVec3{1, 1, 1}, false);
    color.ModifyFlag(kAnimatable, true);
}

FbxTexture* FbxLight::GetTexture() const {
    return GetSrcObject<FbxTexture>();
}

}  // namespace fbxkit
