// The document password, and the files that travel inside a scene file.
#include <libdeflate.h>

#include <algorithm>
#include <cstdio>

#include "fbxkit/fileio/fbx/fields/engine.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/folder.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/object/class_handle.h"

namespace fbxkit {

// --- Password --------------------------------------------------------------------

FbxUtf8String FbxUnscramblePassword(std::string_view token) {
    constexpr char kFirstMask = 0x2A;
    constexpr std::string_view kKey = "Mesh7";  // part of the format, not a secret
    FbxUtf8String password;
    char previous = kFirstMask;
    for (std::size_t i = 0; i < token.size(); ++i) {
        const char key = i == 0 ? '\0' : kKey[i % kKey.size()];
        const char character = static_cast<char>(token[i] ^ previous ^ key);
        if (character != '\0') password += character;
        previous = token[i];
    }
    return token.empty() ? FbxUtf8String(kFirstMask, 1) : password;
}

bool FbxFieldFile::IsEncrypted() const {
    return engine->hasPassword;
}

bool FbxFieldFile::CheckPassword(std::string_view password) {
    if (engine->hasPassword && FbxUnscramblePassword(engine->passwordToken) == password)
        engine->hasPassword = false;
    return !engine->hasPassword;
}

// --- The media folder ------------------------------------------------------------

void FbxFieldFile::SetReadContext(FbxProjectFolders folders) {
    engine->projectFolders = std::move(folders);
}

const FbxProjectFolders& FbxFieldFile::GetReadContext() const {
    return engine->projectFolders;
}

void FbxFieldFile::SetEmbeddedFolder(std::string_view folder) {
    engine->embeddedFolder = folder;
}

void FbxFieldFile::SetEmbeddedFileHook(FbxEmbeddedFileHook hook) {
    engine->embeddedFileHook = std::move(hook);
}

bool FbxFieldFile::HasEmbeddedFileHook() const {
    return static_cast<bool>(engine->embeddedFileHook);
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

bool FbxFieldEngine::UseMediaFolder(const FbxUtf8String& newFolder) {
    if (newFolder.IsEmpty() || !FbxFolderCreate(newFolder)) return false;
    embeddedFolder = WithSeparator(newFolder);
    return true;
}

// Scene files of one name must not meet in a project's folder.
bool FbxFieldEngine::UseProjectFolder(std::string_view projectName, std::string_view mediaName) {
    const FbxUtf8String root = projectFolders ? projectFolders(projectName) : FbxUtf8String();
    if (root.IsEmpty() || mediaName.empty()) return UseMediaFolder(root);
    const FbxUtf8String key = path.ToLower();
    char number[9];
    std::snprintf(number, sizeof number, "%X", libdeflate_adler32(1, key.GetText(), key.GetLength()));
    return UseMediaFolder(FolderInside(FolderInside(root, number), mediaName));
}

void FbxFieldEngine::ChooseMediaFolder(std::string_view wantedFolder) {
    // A stream has no name, and nothing that it could lie beside.
    const bool isFile = !path.IsEmpty();
    const FbxUtf8String mediaName = isFile ? FbxPathChangeExtension(fileName, ".fbm") : FbxUtf8String();
    const FbxUtf8String besideFile = isFile ? FolderInside(folder, mediaName) : FbxUtf8String();

    const bool isChosen = (!wantedFolder.empty() && UseMediaFolder(FolderInside(wantedFolder, mediaName))) ||
                          UseProjectFolder("EmbeddedFileProject", mediaName) || UseMediaFolder(besideFile) ||
                          UseProjectFolder("TemporaryFileProject", mediaName) ||
                          UseMediaFolder(FolderInside(FbxGetTempFolder(), mediaName));
    if (isChosen) return;
    status.SetCodeFormatted(kStatusFailure, "Unable to create directory %s", besideFile.GetText());
    embeddedFolder = WithSeparator(besideFile);
}

FbxUtf8String FbxFieldFile::MediaFolderPath(bool create, std::string_view folder) {
    if (create && engine->embeddedFolder.IsEmpty()) engine->ChooseMediaFolder(folder);
    return engine->embeddedFolder;
}

FbxUtf8String FbxFieldFile::TemplateFolderPath(std::string_view templateName, bool create) {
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

FbxUtf8String FbxFieldFile::ResolveInFolder(std::string_view name) const {
    return name.empty() ? engine->folder : FbxPathJoin(engine->folder, name, true);
}

FbxUtf8String FbxFieldFile::RelativeToFolder(std::string_view path) const {
    return FbxPathResolveRelativeTo(WithSeparator(engine->folder), path);
}

// --- Extraction ------------------------------------------------------------------

namespace {

using Contents = Vector<std::span<const std::byte>>;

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
FbxUtf8String FbxFieldEngine::MakeExtractTarget(std::string_view targetFolder, const FbxUtf8String& name) {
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

bool FbxFieldFile::ExtractEmbeddedFile(FbxUtf8String& path, FbxUtf8String& relativePath,
                                       std::string_view folder, bool* written, FbxClassHandle consumer) {
    bool isWritten = false;
    const bool isUsable = engine->Extract(path, relativePath, folder, isWritten, consumer);
    if (written) *written = isWritten;
    return isUsable;
}

bool FbxFieldEngine::Extract(FbxUtf8String& recordedPath, FbxUtf8String& relativePath,
                             std::string_view wantedFolder, bool& isWritten, FbxClassHandle consumer) {
    const auto answer = [&](const FbxUtf8String& target) {
        relativePath = file.RelativeToFolder(target);
        recordedPath = target;
        return true;
    };
    const FbxUtf8String key = recordedPath.ToLower();
    if (const auto known = extractedFiles.find(key); known != extractedFiles.end()) {
        return known->second.isTakenByHook || answer(known->second.target);
    }

    Contents contents;
    while (file.RemainingValueCount() != 0) contents.push_back(file.NextBlob());
    if (embeddedFileHook) {
        const FbxEmbeddedFileAnswer done = contents.size() == 1
                                               ? embeddedFileHook(consumer, recordedPath, contents.front())
                                               : embeddedFileHook(consumer, recordedPath, Join(contents));
        isWritten = done == FbxEmbeddedFileAnswer::Taken;
        if (isWritten) extractedFiles[key].isTakenByHook = true;
        if (done != FbxEmbeddedFileAnswer::WriteFile) return isWritten;
    }
    const FbxUtf8String name = FbxPathPlainFileName(recordedPath);
    if (name.IsEmpty() || contents.empty() || contents.back().empty()) return false;

    FbxUtf8String targetFolder = wantedFolder;
    if (targetFolder.IsEmpty())
        targetFolder = path.IsEmpty() ? FbxGetTempFolder() : file.MediaFolderPath(true);
    FbxFolderCreate(targetFolder);
    for (const FbxUtf8String& candidate : {targetFolder, FbxGetTempFolder()}) {
        const FbxUtf8String target = MakeExtractTarget(candidate, name);
        isWritten = WriteFile(target, contents);
        // A folder that can't be written to may have the file from an earlier read.
        if (!isWritten && !FbxFileExists(target)) continue;
        extractedFiles[key].target = target;
        extractedFiles[target.ToLower()].target = target;
        return answer(target);
    }
    for (const FbxUtf8String& original :
         {recordedPath, FbxPathJoin(FbxGetCurrentFolder(), relativePath, true)}) {
        if (FbxFileExists(original)) return answer(original);
    }
    return false;
}

}  // namespace fbxkit
