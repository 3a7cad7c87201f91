#include "fbxkit/shading/implementation.h"

#include "fbxkit/shading/binding_table.h"

namespace fbxkit {
namespace {

using Implementation = FbxImplementation;
constexpr FbxPropertyDefinition kProperties[] = {
    {.id = Implementation::kShaderLanguage, .name = "ShaderLanguage", .type = kKStringType},
    {.id = Implementation::kShaderLanguageVersion, .name = "ShaderLanguageVersion", .type = kKStringType},
    {.id = Implementation::kRenderAPI, .name = "RenderAPI", .type = kKStringType},
    {.id = Implementation::kRenderAPIVersion, .name = "RenderAPIVersion", .type = kKStringType},
    {.id = Implementation::kRootBindingName, .name = "RootBindingName", .type = kKStringType},
};

}  // namespace

void FbxImplementation::ConstructProperties(FbxPropertyTable& table) {
    FbxObject::ConstructProperties(table);
    table.DefineProperties<FbxImplementation>(kProperties);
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
