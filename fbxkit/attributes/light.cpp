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
    {Light::kLightType, "LightType", kEnumType, {}, 0, kLightTypes},
    {Light::kCastLightOnObject, "CastLightOnObject", kBoolType, true},
    {Light::kDrawVolumetricLight, "DrawVolumetricLight", kBoolType, true},
    {Light::kDrawGroundProjection, "DrawGroundProjection", kBoolType, true},
    {Light::kDrawFrontFacingVolumetricLight, "DrawFrontFacingVolumetricLight", kBoolType},
    {Light::kIntensity, "Intensity", kNumberType, 100.0, kAnimatable},
    {Light::kInnerAngle, "InnerAngle", kNumberType, {}, kAnimatable},
    {Light::kOuterAngle, "OuterAngle", kNumberType, 45.0, kAnimatable},
    {Light::kFog, "Fog", kNumberType, 50.0, kAnimatable},
    {Light::kDecayType, "DecayType", kEnumType, {}, 0, kDecayTypes},
    {Light::kDecayStart, "DecayStart", kNumberType, {}, kAnimatable},
    {Light::kFileName, "FileName", kKStringType},
    {Light::kEnableNearAttenuation, "EnableNearAttenuation", kBoolType},
    {Light::kNearAttenuationStart, "NearAttenuationStart", kNumberType, {}, kAnimatable},
    {Light::kNearAttenuationEnd, "NearAttenuationEnd", kNumberType, {}, kAnimatable},
    {Light::kEnableFarAttenuation, "EnableFarAttenuation", kBoolType},
    {Light::kFarAttenuationStart, "FarAttenuationStart", kNumberType, {}, kAnimatable},
    {Light::kFarAttenuationEnd, "FarAttenuationEnd", kNumberType, {}, kAnimatable},
    {Light::kCastShadows, "CastShadows", kBoolType},
    {Light::kShadowColor, "ShadowColor", kColorType, {}, kAnimatable},
    {Light::kAreaLightShape, "AreaLightShape", kEnumType, {}, 0, kAreaLightShapes},
    BarnDoor(Light::kLeftBarnDoor, "LeftBarnDoor"),
    BarnDoor(Light::kRightBarnDoor, "RightBarnDoor"),
    BarnDoor(Light::kTopBarnDoor, "TopBarnDoor"),
    BarnDoor(Light::kBottomBarnDoor, "BottomBarnDoor"),
    {Light::kEnableBarnDoor, "EnableBarnDoor", kBoolType, {}, kAnimatable},
};
// clang-format on
static_assert(std::size(kProperties) == Light::kPropertyEnd - Light::kLightType);

}  // namespace

void FbxLight::ConstructProperties(FbxPropertyTable& table) {
    FbxNodeAttribute::ConstructProperties(table);
    table.DefineProperties(kProperties);
    FbxPropertyRef color(&table, kColor);
    color.Set(FbxVec3{1, 1, 1}, false);
    color.ModifyFlag(kAnimatable, true);
}

FbxTexture* FbxLight::GetTexture() const {
    return GetSrcObject<FbxTexture>();
}

}  // namespace fbxkit
