#include "fbxkit/fileio/fbx/fields/media.h"

#include <libdeflate.h>

#include <cstdio>
#include <memory>

#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/folder.h"
#include "fbxkit/foundation/new_file.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/foundation/shared_folder.h"
#include "fbxkit/platform/native_path.h"

namespace fbxkit {

// --- The media folder ------------------------------------------------------------

void FbxEmbeddedMedia::SetSceneFile(std::string_view path) {
    scenePath = path;
    SetEmbeddedFolder("");
}

void FbxEmbeddedMedia::SetEmbeddedFolder(std::string_view folder) {
    embeddedFolder = folder;
    extractedFiles.clear();
    targets.clear();
    othersOfName.clear();
}

namespace {

FbxUtf8String WithSeparator(std::string_view folder) {
    if (folder.empty() || folder.ends_with('/') || folder.ends_with('\\')) return folder;
    return FbxUtf8StringConcat(folder, '/');
}

// The folder itself for an empty name.
FbxUtf8String FolderInside(std::string_view folder, std::string_view name) {
    return name.empty() ? FbxUtf8String(folder) : FbxUtf8StringConcat(WithSeparator(folder), name);
}

}  // namespace

bool FbxEmbeddedMedia::UseFolder(const FbxUtf8String& newFolder) {
    if (newFolder.IsEmpty() || !FbxFolderCreate(newFolder)) return false;
    embeddedFolder = WithSeparator(newFolder);
    return true;
}

/// Uses a folder with this name, which nobody may have made a link to elsewhere.
bool FbxEmbeddedMedia::UseFolderInside(std::string_view parent, const FbxUtf8String& mediaName) {
    const FbxUtf8String newFolder = FolderInside(parent, mediaName);
    if (!mediaName.IsEmpty() && platform::IsLink(platform::NativePath(newFolder))) return false;
    if (!UseFolder(newFolder)) return false;
    FbxRemoveUnfinishedFiles(newFolder);
    return true;
}

// Scene files of one name must not meet in a common folder.
bool FbxEmbeddedMedia::UseCommonFolder(const FbxUtf8String& root, const FbxUtf8String& mediaName) {
    if (root.IsEmpty() || mediaName.IsEmpty()) return UseFolder(root);
    const FbxUtf8String key = scenePath.ToLower();
    char number[9];
    std::snprintf(number, sizeof number, "%X", libdeflate_adler32(1, key.GetText(), key.GetLength()));
    return UseFolderInside(FolderInside(root, number), mediaName);
}

bool FbxEmbeddedMedia::UseTemporaryFolder() {
    FbxSharedFolder folder("embedded");
    folder.Keep();
    return UseCommonFolder(folder.GetPath(), GetMediaName());
}

// A stream has no name, and nothing that it could lie beside.
FbxUtf8String FbxEmbeddedMedia::GetMediaName() const {
    return scenePath.IsEmpty() ? FbxUtf8String()
                               : FbxPathChangeExtension(FbxPathGetFileName(scenePath), ".fbm");
}

void FbxEmbeddedMedia::ChooseFolder(std::string_view wantedFolder) {
    const FbxUtf8String mediaName = GetMediaName();
    const auto useProject = [&](std::string_view project) {
        return projectFolders && UseCommonFolder(projectFolders(project), mediaName);
    };
    const FbxUtf8String sceneFolder = FbxPathGetFolder(scenePath);
    const bool isChosen = (!wantedFolder.empty() && UseFolderInside(wantedFolder, mediaName)) ||
                          useProject("EmbeddedFileProject") ||
                          (!mediaName.IsEmpty() && UseFolderInside(sceneFolder, mediaName)) ||
                          useProject("TemporaryFileProject") || UseTemporaryFolder();
    if (isChosen) return;
    const FbxUtf8String besideFile = FolderInside(sceneFolder, mediaName);
    status.SetCodeFormatted(kStatusFailure, "Unable to create directory %s", besideFile.GetText());
    embeddedFolder = WithSeparator(besideFile);
}

FbxUtf8String FbxEmbeddedMedia::MediaFolderPath(bool create, std::string_view wantedFolder) {
    if (create && embeddedFolder.IsEmpty()) ChooseFolder(wantedFolder);
    return embeddedFolder;
}

FbxUtf8String FbxEmbeddedMedia::TemplateFolderPath(std::string_view templateName, bool create) {
    constexpr int kMostLevels = 16;  // a damaged name has thousands
    FbxUtf8String folder = FolderInside(MediaFolderPath(create), "templates");
    std::string_view rest = templateName;
    std::string_view part = FbxNextToken(rest, ".");
    for (int level = 0; level < kMostLevels; ++level) {
        const std::string_view next = FbxNextToken(rest, ".");
        if (next.empty()) break;
        folder = FolderInside(folder, FbxPathPlainFileName(part));
        part = next;
    }
    if (create) FbxFolderCreate(folder);
    return folder;
}

// --- Extraction ------------------------------------------------------------------

namespace {

using Contents = FbxEmbeddedMedia::Contents;

Vector<std::byte> Join(const Contents& contents) {
    Vector<std::byte> joined;
    for (const auto& content : contents) joined.insert(joined.end(), content.begin(), content.end());
    return joined;
}

}  // namespace

FbxUtf8String FbxEmbeddedMedia::WriteInto(const FbxUtf8String& folder, const FbxUtf8String& path,
                                          const Contents& contents, bool& isWritten) {
    isWritten = false;
    std::unique_ptr<FbxNewFile> file;
    // The host may have chosen a link, but never for a folder that is made for the scene.
    const FbxUtf8String mediaName = GetMediaName();
    const bool mayBeLink = mediaName.IsEmpty() || FbxPathGetFileName(FbxPathGetFolder(folder)) != mediaName;
    // Scenes can have thousands of files with one name, so each search goes on where the last one ended.
    int& number = othersOfName[path.ToLower()];
    for (;; ++number) {
        const FbxUtf8String parent = FbxPathGetFolder(path);
        const FbxUtf8String target =
            number == 0 ? path
                        : FolderInside(FolderInside(parent, FbxUtf8String(number)), FbxPathGetFileName(path));
        if (targets.contains(target.ToLower())) continue;
        if (!FbxFileExists(target)) {
            if (!file) {
                file = std::make_unique<FbxNewFile>(folder, mayBeLink);
                for (const auto& content : contents) file->Write(content);
            }
            isWritten = file->MoveTo(target);
        }
        // Another load can have been faster.
        if (isWritten || FbxFileHasContent(target, contents)) {
            targets.insert(target.ToLower());
            return target;
        }
        if (!FbxFileExists(target)) return {};
    }
}

FbxEmbeddedMedia::Result FbxEmbeddedMedia::Extract(const FbxUtf8String& recordedPath,
                                                   std::string_view wantedFolder, const Contents& contents,
                                                   FbxClassHandle consumer) {
    if (const auto known = extractedFiles.find(recordedPath); known != extractedFiles.end()) {
        return {.isUsable = true, .path = known->second};
    }

    if (hook) {
        const FbxEmbeddedFileAnswer answer = contents.size() == 1
                                                 ? hook(consumer, recordedPath, contents.front())
                                                 : hook(consumer, recordedPath, Join(contents));
        const bool isTaken = answer == FbxEmbeddedFileAnswer::kTaken;
        if (isTaken) extractedFiles[recordedPath] = {};
        if (answer != FbxEmbeddedFileAnswer::kWriteFile) return {isTaken, isTaken, ""};
    }
    const FbxUtf8String name = FbxPathPlainFileName(recordedPath);
    if (name.IsEmpty() || contents.empty() || contents.back().empty()) return {};

    FbxUtf8String folder = wantedFolder;
    if (folder.IsEmpty()) folder = MediaFolderPath(true);
    Result result;
    const auto writeInto = [&](const FbxUtf8String& newFolder) {
        // Its own folders are inside the media folder, where no link may lead out.
        const bool isInside = !embeddedFolder.IsEmpty() && newFolder.View().starts_with(embeddedFolder);
        const FbxUtf8String& root = isInside ? embeddedFolder : newFolder;
        if (FbxFolderCreate(root))
            result.path = WriteInto(root, FolderInside(newFolder, name), contents, result.isWritten);
        return !result.path.IsEmpty();
    };
    result.isUsable = writeInto(folder) || (UseTemporaryFolder() && writeInto(embeddedFolder));
    if (result.isUsable) {
        extractedFiles[recordedPath] = result.path;
    } else {
        ++lostFileCount;
    }
    return result;
}

}  // namespace fbxkit
