#include "fbxkit/documents/asset_filters.h"

#include "fbxkit/attributes/light.h"
#include "fbxkit/scene/environment.h"
#include "fbxkit/shading/implementation.h"
#include "fbxkit/shading/surface_material.h"
#include "fbxkit/shading/texture.h"

namespace fbxkit {

bool FbxIsLibraryAsset(const FbxObject* object) {
    return object && (object->Is<FbxLight>() || object->Is<FbxSurfaceMaterial>() || object->Is<FbxTexture>());
}

const FbxClassFilter& FbxMakeLibraryAssetFilter(FbxObjectContext& context) {
    FbxObjectFilterCache& filters = context.GetFilters();
    const FbxClassFilter* accepted = &filters.ForClass(FbxLight::ClassId());
    for (const FbxClassHandle other :
         {FbxSurfaceMaterial::ClassId(), FbxTexture::ClassId(), FbxEnvironment::ClassId()}) {
        accepted = &filters.Or(*accepted, filters.ForClass(other));
    }
    return *accepted;
}

bool FbxImplementationFilter::Match(const FbxPropertyRef& property) const {
    const FbxObject* const object = property.IsRoot() ? property.GetOwner() : nullptr;
    const auto* const implementation = object ? object->As<FbxImplementation>() : nullptr;
    if (!implementation) return false;
    const auto accepts = [](const FbxUtf8String& wanted, const FbxPropertyT<FbxUtf8String>& text) {
        return wanted == "*" || text.Get() == wanted;
    };
    return accepts(shaderLanguage, implementation->ShaderLanguage()) &&
           accepts(shaderLanguageVersion, implementation->ShaderLanguageVersion()) &&
           accepts(renderApi, implementation->RenderAPI()) &&
           accepts(renderApiVersion, implementation->RenderAPIVersion());
}

}  // namespace fbxkit
