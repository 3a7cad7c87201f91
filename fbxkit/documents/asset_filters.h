#pragma once

#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/object/object_filter.h"

namespace fbxkit {

class FbxObject;
class FbxObjectContext;

/// Whether the object is one that libraries keep: a light, a material or a texture. False for null.
bool FbxIsLibraryAsset(const FbxObject* object);
/// A filter that accepts lights, materials, textures and environments.
const FbxClassFilter& FbxMakeLibraryAssetFilter(FbxObjectContext& context);

/// Accepts implementations of materials (FbxImplementation) that are written in one shading language for one
/// render interface. The text "*" accepts any; other texts have to be equal.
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
