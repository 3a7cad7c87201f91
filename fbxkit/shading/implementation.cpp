#include "fbxkit/shading/implementation.h"

#include "fbxkit/shading/binding_table.h"

namespace fbxkit {
namespace {

using Implementation = FbxImplementation;
constexpr FbxPropertyDefinition kProperties[] = {
    {Implementation::kShaderLanguage, "ShaderLanguage", kKStringType},
    {Implementation::kShaderLanguageVersion, "ShaderLanguageVersion", kKStringType},
    {Implementation::kRenderAPI, "RenderAPI", kKStringType},
    {Implementation::kRenderAPIVersion, "RenderAPIVersion", kKStringType},
    {Implementation::kRootBindingName, "RootBindingName", kKStringType},
};

}  // namespace

void FbxImplementation::ConstructProperties(FbxPropertyTable& table) {
    FbxObject::ConstructProperties(table);
    table.DefineProperties(kProperties);
}

FbxBindingTable* FbxImplementation::AddNewTable(FbxTextView targetName, FbxTextView targetType) {
    const int number = GetSrcObjectCount<FbxBindingTable>();
    FbxBindingTable* table =
        FbxBindingTable::CreateInContainer(this, FbxUtf8StringConcat(targetName, " ", number));
    table->TargetName().Set(targetName);
    table->TargetType().Set(targetType);
    return table;
}

}  // namespace fbxkit
