#pragma once

#include "fbxkit/object/object.h"

namespace fbxkit {

class FbxBindingTable;

/// A shader that draws a material for one render interface. FbxObject::AddImplementation connects the two.
/// Binding tables, its sources, say which property of the material is which parameter of the shader.
class FbxImplementation : public FbxObject {
    FBX_OBJECT_CLASS(FbxImplementation, FbxObject)
public:
    /// Adds an empty binding table for a shader of that name and kind.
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
    /// The target name of the binding table to begin with.
    FbxPropertyT<FbxUtf8String> RootBindingName() const { return Property<FbxUtf8String>(kRootBindingName); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

}  // namespace fbxkit
