#pragma once

#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

class FbxDocument;
class FbxObject;

/// An object that entries of a file stand for.
struct FbxReaderNameRecord {
    FbxUtf8String referenceName;  // what entries call it
    bool isExternal = false;      // it belongs to another document
    FbxUtf8String objectName;     // with its type: "Model::Chair"
    FbxUtf8String documentPath;   // the names of the documents around it, joined with "::"
    std::int64_t objectId = -1;   // in the same file
    FbxObject* resolvedObject = nullptr;
};

/// The references of a file.
class FbxReaderNameRecordList {
public:
    void Add(FbxReaderNameRecord record);
    /// The first one of that name, or null.
    const FbxReaderNameRecord* Find(std::string_view referenceName) const;
    bool HasExternalIn(std::string_view documentPath) const { return objects.contains(documentPath); }

    /// Looks for the objects in the other documents of the manager. False when some are in none.
    bool ResolveExternal(const FbxDocument& readDocument);

private:
    /// What is wanted of a document, by the names of objects.
    using WantedObjects = HashMap<FbxUtf8String, Vector<std::size_t>>;
    void ResolveInDocument(const FbxDocument& document, const WantedObjects& wanted);

    Vector<FbxReaderNameRecord> records;
    HashMap<FbxUtf8String, std::size_t> byReferenceName;
    HashMap<FbxUtf8String, WantedObjects> objects;  // by the paths of their documents
};

}  // namespace fbxkit
