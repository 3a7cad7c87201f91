#include "fbxkit/documents/scene_reference.h"

namespace fbxkit {
namespace {

constexpr FbxPropertyDefinition kProperties[] = {
    {.id = FbxSceneReference::kReferenceFilePath, .name = "ReferenceFilePath", .type = kKStringType},
    {.id = FbxSceneReference::kReferenceNameSpace, .name = "ReferenceNameSpace", .type = kKStringType},
    {.id = FbxSceneReference::kReferenceNodeName, .name = "ReferenceNodeName", .type = kKStringType},
    {.id = FbxSceneReference::kReferenceDepth, .name = "ReferenceDepth", .type = kIntegerType},
    {.id = FbxSceneReference::kIsLoaded, .name = "IsLoaded", .type = kBoolType},
    {.id = FbxSceneReference::kIsLocked, .name = "IsLocked", .type = kBoolType},
    {.id = FbxSceneReference::kIsOriginalProxy, .name = "IsOriginalProxy", .type = kBoolType},
    {.id = FbxSceneReference::kIsActiveProxy, .name = "IsActiveProxy", .type = kBoolType},
    {.id = FbxSceneReference::kProxyManagerName, .name = "ProxyManagerName", .type = kKStringType},
    {.id = FbxSceneReference::kProxyTag, .name = "ProxyTag", .type = kKStringType},
};

}  // namespace

void FbxSceneReference::ConstructProperties(FbxPropertyTable& table) {
    FbxObject::ConstructProperties(table);
    table.DefineProperties<FbxSceneReference>(kProperties);
}

}  // namespace fbxkit
