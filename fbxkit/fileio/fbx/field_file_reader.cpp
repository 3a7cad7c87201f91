#include "fbxkit/fileio/fbx/field_file_reader.h"

#include "fbxkit/conversion/scene_validator.h"
#include "fbxkit/documents/document_info.h"
#include "fbxkit/documents/embedded_file_callback.h"
#include "fbxkit/documents/reference_resolver.h"
#include "fbxkit/fileio/fbx/file_facts.h"
#include "fbxkit/fileio/fbx/post_read.h"
#include "fbxkit/fileio/fbx/read_engine.h"
#include "fbxkit/fileio/import_events.h"
#include "fbxkit/fileio/importer.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/manager/plugin.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

/// Lets a file ask the manager for the folders of projects, as long as the ProjectFolders live.
class ProjectFolders {
public:
    ProjectFolders(FbxFieldFile& file, const FbxKitManager& manager)
        : file(file), previous(file.GetMedia().GetReadContext()) {
        const FbxReferenceResolver& resolver = const_cast<FbxKitManager&>(manager).GetReferenceResolver();
        file.GetMedia().SetReadContext(
            [&resolver](std::string_view name) { return resolver.GetProjectUrl(name); });
    }
    ~ProjectFolders() { file.GetMedia().SetReadContext(std::move(previous)); }
    ProjectFolders(const ProjectFolders&) = delete;
    ProjectFolders& operator=(const ProjectFolders&) = delete;

private:
    FbxFieldFile& file;
    FbxProjectFolders previous;
};

FbxEmbeddedFileHook MakeEmbeddedFileHook(FbxEmbeddedFileCallback* callback) {
    if (!callback) return {};
    return [callback](FbxClassHandle consumer, std::string_view path, std::span<const std::byte> content) {
        callback->SetContext(consumer);
        switch (callback->InvokeReadHook(FbxUtf8String(path).GetText(), content.data(), content.size())) {
            case FbxEmbeddedFileCallback::kWriteFile:
                return FbxEmbeddedFileAnswer::kWriteFile;
            case FbxEmbeddedFileCallback::kTaken:
                return FbxEmbeddedFileAnswer::kTaken;
            default:
                return FbxEmbeddedFileAnswer::kRefused;
        }
    };
}

FbxReadError CorruptFile(const FbxFieldFile& file) {
    return FbxReadError(FbxUtf8StringConcat("File is corrupted ", file.FileName()), kStatusInvalidFile);
}

/// Stores in the document's information where embedded files went.
void NameMediaFolder(FbxReadEngine& engine) {
    const FbxUtf8String folder = engine.file.GetMedia().MediaFolderPath(false, engine.options.extractFolder);
    if (folder.IsEmpty()) return;
    if (!engine.document.GetDocumentInfo()) {
        engine.document.SetDocumentInfo(FbxDocumentInfo::Create(&engine.manager, ""));
    }
    engine.document.GetDocumentInfo()->DocumentEmbeddedUrl().Set(folder);
}

}  // namespace

// Opening

FbxOpenedFile::FbxOpenedFile(FbxImporter& importer)
    : file(MakeOwned<FbxFieldFile>(importer.GetStatus())),
      header(*importer.GetManager(), importer.GetStatus()) {
    constexpr int kDefaultCacheSize = 8;
    file->SetCacheMode(importer.GetIOSettings().ReadInt(kImportCacheSizeOption, kDefaultCacheSize));
    file->AllowVersion7(true);
}

bool FbxOpenedFile::Open(std::string_view path) {
    return file->OpenFileWithProject(FbxPathGetFull(path), {.header = &header});
}

bool FbxOpenedFile::Open(FbxFile& fileObject) {
    return file->OpenFileObject(fileObject, {.header = &header});
}

bool FbxOpenedFile::Open(FbxStreamBase* stream, void* streamData) {
    return file->OpenStream(stream, streamData, {.header = &header});
}

FbxFieldFileReader::FbxFieldFileReader(FbxImporter& importer) : FbxFormatReader(importer) {}

FbxFieldFileReader::~FbxFieldFileReader() = default;

void FbxFieldFileReader::UseOpenedFile(Owned<FbxOpenedFile> file) {
    openedFile = std::move(file);
}

template <class... Source>
void FbxFieldFileReader::OpenFrom(Source&&... source) {
    Owned<FbxOpenedFile> opened = std::move(openedFile);
    if (!opened) {
        opened = MakeOwned<FbxOpenedFile>(importer);
        if (!opened->Open(source...)) throw FbxReadError(status);
    }
    fieldFile = std::move(opened->file);
    importer.GetFileHeaderRecord() = opened->header;
    SetFileDocumentInfo(opened->header.TakeDocumentInfo());
    facts.version = fieldFile->SectionVersionAt(0);
    if (importer.GetReadGlobalSettingsOnOpen()) ReadAxesAndUnit(*fieldFile, manager, status, facts);
    if (importer.GetReadObjectCountsOnOpen()) CountContent(*fieldFile);
}

void FbxFieldFileReader::OpenPath(std::string_view path) {
    OpenFrom(path);
}

void FbxFieldFileReader::OpenFileObject(FbxFile& fileObject) {
    OpenFrom(fileObject);
}

void FbxFieldFileReader::OpenStream(FbxStreamBase* stream, void* streamData) {
    OpenFrom(stream, streamData);
}

void FbxFieldFileReader::CountContent(FbxFieldFile& file) {
    ReadContentCounts(file, facts);
}

// Options

void FbxFieldFileReader::PrepareReadOptions() {
    SelectSection();
    PrepareReadOptionsFromFile(*fieldFile);
}

void FbxFieldFileReader::PrepareReadOptionsFromFile(FbxFieldFile& file) {
    ReadOptionsOfFile(file, GetSettings(), facts);
}

// Reading

void FbxFieldFileReader::ReadDocument(FbxDocument& document) {
    fieldFile->GetMedia().SetEmbeddedFolder(importer.GetEmbeddedMediaFolder());
    fieldFile->GetMedia().SetEmbeddedFileHook(MakeEmbeddedFileHook(importer.GetEmbeddedFileHook()));
    FbxScene* const scene = document.As<FbxScene>();
    const Vector<FbxPlugin*> plugins = scene ? manager.CollectPlugins() : Vector<FbxPlugin*>();
    const auto endRead = [&] {
        for (FbxPlugin* plugin : plugins) plugin->ReadEnd(*scene);
    };
    for (FbxPlugin* plugin : plugins) plugin->ReadBegin(*scene);
    try {
        SelectSection();
        ReadDocumentFromFile(document, *fieldFile);
    } catch (...) {
        endRead();
        throw;
    }
    endRead();
}

/// Selects the first section anew, so that each pass over the file begins at the first field.
void FbxFieldFileReader::SelectSection() {
    fieldFile->CloseSection();
    if (!fieldFile->SelectFirstSection()) throw CorruptFile(*fieldFile);
}

void FbxFieldFileReader::ReadDocumentFromFile(FbxDocument& document, FbxFieldFile& file) {
    manager.NotifyPlugins(FbxEventPreImport(document));
    const ProjectFolders folders(file, manager);
    const Owned<FbxReadEngine> created = CreateEngine(file, document);
    FbxReadEngine& engine = *created;
    if (engine.scene) engine.scene->Clear();
    SetDocumentInfo(document);

    // Who asks for a document within a file has been let into the file already.
    if (&file == fieldFile.get() && !file.CheckPassword(engine.options.password))
        throw FbxReadError("Wrong password", kStatusPasswordError);
    // Without its last sections a scene has no connections, so nothing of it would show.
    if (engine.options.isStrict && file.IsCutOff()) throw CorruptFile(file);
    try {
        ReadSections(engine);
    } catch (const FbxReadError&) {
        NameMediaFolder(engine);  // the files in it stay
        throw;
    }
    // The host learns that the file isn't damaged.
    if (file.HasTooLargeArrays()) engine.budget.ReportMissing("parts of surfaces");
    if (engine.scene) engine.FinishScene();
    NameMediaFolder(engine);
    FindFilesOfTextures(document);
    StripDocumentPrefixes(document);
    manager.NotifyPlugins(FbxEventPostImport(document));
    if (engine.options.isStrict && status.GetCode() == kStatusInvalidFile) throw FbxReadError(status);
}

void FbxFieldFileReader::ReadSections(FbxReadEngine& engine) {
    if (!engine.ReadSections(facts)) {
        if (importer.GetProgress().IsCancelled()) throw FbxReadError("The import was cancelled");
        throw FbxReadError(status);
    }
    if (!engine.options.isStrict || !engine.scene) return;
    FbxSceneValidator validator(engine.scene, &status);
    if (!validator.Validate(kCheckNodeCycles)) {
        engine.scene->Clear();
        throw FbxReadError(status);
    }
    validator.Validate(kCheckReadScene, true);
}

void FbxFieldFileReader::SetDocumentInfo(FbxDocument& document) {
    const FbxDocumentInfo* fromFile = facts.documentInfo;
    if (!fromFile) return;
    FbxDocumentInfo* info = FbxDocumentInfo::Create(&manager, "");
    info->Copy(*fromFile);
    info->SetThumbnail(fromFile->GetThumbnail());
    document.SetDocumentInfo(info);
}

}  // namespace fbxkit
