#include "fbxkit/documents/scene_reference.h"

namespace fbxkit {
namespace {

constexpr FbxPropertyDefinition kProperties[] = {
    {FbxSceneReference::kReferenceFilePath, "ReferenceFilePath", kKStringType},
    {FbxSceneReference::kReferenceNameSpace, "ReferenceNameSpace", kKStringType},
    {FbxSceneReference::kReferenceNodeName, "ReferenceNodeName", kKStringType},
    {FbxSceneReference::kReferenceDepth, "ReferenceDepth", kIntegerType},
    {FbxSceneReference::kIsLoaded, "IsLoaded", kBoolType},
    {FbxSceneReference::kIsLocked, "IsLocked", kBoolType},
    {FbxSceneReference::kIsOriginalProxy, "IsOriginalProxy", kBoolType},
    {FbxSceneReference::kIsActiveProxy, "IsActiveProxy", kBoolType},
    {FbxSceneReference::kProxyManagerName, "ProxyManagerName", kKStringType},
    {FbxSceneReference::kProxyTag, "ProxyTag", kKStringType},
};

}  // namespace

void FbxSceneReference::ConstructProperties(FbxPropertyTable& table) {
    FbxObject::ConstructProperties(table);
    table.DefineProperties(kProperties);
}

}  // namespace fbxkit
