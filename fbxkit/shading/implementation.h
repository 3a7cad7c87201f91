#pragma once

#include "fbxkit/object/object.h"

namespace fbxkit {

class FbxBindingTable;

/// A shader that realises a material, its source. Its binding tables are sources as well. See
/// FbxObject::AddImplementation.
class FbxImplementation : public FbxObject {
    FBX_OBJECT_CLASS(FbxImplementation, FbxObject)
public:
    FbxBindingTable* AddNewTable(FbxTextView targetName, FbxTextView targetType);

    enum PropertyId {
        kShaderLanguage = FbxObject::kPropertyEnd,
        kShaderLanguageVersion,
        kRenderAPI,
        kRenderAPIVersion,
        kRootBindingName,
        kPropertyEnd
    };
    FbxPropertyT<FbxUtf8String> ShaderLanguage() const { return Property<FbxUtf8String>(kShaderLanguage); }
    FbxPropertyT<FbxUtf8String> ShaderLanguageVersion() const {
        return Property<FbxUtf8String>(kShaderLanguageVersion);
    }
    FbxPropertyT<FbxUtf8String> RenderAPI() const { return Property<FbxUtf8String>(kRenderAPI); }
    FbxPropertyT<FbxUtf8String> RenderAPIVersion() const {
        return Property<FbxUtf8String>(kRenderAPIVersion);
    }
    /// The target name of the table to begin with.
    FbxPropertyT<FbxUtf8String> RootBindingName() const { return Property<FbxUtf8String>(kRootBindingName); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

}  // namespace fbxkit
