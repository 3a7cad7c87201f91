// The properties of all surface materials, and which texture channel works on which of them.
#include "fbxkit/shading/surface_material.h"

#include <algorithm>

#include "fbxkit/geometry/layer_element.h"
#include "fbxkit/shading/surface_phong.h"

namespace fbxkit {
namespace {

constexpr auto kAnimatable = FbxPropertyFlag::kAnimatable;

constexpr FbxPropertyDefinition kMaterialProperties[] = {
    {FbxSurfaceMaterial::kShadingModel, "ShadingModel", kKStringType, "Unknown"},
    {FbxSurfaceMaterial::kMultiLayer, "MultiLayer", kBoolType, false},
};

using Lambert = FbxSurfaceLambert;
constexpr FbxPropertyDefinition kLambertProperties[] = {
    {Lambert::kEmissiveColor, "EmissiveColor", kColorType, {0.0, 0.0, 0.0}, kAnimatable},
    {Lambert::kEmissiveFactor, "EmissiveFactor", kNumberType, 1.0, kAnimatable},
    {Lambert::kAmbientColor, "AmbientColor", kColorType, {0.2, 0.2, 0.2}, kAnimatable},
    {Lambert::kAmbientFactor, "AmbientFactor", kNumberType, 1.0, kAnimatable},
    {Lambert::kDiffuseColor, "DiffuseColor", kColorType, {0.8, 0.8, 0.8}, kAnimatable},
    {Lambert::kDiffuseFactor, "DiffuseFactor", kNumberType, 1.0, kAnimatable},
    {Lambert::kNormalMap, "NormalMap", kVectorType, {}, kAnimatable},
    {Lambert::kBump, "Bump", kVectorType, {}, kAnimatable},
    {Lambert::kTransparentColor, "TransparentColor", kColorType, {}, kAnimatable},
    {Lambert::kTransparencyFactor, "TransparencyFactor", kNumberType, 0.0, kAnimatable},
    {Lambert::kDisplacementColor, "DisplacementColor", kColorType, {}, kAnimatable},
    {Lambert::kVectorDisplacementColor, "VectorDisplacementColor", kColorType, {}, kAnimatable},
};

using Phong = FbxSurfacePhong;
constexpr FbxPropertyDefinition kPhongProperties[] = {
    {Phong::kSpecularColor, "SpecularColor", kColorType, {0.2, 0.2, 0.2}, kAnimatable},
    {Phong::kSpecularFactor, "SpecularFactor", kNumberType, 1.0, kAnimatable},
    {Phong::kShininessExponent, "ShininessExponent", kNumberType, 20.0, kAnimatable},
    {Phong::kReflectionColor, "ReflectionColor", kColorType, {}, kAnimatable},
    {Phong::kReflectionFactor, "ReflectionFactor", kNumberType, 1.0, kAnimatable},
};

/// In the order of the channels.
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
    table.DefineProperties(kMaterialProperties);
}

void FbxSurfaceLambert::ConstructProperties(FbxPropertyTable& table) {
    FbxSurfaceMaterial::ConstructProperties(table);
    table.DefineProperties(kLambertProperties);
    FbxPropertyRef(&table, kShadingModel).Set("Lambert");
}

void FbxSurfacePhong::ConstructProperties(FbxPropertyTable& table) {
    FbxSurfaceLambert::ConstructProperties(table);
    table.DefineProperties(kPhongProperties);
    FbxPropertyRef(&table, kShadingModel).Set("Phong");
}

FbxPropertyRef FbxSurfaceMaterial::FindChannelProperty(int channel) const {
    const auto index = static_cast<std::size_t>(channel - FbxLayerElement::kFirstChannel);
    return index < std::size(kChannelProperties) ? FindProperty(kChannelProperties[index]) : FbxPropertyRef();
}

}  // namespace fbxkit
