#include "fbxkit/fileio/fbx/legacy/version5_shading.h"

#include <algorithm>

#include "fbxkit/fileio/fbx/fields/keywords.h"
#include "fbxkit/fileio/fbx/legacy/engine.h"
#include "fbxkit/fileio/fbx/objects/textures.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/surface_phong.h"

namespace fbxkit {
namespace {

constexpr std::string_view kMappings[] = {"None", "Planar", "Spherical", "Cylindrical",
                                          "Box",  "Face",   "UV",        "Environment"};
constexpr std::string_view kAxes[] = {"X", "Y", "Z"};
constexpr std::string_view kUses[] = {
    "Standard", "ShadowMap", "LightMap", "SphericalReflexionMap", "SphereReflexionMap", "BumpNormalMap"};

FbxTexture::WrapMode ReadWrapMode(FbxFieldFile& file, std::string_view field) {
    return file.ReadIntField(field) == 0 ? FbxTexture::WrapMode::kRepeat : FbxTexture::WrapMode::kClamp;
}

/// A field with a colour, and the properties for the colour and its factor.
struct Color {
    const char* field;
    FbxPropertyT<FbxVec3> color;
    FbxPropertyT<double> factor;
};

}  // namespace

void ReadFbx5InnerMaterial(FbxLegacyReadEngine& engine, FbxSurfacePhong& material) {
    FbxFieldFile& file = engine.file;
    material.SetInitialName(FbxObject::StripTypePrefix(file.NextString()));
    const FbxFieldBlock block(file);
    if (!block) return;
    material.ShadingModel().Set(FbxUtf8String(file.ReadStringField("ShadingModel", "phong")).ToLower());
    const Color colors[] = {
        {"Ambient", material.AmbientColor(), material.AmbientFactor()},
        {"Diffuse", material.DiffuseColor(), material.DiffuseFactor()},
        {"Specular", material.SpecularColor(), material.SpecularFactor()},
        {"Emissive", material.EmissiveColor(), material.EmissiveFactor()},
    };
    for (Color color : colors) {
        FbxVec3 value;
        if (!file.ReadDouble3Field(color.field, value)) continue;
        color.color.Set(value);
        color.factor.Set(1);
    }

    constexpr int kFirstVersionWithExponents = 3000;
    const double shininessUnit = file.CurrentSectionVersion() < kFirstVersionWithExponents ? 1.28 : 1;
    double value;
    const auto read = [&](std::string_view field) { return file.ReadDoublesField(field, {&value, 1}); };
    if (read("Shininess")) material.ShininessExponent().Set(value / shininessUnit);
    if (read("Reflectivity")) {
        material.ReflectionColor().Set({1, 1, 1});
        material.ReflectionFactor().Set(value);
    }
    if (read("Alpha")) {
        material.TransparentColor().Set({1, 1, 1});
        material.TransparencyFactor().Set(1 - value);
    }
}

void ReadFbx5InnerTexture(FbxLegacyReadEngine& engine, FbxFileTexture& texture) {
    FbxFieldFile& file = engine.file;
    texture.SetInitialName(FbxObject::StripTypePrefix(file.NextString()));
    const FbxFieldBlock block(file);
    if (!block) return;
    texture.SetMediaName(FbxObject::StripTypePrefix(file.ReadStringField("Media")));
    double uv[2];
    FbxVec3 rotation;
    if (file.ReadDoublesField("Translation", uv)) texture.Translation().Set({uv[0], uv[1], 0});
    if (file.ReadDouble3Field("Rotation", rotation)) texture.Rotation().Set(rotation);
    if (file.ReadDoublesField("Scaling", uv)) texture.Scaling().Set({uv[0], uv[1], 1});
    texture.SetDefaultAlpha(file.ReadDoubleField("TextureAlpha", texture.TextureAlpha().Get()));
    ReadTexturePlacement(file, texture);
    texture.SetMappingType(ReadKeyword<FbxTexture::Mapping>(file, "Texture_Mapping_Type", kMappings));
    texture.SetPlanarMappingNormal(
        ReadKeyword<FbxTexture::Axis>(file, "Texture_Planar_Mapping_Normal", kAxes));
    texture.SetSwapUV(file.ReadBoolField("SwapUV"));
    texture.UseMaterial().Set(file.ReadIntField("MaterialMode") == 0);
    texture.SetTextureUse(ReadKeyword<FbxTexture::Use>(file, "TextureUse", kUses));
    const FbxTexture::WrapMode wrapU = ReadWrapMode(file, "WrapU");
    texture.SetWrapMode(wrapU, ReadWrapMode(file, "WrapV"));
    texture.SetBlendMode(file.ReadIntField("BlendMode"));
}

}  // namespace fbxkit
