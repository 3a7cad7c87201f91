#pragma once

#include <atomic>
#include <memory>
#include <span>
#include <string_view>

#include "fbxkit/fileio/file_header.h"
#include "fbxkit/fileio/format_reader.h"
#include "fbxkit/fileio/io_base.h"
#include "fbxkit/fileio/progress_tracker.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/threads.h"

namespace fbxkit {

class FbxEmbeddedFileCallback;
class FbxFormatRegistry;

/// Reads a file into a document:
///
///     FbxImporter* importer = FbxImporter::Create(&manager, "");
///     if (!importer->Initialize(path, -1, settings) || !importer->Import(scene)) {
///         Show(importer->GetStatus().GetMessage());
///     }
///     importer->Destroy();
///
/// An import that failed with kStatusPasswordError can be repeated once the
/// password is in the settings; the file stays open for it.
class FbxImporter final : public FbxIOBase {
    FBX_OBJECT_CLASS(FbxImporter, FbxIOBase)
public:
    // What to do with files to come.

    /// Where files that are embedded in the file go; "" for a folder beside it.
    void SetEmbeddedMediaFolder(std::string_view folder) { embeddedMediaFolder = folder; }
    const FbxUtf8String& GetEmbeddedMediaFolder() const { return embeddedMediaFolder; }
    /// Whether opening an FBX file already finds its axes, unit and time mode, and its object counts.
    void SetReadGlobalSettingsOnOpen(bool on) { readGlobalSettingsOnOpen = on; }
    bool GetReadGlobalSettingsOnOpen() const { return readGlobalSettingsOnOpen; }
    void SetReadObjectCountsOnOpen(bool on) { readObjectCountsOnOpen = on; }
    bool GetReadObjectCountsOnOpen() const { return readObjectCountsOnOpen; }
    /// A file out of a package can't be a package itself: one that contains itself would never end.
    void SetIsInsidePackage(bool on) { isInsidePackage = on; }
    bool IsInsidePackage() const { return isInsidePackage; }
    /// Takes a callback for the host, or answers how far the import is.
    FbxProgressTracker& GetProgress() { return progress; }

    // Opening. Each call forgets the file before. A format is an index of the format registry; -1 goes by the
    // file's extension or asks the stream. The settings stay the caller's; without any the importer uses its
    // own.

    bool Initialize(std::string_view path, int format = -1, FbxIOSettings* settings = nullptr) override;
    bool InitializeFromStream(FbxStreamBase* stream, void* streamData, int format = -1,
                              FbxIOSettings* settings = nullptr);
    /// For FBX files.
    bool InitializeFromFileObject(Owned<FbxFile> file, FbxIOSettings* settings = nullptr);

    // What the open file says of itself.

    int GetFileFormat() const { return format; }
    bool IsNativeFormat() const;
    /// Whether the name is that of an FBX file.
    bool HasNativeExtension() const;
    FbxFileVersionParts GetFileVersion() const;
    /// Axes, unit, time mode and object counts.
    const FbxFileFacts& GetFileFacts() const;
    /// Of an FBX file; its readers fill it while they open the file.
    FbxFileHeaderRecord& GetFileHeaderRecord() { return header; }
    /// Null when the file was made for no camera resolution in particular.
    const FbxHeaderExtras* GetCameraResolution() const;

    /// These look through the file when they are first asked. What they answer lasts until the next import.
    std::span<const FbxTakeRecord> GetTakeRecords();
    FbxUtf8String GetCurrentTakeName();
    FbxDocumentInfo* GetSceneInfo();
    /// Writes into the settings what the file offers to choose from.
    bool PrepareImportOptions();

    // Importing.

    /// Gets each file that is embedded in the open one, before it is written to disk.
    void SetEmbeddedFileHook(FbxEmbeddedFileCallback* hook) { embeddedFileHook = hook; }
    FbxEmbeddedFileCallback* GetEmbeddedFileHook() const { return embeddedFileHook; }
    /// In the background it answers whether the import has begun. Until IsImporting answers false, leave the
    /// importer, the document and the rest of their manager alone.
    bool Import(FbxDocument* document, bool inBackground = false);
    /// Once the background import has ended, the next call stores its result.
    bool IsImporting(bool& result);
    /// Waits for a background import, which uses the manager from its first step to its last.
    void Destroy(bool recursive = false) override;

    /// For the document inside a file that a reader has open.
    bool ImportFromFieldFile(FbxDocument& document, FbxFieldFile& file);
    bool PrepareImportOptionsFromFieldFile(FbxFieldFile& file);

    // For readers.

    /// Null lets the importer use its own.
    void SetIOSettings(FbxIOSettings* settings);
    FbxIOSettings& GetIOSettings();
    FbxFile* GetFileObject() const { return fileObject.get(); }
    FbxStreamBase* GetStream() const { return stream; }
    void* GetStreamData() const { return streamData; }

protected:
    void Destruct(bool recursive) override;

private:
    const FbxFormatRegistry& GetRegistry() const;
    void Reset(FbxIOSettings* settings);
    void CloseReader();
    bool OpenReader();
    bool Succeed(bool isDone);
    bool EnsureOptions();
    bool StartThread(FbxDocument& document);
    void RunThread();
    void FinishThread();
    bool ReadDocument(FbxDocument& document);
    void CompleteDocumentInfo(FbxDocument& document, bool isRead);
    void ReleaseIOSettings();

    // Wishes.
    FbxUtf8String embeddedMediaFolder;
    bool readGlobalSettingsOnOpen = false;
    bool readObjectCountsOnOpen = true;
    bool isInsidePackage = false;
    FbxProgressTracker progress;
    FbxEmbeddedFileCallback* embeddedFileHook = nullptr;

    FbxIOSettings* ioSettings = nullptr;
    bool ownsIOSettings = false;

    // The file.
    int format = -1;
    Owned<FbxFile> fileObject;
    FbxStreamBase* stream = nullptr;
    void* streamData = nullptr;
    FbxFileHeaderRecord header;
    Owned<FbxFormatReader> reader;  // goes before what it reads from
    bool hasOptions = false;
    FbxUtf8String currentTakeName;

    // The import in the background.
    std::shared_ptr<FbxThread> thread;  // shared with the manager, which waits for it as well
    FbxDocument* threadDocument = nullptr;
    bool threadResult = false;
    std::atomic<bool> isRunning = false;
};

}  // namespace fbxkit
