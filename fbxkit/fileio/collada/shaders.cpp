#include "fbxkit/fileio/collada/shaders.h"

#include <algorithm>

#include "fbxkit/fileio/collada/context.h"
#include "fbxkit/fileio/collada/elements.h"
#include "fbxkit/fileio/collada/text_cursor.h"
#include "fbxkit/fileio/collada/textures.h"
#include "fbxkit/foundation/numbers.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/binding_table.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/implementation.h"
#include "fbxkit/shading/surface_material.h"

namespace fbxkit {
namespace {

struct ParameterKind {
    std::string_view element;
    FbxValueType type;
    void (*read)(FbxColladaContext& context, const _xmlNode* value, FbxPropertyRef property);
};

void ReadTexture(FbxColladaContext& context, const _xmlNode* surface, FbxPropertyRef property) {
    FbxObject* const image =
        context.FindLibraryObject(FbxColladaLibrary::kImages, FbxColladaGetSurfaceImage(surface));
    if (image && image->Is<FbxFileTexture>()) property.ConnectSrcObject(image);
}

constexpr ParameterKind kParameterKinds[] = {
    {"int", kIntegerType,
     [](FbxColladaContext&, const _xmlNode* value, FbxPropertyRef property) {
         std::int32_t number = 0;
         FbxColladaTextCursor(value).Read(number);
         property.Set(number);
     }},
    {"float", kFloatType,
     [](FbxColladaContext&, const _xmlNode* value, FbxPropertyRef property) {
         property.Set(FbxCastNumber<float>(FbxColladaReadDouble(value)));
     }},
    {"float3", kVectorType,
     [](FbxColladaContext&, const _xmlNode* value, FbxPropertyRef property) {
         FbxVec3 vector{0, 0, 0};
         FbxColladaTextCursor(value).ReadVec3(vector);
         property.Set(vector);
     }},
    {"float4x4", kMatrixTransformationType,
     [](FbxColladaContext&, const _xmlNode* value, FbxPropertyRef property) {
         FbxTransformMatrix matrix;
         FbxColladaTextCursor(value).ReadMatrix(matrix);
         property.Set(matrix);
     }},
    {"string", kKStringType,
     [](FbxColladaContext&, const _xmlNode* value, FbxPropertyRef property) {
         property.Set(FbxColladaReadText(value));
     }},
    {"surface", kVectorType, ReadTexture},
};

void ReadParameter(FbxColladaContext& context, FbxSurfaceMaterial& material, std::string_view name,
                   const _xmlNode* value) {
    const auto kind = std::ranges::find(kParameterKinds, FbxColladaGetName(value), &ParameterKind::element);
    if (kind == std::end(kParameterKinds)) return;
    kind->read(context, value, FbxPropertyRef::FindOrCreateOnObject(&material, kind->type, name, name));
}

void BindParameters(FbxColladaContext& context, FbxSurfaceMaterial& material, FbxBindingTable& table) {
    for (const _xmlNode* param : context.paramScopes.GetSetParams()) {
        const FbxUtf8String name = FbxXmlGetAttributeText(param, "ref");
        if (name.IsEmpty()) continue;
        for (const _xmlNode* value : FbxColladaChildren(param)) ReadParameter(context, material, name, value);
        FbxBindingEntryRecord& entry = table.AddNewEntry();
        FbxPropertyEntry(&entry, true, true).SetName(name);
        FbxSemanticEntry(&entry, false, true).SetName(name);
    }
}

FbxImplementation& AddImplementation(FbxScene& scene, FbxSurfaceMaterial& material) {
    auto* const implementation = FbxImplementation::CreateInContainer(&scene, "");
    implementation->RenderAPI().Set("OpenGL");
    implementation->RenderAPIVersion().Set("1.5");
    implementation->ShaderLanguage().Set("CGFX");
    implementation->ShaderLanguageVersion().Set("1.5");
    implementation->RootBindingName().Set("root");
    material.AddImplementation(implementation);
    material.SetDefaultImplementation(implementation);
    return *implementation;
}

}  // namespace

FbxSurfaceMaterial* FbxColladaImportShader(FbxColladaContext& context, const _xmlNode* technique) {
    const _xmlNode* const import = FbxXmlFindChild(technique, "import");
    if (!import) return nullptr;
    auto* const material = FbxSurfaceMaterial::CreateInContainer(&context.scene, "");
    FbxBindingTable& table = *AddImplementation(context.scene, *material).AddNewTable("root", "shader");
    const FbxUtf8String url = FbxXmlGetAttributeText(import, "url");
    if (FbxPathIsRelative(url)) {
        table.DescRelativeURL().Set(FbxPathJoin(FbxPathGetFolder(context.filePath), url, true));
    } else {
        table.DescAbsoluteURL().Set(url);
    }
    BindParameters(context, *material, table);
    return material;
}

}  // namespace fbxkit
