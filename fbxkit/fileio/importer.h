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
class FbxScene;

/// Reads a file into a document:
///
///     FbxImporter* importer = FbxImporter::Create(manager.get(), "");
///     if (!importer->Initialize(path, -1, settings) || !importer->Import(scene)) {
///         Show(importer->GetStatus().GetMessage());
///     }
///     importer->Destroy();
///
/// An import that failed with kStatusPasswordError can be repeated once the password is in the settings; the
/// file stays open for it.
class FbxImporter final : public FbxIOBase {
    FBX_OBJECT_CLASS(FbxImporter, FbxIOBase)
public:
    // Options for the next file.

    /// The folder for files that are embedded in the scene's file; "" for a folder beside that file.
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
    /// The progress of the import, for a host that asks for it or sets a callback.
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
    /// The header of an FBX file, which its reader fills while it opens the file.
    FbxFileHeaderRecord& GetFileHeaderRecord() { return header; }
    /// The camera resolution that the file was made for; null when it names none.
    const FbxHeaderExtras* GetCameraResolution() const;

    // What there is to choose from. The first of these calls looks through the file. The answers last until
    // the next import.

    /// The takes of the file. In those of an FBX file, the host can change what the next imports do with
    /// them: `isSelected`, `importOffset` and `importOffsetMode`. FBX 7 files keep the animation of a take
    /// that isn't selected; only its record is left out.
    std::span<FbxTakeRecord> GetTakeRecords();
    FbxUtf8String GetCurrentTakeName();
    FbxDocumentInfo* GetSceneInfo();
    /// Looks through the file and writes into the settings what there is to choose from.
    bool PrepareImportOptions();

    // Importing.

    /// Sets a callback of the host that gets each embedded file before it is written to disk.
    void SetEmbeddedFileHook(FbxEmbeddedFileCallback* hook) { embeddedFileHook = hook; }
    FbxEmbeddedFileCallback* GetEmbeddedFileHook() const { return embeddedFileHook; }
    /// Reads the open file into the document. False when that fails; the status has the reason.
    ///
    /// In the background, true means only that the import has begun. Until IsImporting answers false, leave
    /// the importer, the document and the rest of their manager alone.
    bool Import(FbxDocument* document, bool inBackground = false);
    /// What the document lacks of all that the file shows, after an import that succeeded: a text for people.
    /// "" when nothing visible is missing.
    const FbxUtf8String& GetMissingContent() const { return missingContent; }
    /// Whether a background import is running. The first call after its end stores the result.
    bool IsImporting(bool& result);
    /// Waits for a background import, which uses the manager from its first step to its last.
    void Destroy(bool recursive = false) override;

    // A scene inside an FBX file that a reader has open.

    bool ImportFromFieldFile(FbxScene& scene, FbxFieldFile& file);
    bool PrepareImportOptionsFromFieldFile(FbxFieldFile& file);

    // For readers.

    /// Notes that something visible is left out of the document, for GetMissingContent. The first text stays.
    void ReportMissingContent(std::string_view text) {
        if (missingContent.IsEmpty()) missingContent = text;
    }
    /// Sets the options of the import, which stay the caller's. Null lets the importer use its own.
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
    template <class Step>
    bool RunNestedReader(const Step& step);
    bool OpenReader();
    std::int64_t GetSizeForBudget() const;
    bool EnsureOptions();
    bool StartThread(FbxDocument& document);
    void RunThread();
    void FinishThread();
    bool ReadDocument(FbxDocument& document);
    void CompleteDocumentInfo(FbxDocument& document, bool isRead);
    void ReleaseIOSettings();

    // Options for the next file.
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
    FbxUtf8String missingContent;

    // The import in the background.
    std::shared_ptr<FbxThread> thread;  // shared with the manager, which waits for it as well
    FbxDocument* threadDocument = nullptr;
    bool threadResult = false;
    std::atomic<bool> isRunning = false;
};

}  // namespace fbxkit
