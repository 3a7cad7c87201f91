// The properties of all surface materials, and which texture channel works on which of them.
#include "fbxkit/shading/surface_material.h"

#include <algorithm>

#include "fbxkit/geometry/layer_element.h"
#include "fbxkit/shading/surface_phong.h"

namespace fbxkit {
namespace {

constexpr auto kAnimatable = FbxPropertyFlag::kAnimatable;

// clang-format off
constexpr FbxPropertyDefinition kMaterialProperties[] = {
    {.id = FbxSurfaceMaterial::kShadingModel, .name = "ShadingModel", .type = kKStringType, .value = "Unknown"},
    {.id = FbxSurfaceMaterial::kMultiLayer, .name = "MultiLayer", .type = kBoolType},
};

using Lambert = FbxSurfaceLambert;
constexpr FbxPropertyDefinition kLambertProperties[] = {
    {.id = Lambert::kEmissiveColor, .name = "EmissiveColor", .type = kColorType, .value = {0.0, 0.0, 0.0}, .flags = kAnimatable},
    {.id = Lambert::kEmissiveFactor, .name = "EmissiveFactor", .type = kNumberType, .value = 1.0, .flags = kAnimatable},
    {.id = Lambert::kAmbientColor, .name = "AmbientColor", .type = kColorType, .value = {0.2, 0.2, 0.2}, .flags = kAnimatable},
    {.id = Lambert::kAmbientFactor, .name = "AmbientFactor", .type = kNumberType, .value = 1.0, .flags = kAnimatable},
    {.id = Lambert::kDiffuseColor, .name = "DiffuseColor", .type = kColorType, .value = {0.8, 0.8, 0.8}, .flags = kAnimatable},
    {.id = Lambert::kDiffuseFactor, .name = "DiffuseFactor", .type = kNumberType, .value = 1.0, .flags = kAnimatable},
    {.id = Lambert::kNormalMap, .name = "NormalMap", .type = kVectorType, .flags = kAnimatable},
    {.id = Lambert::kBump, .name = "Bump", .type = kVectorType, .flags = kAnimatable},
    {.id = Lambert::kTransparentColor, .name = "TransparentColor", .type = kColorType, .flags = kAnimatable},
    {.id = Lambert::kTransparencyFactor, .name = "TransparencyFactor", .type = kNumberType, .value = 0.0, .flags = kAnimatable},
    {.id = Lambert::kDisplacementColor, .name = "DisplacementColor", .type = kColorType, .flags = kAnimatable},
    {.id = Lambert::kVectorDisplacementColor, .name = "VectorDisplacementColor", .type = kColorType, .flags = kAnimatable},
};

using Phong = FbxSurfacePhong;
constexpr FbxPropertyDefinition kPhongProperties[] = {
    {.id = Phong::kSpecularColor, .name = "SpecularColor", .type = kColorType, .value = {0.2, 0.2, 0.2}, .flags = kAnimatable},
    {.id = Phong::kSpecularFactor, .name = "SpecularFactor", .type = kNumberType, .value = 1.0, .flags = kAnimatable},
    {.id = Phong::kShininessExponent, .name = "ShininessExponent", .type = kNumberType, .value = 20.0, .flags = kAnimatable},
    {.id = Phong::kReflectionColor, .name = "ReflectionColor", .type = kColorType, .flags = kAnimatable},
    {.id = Phong::kReflectionFactor, .name = "ReflectionFactor", .type = kNumberType, .value = 1.0, .flags = kAnimatable},
};
// clang-format on

/// The name of the property that belongs to each texture channel.
constexpr const char* kChannelProperties[] = {
    "DiffuseColor",
    "DiffuseFactor",
    "EmissiveColor",
    "EmissiveFactor",
    "AmbientColor",
    "AmbientFactor",
    "SpecularColor",
    "SpecularFactor",
    "ShininessExponent",
    "NormalMap",
    "Bump",
    "TransparentColor",
    "TransparencyFactor",
    "ReflectionColor",
    "ReflectionFactor",
    "DisplacementColor",
    "VectorDisplacementColor",
};
static_assert(std::size(kChannelProperties) ==
              FbxLayerElement::kLastChannel - FbxLayerElement::kFirstChannel + 1);

}  // namespace

void FbxSurfaceMaterial::ConstructProperties(FbxPropertyTable& table) {
    FbxObject::ConstructProperties(table);
    table.DefineProperties<FbxSurfaceMaterial>(kMaterialProperties);
}

void FbxSurfaceLambert::ConstructProperties(FbxPropertyTable& table) {
    FbxSurfaceMaterial::ConstructProperties(table);
    table.DefineProperties<FbxSurfaceLambert>(kLambertProperties);
    FbxPropertyRef(&table, kShadingModel).Set("Lambert");
}

void FbxSurfacePhong::ConstructProperties(FbxPropertyTable& table) {
    FbxSurfaceLambert::ConstructProperties(table);
    table.DefineProperties<FbxSurfacePhong>(kPhongProperties);
    FbxPropertyRef(&table, kShadingModel).Set("Phong");
}

FbxPropertyRef FbxSurfaceMaterial::FindChannelProperty(int channel) const {
    const std::size_t index = channel - FbxLayerElement::kFirstChannel;
    return index < std::size(kChannelProperties) ? FindProperty(kChannelProperties[index]) : FbxPropertyRef();
}

}  // namespace fbxkit
