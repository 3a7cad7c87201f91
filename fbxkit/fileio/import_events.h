/// What readers of FBX files announce. The first two go to the handlers of the manager.
#pragma once

#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/object/event.h"

namespace fbxkit {

class FbxDocument;

class FbxEventPreImport final : public FbxEvent<FbxEventPreImport> {
public:
    static constexpr const char* kTypeName = "FbxEventPreImport";
    explicit FbxEventPreImport(FbxDocument& document) : document(document) {}
    FbxDocument& document;
};

/// Sent when the whole document has been read.
class FbxEventPostImport final : public FbxEvent<FbxEventPostImport> {
public:
    static constexpr const char* kTypeName = "FbxEventPostImport";
    explicit FbxEventPostImport(FbxDocument& document) : document(document) {}
    FbxDocument& document;
};

/// Sent to the handlers of the document that is being read, for each document outside of it that it refers
/// to.
class FbxEventReferencedDocument final : public FbxEvent<FbxEventReferencedDocument> {
public:
    static constexpr const char* kTypeName = "FbxEventReferencedDocument";
    FbxUtf8String documentName;
    FbxUtf8String objectType;
    FbxUtf8String parentPath;  // the names of the documents around it, joined with "::"
    FbxUtf8String filePath;
};

}  // namespace fbxkit
