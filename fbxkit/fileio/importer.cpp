#include "fbxkit/fileio/importer.h"

#include <new>

#include "fbxkit/documents/document_info.h"
#include "fbxkit/fileio/format_registry.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/manager/load_budget.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

float CountObjects(const FbxNamedIndexList& counts) {
    double total = 0;
    FbxUtf8String name;
    std::int32_t count = 0;
    for (int i = 0; counts.GetAt(i, name, count); ++i) total += count;
    return static_cast<float>(total);
}

/// Runs a step of a reader. False when the reader gives up; the status then has its reason.
template <class Step>
bool RunReader(FbxResultStatus& status, const Step& step) {
    try {
        step();
        return true;
    } catch (const FbxReadError& error) {
        status.SetCodeFormatted(error.code, "%s", error.what());
        return false;
    }
}

/// For a background import: nobody is there to catch what it throws.
template <class Step>
bool Attempt(FbxResultStatus& status, const Step& step) {
    FbxStatusCode code = kStatusFailure;
    try {
        return step();
    } catch (const std::bad_alloc&) {
        code = kStatusOutOfMemory;
    } catch (...) {
    }
    try {
        status.SetCode(code);
    } catch (const std::bad_alloc&) {
        // The code is there, only its text isn't.
    }
    return false;
}

}  // namespace

// Opening

bool FbxImporter::Initialize(std::string_view path, int newFormat, FbxIOSettings* settings) {
    Reset(settings);
    FbxIOBase::Initialize(path);
    if (newFormat < 0) newFormat = GetRegistry().FindReaderByExtension(path);
    format = newFormat < 0 ? GetRegistry().GetNativeReaderIndex() : newFormat;
    return OpenReader();
}

bool FbxImporter::InitializeFromStream(FbxStreamBase* newStream, void* newStreamData, int newFormat,
                                       FbxIOSettings* settings) {
    Reset(settings);
    stream = newStream;
    streamData = newStreamData;
    format = stream && newFormat < 0 ? stream->GetReaderId() : newFormat;
    return OpenReader();
}

bool FbxImporter::InitializeFromFileObject(Owned<FbxFile> file, FbxIOSettings* settings) {
    Reset(settings);
    fileObject = std::move(file);
    format = GetRegistry().GetNativeReaderIndex();
    return OpenReader();
}

const FbxFormatRegistry& FbxImporter::GetRegistry() const {
    return GetManager()->GetFormatRegistry();
}

void FbxImporter::Reset(FbxIOSettings* settings) {
    FinishThread();
    CloseReader();
    SetIOSettings(settings);
    FbxIOBase::Initialize("");
    format = -1;
    header.Reset();
    embeddedFileHook = nullptr;
}

void FbxImporter::CloseReader() {
    reader.reset();
    fileObject.reset();
    stream = nullptr;
    streamData = nullptr;
    hasOptions = false;
}

bool FbxImporter::OpenReader() {
    FbxResultStatus& status = GetStatus();
    status.Clear();
    const FbxUtf8String fileName = GetFileName();
    if (!fileObject && !stream && fileName.IsEmpty()) {
        status.SetCodeFormatted(kStatusFailure, "Uninitialized filename");
        return false;
    }
    Owned<FbxFormatReader> candidate = GetRegistry().CreateReader(*this, format);
    if (!candidate && status.IsSuccess()) status.SetCodeFormatted(kStatusFailure, "Unexpected file type");

    const FbxLoadBudget::Scope step(*GetManager(), GetSizeForBudget());
    const bool isOpen = candidate && RunReader(status, [&] {
                            if (fileObject) return candidate->OpenFileObject(*fileObject);
                            if (stream) return candidate->OpenStream(stream, streamData);
                            candidate->OpenPath(fileName);
                        });
    if (isOpen) {
        reader = std::move(candidate);
        progress.SetTotal(CountObjects(reader->GetFacts().contentCounts));
    } else {
        candidate.reset();  // before what it reads from
        CloseReader();
    }
    return isOpen;
}

/// What is unpacked costs its maker nothing: the reader of the package says what it counts for.
std::int64_t FbxImporter::GetSizeForBudget() const {
    return isInsidePackage ? 0 : FbxFileGetSize(GetFileName());
}

// What the file says

bool FbxImporter::IsNativeFormat() const {
    return GetRegistry().IsNativeReader(format);
}

bool FbxImporter::HasNativeExtension() const {
    const FbxReaderFormat* native = GetRegistry().GetReader(GetRegistry().GetNativeReaderIndex());
    return native && FbxEqualNoCase(FbxPathGetExtension(GetFileName()), native->extension);
}

FbxFileVersionParts FbxImporter::GetFileVersion() const {
    const FbxFileVersionParts version = FbxSplitFileVersion(GetFileFacts().version);
    const bool isOlderThan5 = version.major >= 1 && version.major <= 4;
    return isOlderThan5 ? FbxFileVersionParts{5, 0, 0} : version;
}

const FbxFileFacts& FbxImporter::GetFileFacts() const {
    static const FbxFileFacts kNothing;
    return reader ? reader->GetFacts() : kNothing;
}

const FbxHeaderExtras* FbxImporter::GetCameraResolution() const {
    const FbxHeaderExtras& extras = header.extras;
    const bool isThere =
        extras.isValid && !extras.resolutionMode.IsEmpty() && extras.width != 0 && extras.height != 0;
    return isThere ? &extras : nullptr;
}

std::span<FbxTakeRecord> FbxImporter::GetTakeRecords() {
    EnsureOptions();
    return reader ? reader->GetTakeRecords() : std::span<FbxTakeRecord>();
}

FbxUtf8String FbxImporter::GetCurrentTakeName() {
    EnsureOptions();
    return GetFileFacts().currentTakeName;
}

FbxDocumentInfo* FbxImporter::GetSceneInfo() {
    EnsureOptions();
    return GetFileFacts().documentInfo;
}

bool FbxImporter::EnsureOptions() {
    return hasOptions || PrepareImportOptions();
}

bool FbxImporter::PrepareImportOptions() {
    if (!reader && !OpenReader()) return false;
    hasOptions = RunReader(GetStatus(), [&] { reader->PrepareReadOptions(); });
    return hasOptions;
}

// Importing

bool FbxImporter::Import(FbxDocument* document, bool inBackground) {
    if (isRunning) return false;
    FinishThread();
    FbxResultStatus& status = GetStatus();
    status.Clear();  // readers take an old failure for one of their own
    missingContent.Clear();
    if (!document) {
        status.SetCodeFormatted(kStatusFailure, "Invalid document handle");
        return false;
    }
    const auto ensureReader = [&] { return reader || OpenReader(); };
    if (!inBackground) return ensureReader() && ReadDocument(*document);
    return Attempt(status, ensureReader) && StartThread(*document);
}

bool FbxImporter::StartThread(FbxDocument& document) {
    threadDocument = &document;
    isRunning = true;
    const bool hasBegun = Attempt(GetStatus(), [&] {
        thread = std::make_shared<FbxThread>(
            [](void* importer) { static_cast<FbxImporter*>(importer)->RunThread(); }, this);
        GetManager()->SetBackgroundThread(thread);
        return thread->GetExitCode() != FbxThread::kNoThread;
    });
    if (hasBegun) return true;
    FinishThread();
    isRunning = false;
    if (GetStatus().IsSuccess()) GetStatus().SetCode(kStatusFailure);
    return false;
}

void FbxImporter::RunThread() {
    threadResult = Attempt(GetStatus(), [&] { return ReadDocument(*threadDocument); });
    isRunning = false;
}

void FbxImporter::FinishThread() {
    if (thread) thread->Finish();
    thread.reset();
}

bool FbxImporter::IsImporting(bool& result) {
    if (isRunning) return true;
    if (thread) {
        FinishThread();
        result = threadResult;
    }
    return false;
}

bool FbxImporter::ReadDocument(FbxDocument& document) {
    progress.Reset();
    const FbxLoadBudget::Scope step(*GetManager(), GetSizeForBudget());
    const bool isPrepared = !IsNativeFormat() || PrepareImportOptions();
    if (!isPrepared) GetStatus().Clear();
    const bool isRead = RunReader(GetStatus(), [&] { reader->ReadDocument(document); });
    ReportMissingContent(GetManager()->GetService<FbxLoadBudget>().GetMissingContent());
    CompleteDocumentInfo(document, isRead);
    progress.Complete();
    if (!isPrepared && GetStatus().IsSuccess()) GetStatus().SetCode(kStatusFailure);
    return isRead;
}

void FbxImporter::CompleteDocumentInfo(FbxDocument& document, bool isRead) {
    if (isRead && !document.GetDocumentInfo()) {
        document.SetDocumentInfo(FbxDocumentInfo::Create(GetManager(), ""));
    }
    FbxDocumentInfo* info = document.GetDocumentInfo();
    if (!info) return;
    if (const FbxDocumentInfo* fromFile = GetFileFacts().documentInfo; isRead && fromFile) {
        const FbxUtf8String embeddedUrl = info->DocumentEmbeddedUrl().Get();
        info->Copy(*fromFile);
        if (!embeddedUrl.IsEmpty()) info->DocumentEmbeddedUrl().Set(embeddedUrl);
    }
    info->SrcDocumentUrl().Set(FbxPathClean(GetFileName()));
}

// Documents inside a file that a reader has open

template <class Step>
bool FbxImporter::RunNestedReader(const Step& step) {
    return RunReader(GetStatus(), [&] {
        const Owned<FbxFormatReader> nested = GetRegistry().CreateNestedReader(*this);
        if (!nested) throw FbxReadError("Document not supported");
        step(*nested);
    });
}

bool FbxImporter::ImportFromFieldFile(FbxScene& scene, FbxFieldFile& file) {
    return RunNestedReader([&](FbxFormatReader& nested) { nested.ReadDocumentFromFile(scene, file); });
}

bool FbxImporter::PrepareImportOptionsFromFieldFile(FbxFieldFile& file) {
    return RunNestedReader([&](FbxFormatReader& nested) { nested.PrepareReadOptionsFromFile(file); });
}

// Settings

void FbxImporter::SetIOSettings(FbxIOSettings* settings) {
    if (settings == ioSettings || (!settings && ownsIOSettings)) return;
    ReleaseIOSettings();
    ioSettings = settings;
}

FbxIOSettings& FbxImporter::GetIOSettings() {
    if (!ioSettings) {
        ioSettings = FbxIOSettings::Create(GetManager(), "IOSRoot");
        ownsIOSettings = true;
    }
    return *ioSettings;
}

void FbxImporter::ReleaseIOSettings() {
    if (ownsIOSettings) ioSettings->Destroy();
    ioSettings = nullptr;
    ownsIOSettings = false;
}

// Ending

void FbxImporter::Destroy(bool recursive) {
    FinishThread();
    FbxIOBase::Destroy(recursive);
}

void FbxImporter::Destruct(bool recursive) {
    FinishThread();
    CloseReader();
    ReleaseIOSettings();
    FbxIOBase::Destruct(recursive);
}

}  // namespace fbxkit
