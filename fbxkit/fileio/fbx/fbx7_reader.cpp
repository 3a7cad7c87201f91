#include "fbxkit/fileio/fbx/fbx7_reader.h"

#include "fbxkit/conversion/scene_validator.h"
#include "fbxkit/fileio/fbx/fbx7_engine.h"
#include "fbxkit/fileio/fbx/fbx7_file_facts.h"
#include "fbxkit/fileio/fbx/fbx7_object_readers.h"
#include "fbxkit/fileio/fbx/fbx7_post_read.h"
#include "fbxkit/fileio/fbx/fbx7_scene_info.h"
#include "fbxkit/fileio/fbx/fbx7_sections.h"
#include "fbxkit/fileio/import_events.h"
#include "fbxkit/fileio/importer.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/scene/document_info.h"
#include "fbxkit/scene/embedded_file_callback.h"
#include "fbxkit/scene/reference_resolver.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

/// Lets a file ask the manager for the folders of projects, as long as this lives.
class ProjectFolders {
public:
    ProjectFolders(FbxFieldFile& file, const FbxKitManager& manager)
        : file(file), previous(file.GetReadContext()) {
        const FbxReferenceResolver& resolver = const_cast<FbxKitManager&>(manager).GetReferenceResolver();
        file.SetReadContext([&resolver](std::string_view name) { return resolver.GetProjectUrl(name); });
    }
    ~ProjectFolders() { file.SetReadContext(std::move(previous)); }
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
                return FbxEmbeddedFileAnswer::WriteFile;
            case FbxEmbeddedFileCallback::kTaken:
                return FbxEmbeddedFileAnswer::Taken;
            default:
                return FbxEmbeddedFileAnswer::Refused;
        }
    };
}

/// Tells the document where embedded files went.
void NameMediaFolder(FbxV7ReadEngine& engine) {
    const FbxUtf8String folder = engine.file.MediaFolderPath(false, engine.options.extractFolder);
    if (folder.IsEmpty()) return;
    if (!engine.document.GetDocumentInfo()) {
        engine.document.SetDocumentInfo(FbxDocumentInfo::Create(&engine.manager, ""));
    }
    engine.document.GetDocumentInfo()->DocumentEmbeddedUrl().Set(folder);
}

}  // namespace

FbxV7FormatReader::FbxV7FormatReader(FbxImporter& importer) : FbxFormatReader(importer) {}

FbxV7FormatReader::~FbxV7FormatReader() = default;

// Opening

template <class Open>
bool FbxV7FormatReader::OpenWith(const Open& open) {
    constexpr int kDefaultCacheSize = 8;
    FbxV7FileHeaderRecord header(manager, status);
    for (const bool hasWideOffsets : {true, false}) {
        fieldFile = MakeOwned<FbxFieldFile>(hasWideOffsets, status);
        fieldFile->SetCacheMode(GetSettings().ReadInt("Import|AdvOptGrp|Cache|CacheSize", kDefaultCacheSize));
        fieldFile->AllowVersion7(true);
        if (open(*fieldFile, FbxFieldOpenOptions{.header = &header})) break;
        fieldFile.reset();
        if (!status.IsSuccess()) return false;
    }
    if (!fieldFile) return false;

    importer.GetFileHeaderRecord() = header;
    SetFileDocumentInfo(header.TakeDocumentInfo());
    facts.version = fieldFile->SectionVersionAt(0);
    if (importer.GetReadGlobalSettingsOnOpen()) ReadAxesAndUnit(*fieldFile, manager, status, facts);
    if (importer.GetReadObjectCountsOnOpen()) ReadContentCounts(*fieldFile, facts);
    return true;
}

bool FbxV7FormatReader::OpenPath(std::string_view path) {
    const FbxUtf8String fullPath = FbxPathJoin(FbxGetCurrentFolder(), path, true);
    return OpenWith([&](FbxFieldFile& file, const FbxFieldOpenOptions& options) {
        return file.OpenFileWithProject(fullPath, options);
    });
}

bool FbxV7FormatReader::OpenFileObject(FbxFile& fileObject) {
    return OpenWith([&](FbxFieldFile& file, const FbxFieldOpenOptions& options) {
        return file.OpenFileObject(fileObject, options);
    });
}

bool FbxV7FormatReader::OpenStream(FbxStreamBase* stream, void* streamData) {
    return OpenWith([&](FbxFieldFile& file, const FbxFieldOpenOptions& options) {
        return file.OpenStream(stream, streamData, options);
    });
}

// Options

bool FbxV7FormatReader::PrepareReadOptions() {
    return SelectSection() && PrepareReadOptionsFromFile(*fieldFile);
}

bool FbxV7FormatReader::PrepareReadOptionsFromFile(FbxFieldFile& file) {
    ReadOptionsOfFile(file, GetSettings(), facts);
    return true;
}

// Reading

bool FbxV7FormatReader::ReadDocument(FbxDocument& document) {
    fieldFile->SetEmbeddedFolder(importer.GetEmbeddedMediaFolder());
    fieldFile->SetEmbeddedFileHook(MakeEmbeddedFileHook(importer.GetEmbeddedFileHook()));
    return SelectSection() && ReadDocumentFromFile(document, *fieldFile);
}

/// Each pass begins at the first field, wherever the one before has stopped.
bool FbxV7FormatReader::SelectSection() {
    fieldFile->CloseSection();
    if (fieldFile->SelectFirstSection()) return true;
    status.SetCodeFormatted(kStatusInvalidFile, "File is corrupted %s", fieldFile->FileName());
    return false;
}

bool FbxV7FormatReader::ReadDocumentFromFile(FbxDocument& document, FbxFieldFile& file) {
    manager.NotifyPlugins(FbxEventPreImport(document));
    const ProjectFolders folders(file, manager);
    FbxV7ReadEngine engine(importer, file, document);
    if (engine.scene) engine.scene->Clear();
    SetDocumentInfo(document);

    // Who asks for a document within a file has been let into the file already.
    if (&file == fieldFile.get() && !file.CheckPassword(engine.options.password)) {
        status.SetCodeFormatted(kStatusPasswordError, "Wrong password");
        return false;
    }
    // Without its last sections a scene has no connections, so nothing of it would show.
    if (engine.options.isStrict && file.IsCutOff()) {
        status.SetCodeFormatted(kStatusInvalidFile, "File is corrupted %s", file.FileName());
        return false;
    }
    if (!ReadSections(engine)) return false;
    if (engine.options.isStrict && engine.scene) {
        FbxSceneValidator validator(engine.scene, &status);
        if (!validator.Validate(kCheckNodeCycles)) {
            engine.scene->Clear();
            return false;
        }
        validator.Validate(kCheckReadScene, true);
    }
    if (engine.scene) FinishScene(engine);
    NameMediaFolder(engine);
    StripDocumentPrefixes(document);
    manager.NotifyPlugins(FbxEventPostImport(document));
    return !engine.options.isStrict || status.GetCode() != kStatusInvalidFile;
}

void FbxV7FormatReader::SetDocumentInfo(FbxDocument& document) {
    const FbxDocumentInfo* fromFile = facts.documentInfo;
    if (!fromFile) return;
    FbxDocumentInfo* info = FbxDocumentInfo::Create(&manager, "");
    info->Copy(*fromFile);
    info->SetThumbnail(fromFile->GetThumbnail());
    document.SetDocumentInfo(info);
}

bool FbxV7FormatReader::ReadSections(FbxV7ReadEngine& engine) const {
    if (engine.scene) {
        engine.file.ForEachBlock(
            "GlobalSettings", [&] { return ReadGlobalSettings(engine, *engine.scene->GetGlobalSettings()); });
    }
    if (!ReadDocuments(engine)) return false;
    const FbxReaderNameRecordList references = ReadReferences(engine);
    if (!ReadObjects(engine, ReadDefinitions(engine), references)) return false;
    ReadConnections(engine);
    if (engine.scene && engine.options.animation && !facts.takeRecords.empty()) {
        ReadTakes(engine, facts.takeRecords);
    }
    return ReadEmbeddedFiles(engine);
}

}  // namespace fbxkit
