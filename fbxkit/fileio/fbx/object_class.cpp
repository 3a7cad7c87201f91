#include "fbxkit/fileio/fbx/object_class.h"

#include "fbxkit/manager/manager.h"

namespace fbxkit {
namespace {

struct OldTypeName {
    std::string_view typeName;
    const char* className;
};
constexpr OldTypeName kOldTypeNames[] = {
    {"KFbxProceduralGeometry", kGeometryDefinitionClass},
    {"KFbxEnvironment", kEnvironmentDefinitionClass},
    {"KFbxSwatchScene", kSwatchDefinitionClass},
};

}  // namespace

FbxClassHandle FbxResolveObjectClass(FbxKitManager& manager, std::string_view typeName,
                                     std::string_view subType, FbxClassHandle parentClass) {
    FbxClassHandle found;
    for (const OldTypeName& old : kOldTypeNames) {
        if (old.typeName == typeName) found = manager.FindClassByName(old.className);
    }
    if (!found.IsValid()) found = manager.FindClassByTypeName(typeName, subType);
    if (!found.IsValid()) found = manager.FindClassByName(subType);
    if (!found.IsValid()) found = manager.FindClassByName(typeName);
    if (found.IsValid()) return found;
    const FbxUtf8String className = FbxUtf8StringConcat(typeName, '_', subType);
    return manager.DeclareClass({.className = className, .fbxTypeName = typeName, .fbxSubTypeName = subType},
                                parentClass);
}

}  // namespace fbxkit
