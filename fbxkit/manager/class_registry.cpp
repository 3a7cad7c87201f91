#include "fbxkit/manager/class_registry.h"

namespace fbxkit {

FbxClassRegistry::FbxClassRegistry(std::span<const FbxClassRow> rows) {
    for (const FbxClassRow& row : rows) {
        const FbxClassHandle handle =
            Declare({row.name, row.fbxTypeName, row.fbxSubTypeName, row.objectNamePrefix},
                    FindByName(row.parent), row.implementation.allocate);
        if (row.implementation.handle) row.implementation.handle() = handle;
        if (row.implementation.handleOfObjects) row.implementation.handleOfObjects() = handle;
    }
}

FbxClassHandle FbxClassRegistry::Declare(const FbxClassRecord::Names& names, FbxClassHandle parent,
                                         FbxAllocateFunction allocate) {
    const FbxClassHandle handle(&records.emplace_back(names, parent, allocate));
    byName.emplace(handle.GetName(), handle);
    if (*handle.GetFbxTypeName()) {
        byTypeName.emplace(std::pair(handle.GetFbxTypeName(), handle.GetFbxSubTypeName()), handle);
    }
    return handle;
}

FbxClassHandle FbxClassRegistry::FindByName(std::string_view name) const {
    const auto found = byName.find(name);
    return found == byName.end() ? FbxClassHandle() : found->second;
}

FbxClassHandle FbxClassRegistry::FindByTypeName(std::string_view fbxTypeName,
                                                std::string_view fbxSubTypeName) const {
    const auto found = byTypeName.find({fbxTypeName, fbxSubTypeName});
    return found == byTypeName.end() ? FbxClassHandle() : found->second;
}

FbxClassHandle FbxClassRegistry::FindAfter(std::string_view name) const {
    const auto found = byName.upper_bound(name);
    return found == byName.end() ? FbxClassHandle() : found->second;
}

}  // namespace fbxkit
