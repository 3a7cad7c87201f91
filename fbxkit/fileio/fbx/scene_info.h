#pragma once

#include <string_view>

#include "fbxkit/documents/document_info.h"
#include "fbxkit/fileio/file_header.h"

namespace fbxkit {

class FbxFieldFile;
class FbxKitManager;
class FbxPropertyBlockReader;
class FbxReadEngine;
class FbxResultStatus;
class FbxThumbnail;

/// The texts of a document's "MetaData".
struct FbxInfoText {
    const char* field;
    FbxUtf8String FbxDocumentInfo::*text;
};
inline constexpr FbxInfoText kInfoTexts[] = {
    {"Title", &FbxDocumentInfo::title},       {"Subject", &FbxDocumentInfo::subject},
    {"Author", &FbxDocumentInfo::author},     {"Keywords", &FbxDocumentInfo::keywords},
    {"Revision", &FbxDocumentInfo::revision}, {"Comment", &FbxDocumentInfo::comment},
};

/// Reads what the current block says of the document. The object is the caller's; null when there is nothing.
FbxDocumentInfo* ReadSceneInfo(FbxFieldFile& file, FbxKitManager& manager, FbxResultStatus& status);

/// The same for a block that is the information itself. Only the type "UserData" is any.
FbxDocumentInfo* ReadSceneInfoContent(FbxFieldFile& file, FbxKitManager& manager, FbxResultStatus& status,
                                      std::string_view type);

/// The picture in the current block. The object is the caller's; null when there is none that can be shown.
FbxThumbnail* ReadThumbnailField(FbxFieldFile& file, FbxKitManager& manager,
                                 FbxPropertyBlockReader& properties);

/// Reads pixels and properties from the current block.
void ReadThumbnailContent(FbxFieldFile& file, FbxPropertyBlockReader& properties, FbxThumbnail& thumbnail);
/// The same as a reader of objects.
bool ReadThumbnail(FbxReadEngine& engine, FbxThumbnail& thumbnail);

/// Lets a file tell of its document while it is being opened.
class FbxSceneInfoHeaderRecord final : public FbxFileHeaderRecord {
public:
    FbxSceneInfoHeaderRecord(FbxKitManager& manager, FbxResultStatus& status)
        : manager(manager), status(status) {}
    ~FbxSceneInfoHeaderRecord() override { SetDocumentInfo(nullptr); }

    /// The caller takes the object over; null when there is none.
    FbxDocumentInfo* TakeDocumentInfo() { return std::exchange(documentInfo, nullptr); }

    void Reset() override;
    bool OnHeaderExtension(FbxFieldFile& file) override;

private:
    void SetDocumentInfo(FbxDocumentInfo* info);

    FbxKitManager& manager;
    FbxResultStatus& status;
    FbxDocumentInfo* documentInfo = nullptr;
};

}  // namespace fbxkit
