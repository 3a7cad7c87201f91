#include "fbxkit/fileio/zip/reader.h"

#include <algorithm>
#include <new>

#include "fbxkit/deformation/cache.h"
#include "fbxkit/documents/document.h"
#include "fbxkit/documents/document_info.h"
#include "fbxkit/fileio/format_registry.h"
#include "fbxkit/fileio/importer.h"
#include "fbxkit/fileio/texture_path.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/manager/load_budget.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/object/quiet_end.h"
#include "fbxkit/scene/media_clip.h"
#include "fbxkit/shading/file_texture.h"

namespace fbxkit {
namespace {

/// Lets the host of the outer importer follow and stop the inner one.
void ForwardProgress(FbxProgressTracker& inner, FbxProgressTracker& outer) {
    outer.SetTotal(100);
    inner.SetCallback(
        [](void* tracker, float percent, const char* text) {
            auto& shown = *static_cast<FbxProgressTracker*>(tracker);
            shown.Advance(percent - shown.GetPercent(), text);
            return !shown.IsCancelled();
        },
        &outer);
}

/// The names of all files that the document needs besides its own.
Vector<FbxUtf8String> ListReferredFiles(const FbxDocument& document) {
    Vector<FbxUtf8String> names;
    for (const FbxFileTexture* texture : document.GetSrcObjects<FbxFileTexture>())
        names.insert(names.end(), {texture->GetFileName(), texture->GetRelativeFileName()});
    for (const FbxMediaClip* clip : document.GetSrcObjects<FbxMediaClip>())
        names.insert(names.end(), {clip->GetPath(), clip->GetRelativePath()});
    for (const FbxCache* cache : document.GetSrcObjects<FbxCache>())
        names.insert(names.end(), {cache->CacheAbsoluteFileName().Get(), cache->CacheFileName().Get()});
    return names;
}

/// What a step of the import may allocate for the scene of a package, also for a moment. Text that repeats is
/// packed to nearly nothing, and thousands of small parts take some hundred bytes for each byte of an honest
/// package. The file itself can be in memory as well.
std::size_t GetAllocationLimit(std::string_view path, std::string_view package) {
    constexpr std::int64_t kPerPackageByte = 200;
    const std::int64_t limit =
        2 * FbxLoadBudget::kReserve + kPerPackageByte * FbxFileGetSize(package) - FbxFileGetSize(path);
    return static_cast<std::size_t>(std::max<std::int64_t>(limit, 0));
}

/// The size for which a packed file counts in the budget of its load: that of a package of usual content.
/// Small things that repeat are packed much better, and give the load no more than other content would.
std::int64_t GetSizeForBudget(std::string_view path, std::string_view package) {
    constexpr std::int64_t kUsualPacking = 10;
    const std::int64_t usualSize = kUsualPacking * FbxFileGetSize(package);
    const std::int64_t usualLimit = FbxLoadBudget::kReserve + FbxLoadBudget::kPerFileByte * usualSize;
    return std::min({FbxFileGetSize(path), usualSize, usualLimit / FbxLoadBudget::kPerByteOfSmallThings});
}

/// Whether a path leads into a folder. Both have to be cleaned (FbxPathClean).
bool IsInside(std::string_view path, std::string_view folder) {
    return path.starts_with(folder) && path.substr(folder.size()).find_first_of("/\\") == 0;
}

}  // namespace

void FbxZipPackageReader::OpenPath(std::string_view path) {
    chosenFile.Clear();
    extraction = MakeOwned<FbxZipExtraction>(importer.GetEmbeddedMediaFolder());
    if (!extraction->ExtractAll(path)) {
        if (extraction->IsTooLarge()) throw FbxReadError("The files are too large for their package");
        if (!extraction->IsNowhereToWrite()) throw FbxReadError("Cannot access file content");
        const FbxUtf8String& folder = extraction->GetFolder();
        throw FbxReadError(FbxUtf8StringConcat("The files of the package can't be written to ",
                                               folder.IsEmpty() ? FbxGetTempFolder() : folder));
    }
    chosenFile = ChooseFile();
    if (chosenFile.IsEmpty()) throw FbxReadError("Unsupported file content");
    OpenChosenFile();
}

/// Packages in packages aren't opened. Archives from a Mac have a file "._NAME" with attributes beside some
/// files.
FbxUtf8String FbxZipPackageReader::ChooseFile() const {
    const FbxFormatRegistry& registry = manager.GetFormatRegistry();
    const auto isReadable = [&](const FbxUtf8String& path) {
        if (FbxPathGetFileName(path).View().starts_with("._")) return false;
        const FbxReaderFormat* format = registry.GetReader(registry.FindReaderByExtension(path));
        return format && format->create && !format->isPackage;
    };
    const auto found = std::ranges::find_if(extraction->GetFiles(), isReadable);
    return found == extraction->GetFiles().end() ? FbxUtf8String() : *found;
}

void FbxZipPackageReader::OpenChosenFile() {
    CloseChosenFile();
    FbxImporter* const inner = FbxImporter::Create(&manager, "");
    openImporter = inner;
    inner->SetIsInsidePackage(true);
    inner->SetEmbeddedMediaFolder(extraction->GetFolder());
    RunStep([&] { return inner->Initialize(chosenFile, -1, &GetSettings()); });
}

void FbxZipPackageReader::CloseChosenFile() {
    FbxDestroyQuietly(openImporter);
    openImporter = {};
}

void FbxZipPackageReader::RunStep(const std::function<bool()>& step) {
    auto& inner = static_cast<FbxImporter&>(*openImporter);
    const FbxLoadBudget::Scope load(manager, GetSizeForBudget(chosenFile, importer.GetFileName()));
    bool isDone = false;
    try {
        const FbxAllocationLimit limit(GetAllocationLimit(chosenFile, importer.GetFileName()));
        isDone = step();
    } catch (const std::bad_alloc&) {
        throw FbxReadError("The scene is too large for its package");
    }
    status.MergeFrom(inner.GetStatus());
    importer.ReportMissingContent(inner.GetMissingContent());
    if (!isDone) throw FbxReadError(status);
}

void FbxZipPackageReader::ReadDocument(FbxDocument& document) {
    if (!openImporter) OpenChosenFile();
    const struct Closing {
        FbxZipPackageReader& reader;
        ~Closing() { reader.CloseChosenFile(); }
    } closing{*this};
    RunStep([&] {
        auto& inner = static_cast<FbxImporter&>(*openImporter);
        inner.SetEmbeddedFileHook(importer.GetEmbeddedFileHook());
        ForwardProgress(inner.GetProgress(), importer.GetProgress());
        return inner.Import(&document);
    });
    PlaceTexturesBesidePackage(document);
    if (!RefersToUnpackedFiles(document)) return;
    extraction->KeepFiles();
    // Relative names start from the scene's file, not from the package.
    auto folder = document.GetDocumentInfo()->DocumentEmbeddedUrl();
    if (folder.Get().IsEmpty()) folder.Set(FbxPathGetFolder(chosenFile));
}

/// Textures that the package doesn't have are where they would be without it.
void FbxZipPackageReader::PlaceTexturesBesidePackage(const FbxDocument& document) const {
    const FbxUtf8String sceneFolder = FbxPathGetFolder(chosenFile);
    const FbxUtf8String packageFolder = FbxPathGetFolder(importer.GetFileName());
    for (FbxFileTexture* texture : document.GetSrcObjects<FbxFileTexture>()) {
        const FbxUtf8String& name = texture->GetRelativeFileName();
        const FbxUtf8String& path = texture->GetFileName();
        if (FbxFileExists(path)) continue;
        const FbxUtf8String found = FbxFindFileOfScene({packageFolder}, name);
        if (!found.IsEmpty()) {
            texture->SetFileName(found);
        } else if (path == FbxPlaceFileOfScene(sceneFolder, name)) {
            texture->SetFileName(FbxPlaceFileOfScene(packageFolder, name));
        }
    }
}

bool FbxZipPackageReader::RefersToUnpackedFiles(const FbxDocument& document) const {
    const FbxUtf8String sceneFolder = FbxPathGetFolder(chosenFile);
    const FbxUtf8String root = FbxPathGetFull(extraction->GetFolder());
    return std::ranges::any_of(ListReferredFiles(document), [&](const FbxUtf8String& name) {
        const FbxUtf8String path = FbxPlaceFileOfScene(sceneFolder, name);
        return !name.IsEmpty() && IsInside(path, root) && FbxFileExists(path);
    });
}

}  // namespace fbxkit
