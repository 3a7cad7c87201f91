#include "fbxkit/fileio/fbx/fields/media.h"

#include <libdeflate.h>

#include <cstdio>

#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/folder.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/foundation/result_status.h"

namespace fbxkit {

// --- The media folder ------------------------------------------------------------

void FbxEmbeddedMedia::SetSceneFile(std::string_view path) {
    scenePath = path;
    SetEmbeddedFolder("");
}

void FbxEmbeddedMedia::SetEmbeddedFolder(std::string_view folder) {
    embeddedFolder = folder;
    extractedFiles.clear();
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

// Scene files of one name must not meet in a project's folder.
bool FbxEmbeddedMedia::UseProjectFolder(std::string_view projectName, std::string_view mediaName) {
    const FbxUtf8String root = projectFolders ? projectFolders(projectName) : FbxUtf8String();
    if (root.IsEmpty() || mediaName.empty()) return UseFolder(root);
    const FbxUtf8String key = scenePath.ToLower();
    char number[9];
    std::snprintf(number, sizeof number, "%X", libdeflate_adler32(1, key.GetText(), key.GetLength()));
    return UseFolder(FolderInside(FolderInside(root, number), mediaName));
}

void FbxEmbeddedMedia::ChooseFolder(std::string_view wantedFolder) {
    // A stream has no name, and nothing that it could lie beside.
    const bool isFile = !scenePath.IsEmpty();
    const FbxUtf8String mediaName =
        isFile ? FbxPathChangeExtension(FbxPathGetFileName(scenePath), ".fbm") : FbxUtf8String();
    const FbxUtf8String besideFile =
        isFile ? FolderInside(FbxPathGetFolder(scenePath), mediaName) : FbxUtf8String();

    const bool isChosen = (!wantedFolder.empty() && UseFolder(FolderInside(wantedFolder, mediaName))) ||
                          UseProjectFolder("EmbeddedFileProject", mediaName) || UseFolder(besideFile) ||
                          UseProjectFolder("TemporaryFileProject", mediaName) ||
                          UseFolder(FolderInside(FbxGetTempFolder(), mediaName));
    if (isChosen) return;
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

// All or nothing: a file that can't be written whole is removed again.
bool WriteFile(const FbxUtf8String& path, const Contents& contents) {
    FbxFile file;
    if (!file.OpenPath(path, kFileWrite)) return false;
    bool isWhole = true;
    for (const auto& content : contents) {
        isWhole = isWhole && file.Write(content.data(), std::ssize(content)) == std::ssize(content);
    }
    isWhole = file.Close() && isWhole;
    if (!isWhole) FbxFileRemove(path);
    return isWhole;
}

}  // namespace

// Two files of one name from different places: the second goes to the folder "1".
FbxUtf8String FbxEmbeddedMedia::MakeTarget(std::string_view targetFolder, const FbxUtf8String& name) {
    const FbxUtf8String target = FolderInside(targetFolder, name);
    const auto first = extractedFiles.find(target.ToLower());
    if (first == extractedFiles.end()) return target;
    for (;;) {
        const FbxUtf8String numbered =
            FolderInside(targetFolder, FbxUtf8String(++first->second.othersOfThisName));
        const FbxUtf8String other = FolderInside(numbered, name);
        if (extractedFiles.contains(other.ToLower())) continue;
        FbxFolderCreate(numbered);
        return other;
    }
}

FbxEmbeddedMedia::Result FbxEmbeddedMedia::Extract(const FbxUtf8String& recordedPath,
                                                   std::string_view relativePath,
                                                   std::string_view wantedFolder, const Contents& contents,
                                                   FbxClassHandle consumer) {
    const FbxUtf8String key = recordedPath.ToLower();
    if (const auto known = extractedFiles.find(key); known != extractedFiles.end()) {
        return {.isUsable = true, .path = known->second.target};
    }

    if (hook) {
        const FbxEmbeddedFileAnswer answer = contents.size() == 1
                                                 ? hook(consumer, recordedPath, contents.front())
                                                 : hook(consumer, recordedPath, Join(contents));
        const bool isTaken = answer == FbxEmbeddedFileAnswer::kTaken;
        if (isTaken) extractedFiles[key] = {};
        if (answer != FbxEmbeddedFileAnswer::kWriteFile) return {isTaken, isTaken, ""};
    }
    const FbxUtf8String name = FbxPathPlainFileName(recordedPath);
    if (name.IsEmpty() || contents.empty() || contents.back().empty()) return {};

    FbxUtf8String targetFolder = wantedFolder;
    if (targetFolder.IsEmpty())
        targetFolder = scenePath.IsEmpty() ? FbxGetTempFolder() : MediaFolderPath(true);
    FbxFolderCreate(targetFolder);
    for (const FbxUtf8String& candidate : {targetFolder, FbxGetTempFolder()}) {
        const FbxUtf8String target = MakeTarget(candidate, name);
        const bool isWritten = WriteFile(target, contents);
        // A folder that can't be written to may have the file from an earlier read.
        if (!isWritten && !FbxFileExists(target)) continue;
        extractedFiles[key].target = target;
        extractedFiles[target.ToLower()].target = target;
        return {true, isWritten, target};
    }
    for (const FbxUtf8String& original :
         {recordedPath, FbxPathJoin(FbxGetCurrentFolder(), relativePath, true)}) {
        if (FbxFileExists(original)) return {.isUsable = true, .path = original};
    }
    return {};
}

}  // namespace fbxkit
