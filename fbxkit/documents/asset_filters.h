#pragma once

#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/object/object_filter.h"

namespace fbxkit {

class FbxObject;
class FbxObjectContext;

/// Whether a library takes the object: lights, materials and textures.
bool FbxIsLibraryAsset(const FbxObject* object);
/// The same as a filter, which also accepts environments.
const FbxClassFilter& FbxMakeLibraryAssetFilter(FbxObjectContext& context);

/// Accepts shading implementations for a language and an interface of a renderer. "*" stands for any; other
/// texts have to be equal.
class FbxImplementationFilter : public FbxObjectFilter {
public:
    explicit FbxImplementationFilter(FbxTextView renderApi = "*", FbxTextView renderApiVersion = "*",
                                     FbxTextView shaderLanguage = "*",
                                     FbxTextView shaderLanguageVersion = "*")
        : renderApi(renderApi),
          renderApiVersion(renderApiVersion),
          shaderLanguage(shaderLanguage),
          shaderLanguageVersion(shaderLanguageVersion) {}

    bool Match(const FbxPropertyRef& property) const override;

private:
    FbxUtf8String renderApi;
    FbxUtf8String renderApiVersion;
    FbxUtf8String shaderLanguage;
    FbxUtf8String shaderLanguageVersion;
};

}  // namespace fbxkit
