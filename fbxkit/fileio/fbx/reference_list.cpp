#include "fbxkit/fileio/fbx/reference_list.h"

#include "fbxkit/documents/document.h"
#include "fbxkit/documents/library.h"
#include "fbxkit/manager/manager.h"

namespace fbxkit {
namespace {

/// Whether references can lead to the document from the one that is read. Documents within that one belong to
/// its file, but libraries may refer to each other all the same.
bool IsOutside(const FbxDocument& document, const FbxDocument& readDocument) {
    if (&document == &readDocument) return false;
    if (document.FindRootDocument() != readDocument.FindRootDocument()) return true;
    const FbxKitManager& manager = *document.GetManager();
    const bool isManagers = &document == manager.GetRootLibrary() || &document == manager.GetUserLibrary() ||
                            &document == manager.GetSystemLibrary();
    return !isManagers && document.Is<FbxLibrary>() && readDocument.Is<FbxLibrary>();
}

}  // namespace

void FbxReaderNameRecordList::Add(FbxReaderNameRecord record) {
    const std::size_t index = records.size();
    byReferenceName.emplace(record.referenceName, index);
    if (record.isExternal) objects[record.documentPath][record.objectName].push_back(index);
    records.push_back(std::move(record));
}

const FbxReaderNameRecord* FbxReaderNameRecordList::Find(std::string_view referenceName) const {
    const auto found = byReferenceName.find(referenceName);
    return found == byReferenceName.end() ? nullptr : &records[found->second];
}

bool FbxReaderNameRecordList::ResolveExternal(const FbxDocument& readDocument) {
    if (objects.empty()) return true;
    FbxKitManager& manager = *readDocument.GetManager();
    for (int i = 0; i < manager.DocumentCount(); ++i) {
        auto& document = static_cast<FbxDocument&>(*manager.DocumentAt(i));
        if (!IsOutside(document, readDocument)) continue;
        const auto wanted = objects.find(FbxDocument::GetDocumentPathName(document));
        if (wanted != objects.end()) ResolveInDocument(document, wanted->second);
    }
    return std::ranges::all_of(
        records, [](const auto& record) { return !record.isExternal || record.resolvedObject; });
}

void FbxReaderNameRecordList::ResolveInDocument(const FbxDocument& document, const WantedObjects& wanted) {
    for (FbxObject* object : document.GetSrcObjects()) {
        const auto found = wanted.find(object->GetNameWithTypePrefix());
        if (found == wanted.end()) continue;
        for (const std::size_t index : found->second) records[index].resolvedObject = object;
    }
}

}  // namespace fbxkit
