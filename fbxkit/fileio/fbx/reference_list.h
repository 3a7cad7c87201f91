#pragma once

#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

class FbxDocument;
class FbxObject;

/// A name in a file that stands for an object, of this file or of another document.
struct FbxReaderNameRecord {
    FbxUtf8String referenceName;  // what entries call it
    bool isExternal = false;      // it belongs to another document
    FbxUtf8String objectName;     // with its type: "Model::Chair"
    FbxUtf8String documentPath;   // the names of the documents around it, joined with "::"
    std::int64_t objectId = -1;   // in the same file
    FbxObject* resolvedObject = nullptr;
};

/// The names in a file that stand for objects.
class FbxReaderNameRecordList {
public:
    void Add(FbxReaderNameRecord record);
    /// The first record with the reference name, or null.
    const FbxReaderNameRecord* Find(std::string_view referenceName) const;
    /// Whether objects of the document with this path are referred to.
    bool HasExternalIn(std::string_view documentPath) const { return objects.contains(documentPath); }

    /// Finds the external objects in the other documents of the manager. False when some of them are in none.
    bool ResolveExternal(const FbxDocument& readDocument);

private:
    /// The positions of records by the names of their objects, for one document.
    using WantedObjects = HashMap<FbxUtf8String, Vector<std::size_t>>;
    void ResolveInDocument(const FbxDocument& document, const WantedObjects& wanted);

    Vector<FbxReaderNameRecord> records;
    HashMap<FbxUtf8String, std::size_t> byReferenceName;
    HashMap<FbxUtf8String, WantedObjects> objects;  // by the paths of their documents
};

}  // namespace fbxkit
