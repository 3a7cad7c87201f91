#pragma once

#include "fbxkit/fileio/file_header.h"

namespace fbxkit {

class FbxDocumentInfo;
class FbxFieldFile;
class FbxKitManager;
class FbxPropertyBlockReader;
class FbxResultStatus;
class FbxThumbnail;

/// Reads what the current block says of the document. The object is the caller's; null when there is nothing.
FbxDocumentInfo* ReadSceneInfo(FbxFieldFile& file, FbxKitManager& manager, FbxResultStatus& status);

/// Reads pixels and properties from the current block.
void ReadThumbnailContent(FbxFieldFile& file, FbxPropertyBlockReader& properties, FbxThumbnail& thumbnail);

/// Lets a file tell of its document while it is being opened.
class FbxV7FileHeaderRecord final : public FbxFileHeaderRecord {
public:
    FbxV7FileHeaderRecord(FbxKitManager& manager, FbxResultStatus& status)
        : manager(manager), status(status) {}
    ~FbxV7FileHeaderRecord() override { SetDocumentInfo(nullptr); }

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
