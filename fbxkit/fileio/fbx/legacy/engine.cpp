#include "fbxkit/fileio/fbx/legacy/engine.h"

#include "fbxkit/documents/document.h"

namespace fbxkit {

FbxObject* FbxLegacyReadEngine::FindObjectOfAnyClass(std::string_view fullName) const {
    const auto found = objectsByName.find(fullName);
    return found == objectsByName.end() ? nullptr : found->second;
}

void FbxLegacyReadEngine::RegisterObject(std::string_view fullName, FbxObject& object) {
    objectsByName.emplace(fullName, &object);
}

void FbxLegacyReadEngine::AddObject(const FbxLegacyObjectEntry& entry, FbxObject& object) {
    RegisterObject(entry.fullName, object);
    document.ConnectSrcObject(&object);
}

FbxObject* FbxLegacyReadEngine::FindReference(std::string_view referenceName) const {
    const FbxReaderNameRecord* record = references.Find(referenceName);
    if (!record) return nullptr;
    return record->isExternal ? record->resolvedObject : FindObjectOfAnyClass(record->objectName);
}

}  // namespace fbxkit
