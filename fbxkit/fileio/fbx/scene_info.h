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

/// A text of a document's "MetaData": its field in files and its place in the document's information.
struct FbxInfoText {
    const char* field;
    FbxUtf8String FbxDocumentInfo::*text;
};
inline constexpr FbxInfoText kInfoTexts[] = {
    {"Title", &FbxDocumentInfo::title},       {"Subject", &FbxDocumentInfo::subject},
    {"Author", &FbxDocumentInfo::author},     {"Keywords", &FbxDocumentInfo::keywords},
    {"Revision", &FbxDocumentInfo::revision}, {"Comment", &FbxDocumentInfo::comment},
};

/// Reads the "SceneInfo" field of the current block. The object is the caller's; null when there is no such
/// field.
FbxDocumentInfo* ReadSceneInfo(FbxFieldFile& file, FbxKitManager& manager, FbxResultStatus& status);

/// Reads the document's information from the current block, which is that of a "SceneInfo". The object is the
/// caller's; null for any type but "UserData".
FbxDocumentInfo* ReadSceneInfoContent(FbxFieldFile& file, FbxKitManager& manager, FbxResultStatus& status,
                                      std::string_view type);

/// Reads the "Thumbnail" field of the current block. The object is the caller's; null when there is no
/// picture that can be shown.
FbxThumbnail* ReadThumbnailField(FbxFieldFile& file, FbxKitManager& manager,
                                 FbxPropertyBlockReader& properties);

/// Reads pixels and properties from the current block, which is that of a thumbnail.
void ReadThumbnailContent(FbxFieldFile& file, FbxPropertyBlockReader& properties, FbxThumbnail& thumbnail);
/// Reads a thumbnail that is an object of the "Objects" section. Always true.
bool ReadThumbnail(FbxReadEngine& engine, FbxThumbnail& thumbnail);

/// Takes the document's information from the header of a file while the file is being opened.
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
