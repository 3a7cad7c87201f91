#include <algorithm>

#include "fbxkit/fileio/fbx/objects/object_readers.h"
#include "fbxkit/fileio/fbx/read_engine.h"
#include "fbxkit/foundation/fixed_texts.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/shading/surface_phong.h"

namespace fbxkit {
namespace {

/// The name of the material class for a shading model, which may itself be the name of a class. Empty for an
/// unknown model.
std::string_view FindClassName(const FbxKitManager& manager, std::string_view shadingModel) {
    if (manager.FindClassByName(kMaterialDefinitionClass).IsValid()) return kMaterialDefinitionClass;
    if (FbxEqualNoCase(shadingModel, "Phong") || FbxEqualNoCase(shadingModel, "Blinn")) {
        return "FbxSurfacePhong";
    }
    if (FbxEqualNoCase(shadingModel, "Lambert")) return "FbxSurfaceLambert";
    return manager.FindClassByName(shadingModel).IsValid() ? shadingModel : std::string_view();
}

struct OldColor {
    const char* name;
    const char* color;
    const char* factor;
};
constexpr OldColor kOldColors[] = {
    {"Emissive", "EmissiveColor", "EmissiveFactor"},
    {"Ambient", "AmbientColor", "AmbientFactor"},
    {"Diffuse", "DiffuseColor", "DiffuseFactor"},
    {"Specular", "SpecularColor", "SpecularFactor"},
};

/// Takes over the properties that older files have for the colours, the opacity and the shininess of a
/// material. Later files repeat them for older readers, so only call this for old ones.
void ConvertOldProperties(const FbxSurfaceLambert& material) {
    for (const OldColor& old : kOldColors) {
        const FbxPropertyRef property = material.FindProperty(old.name);
        if (!property.IsValid()) continue;
        material.FindProperty(old.color).Set(property.Get<FbxVec3>());
        material.FindProperty(old.factor).Set(1.0);
    }
    if (const FbxPropertyRef opacity = material.FindProperty("Opacity"); opacity.IsValid()) {
        material.TransparencyFactor().Set(1.0 - opacity.Get<double>());
    }
    const auto convertNumber = [&](const char* oldName, const char* name) {
        const FbxPropertyRef property = material.FindProperty(oldName);
        if (property.IsValid()) material.FindProperty(name).Set(property.Get<double>());
    };
    convertNumber("Shininess", "ShininessExponent");
    convertNumber("Reflectivity", "ReflectionFactor");
}

}  // namespace

FbxObject* ReadMaterial(FbxReadEngine& engine, const FbxObjectEntry& entry) {
    constexpr int kFirstVersionWithFactors = 102;
    FbxFieldFile& file = engine.file;
    const int version = file.ReadIntField("Version", 100);
    std::string_view shadingModel = entry.subType;
    if (shadingModel.empty()) shadingModel = file.ReadStringField("ShadingModel", "Phong");

    const std::string_view className = FindClassName(engine.manager, shadingModel);
    auto* material = engine.CreateObject<FbxSurfaceMaterial>(entry, className);
    if (!material) return nullptr;
    if (className.empty() && !entry.reference) material->ShadingModel().Set(shadingModel);
    material->MultiLayer().Set(file.ReadIntField("MultiLayer") != 0);
    engine.ReadObjectProperties(*material);
    if (version < kFirstVersionWithFactors) {
        if (const auto* lambert = material->As<FbxSurfaceLambert>()) ConvertOldProperties(*lambert);
    }
    return material;
}

}  // namespace fbxkit
