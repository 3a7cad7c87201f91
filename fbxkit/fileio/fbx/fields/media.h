#pragma once

#include <cstddef>
#include <functional>
#include <span>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/object/class_handle.h"

namespace fbxkit {

class FbxResultStatus;

/// What a host's hook did with an embedded file that it was offered.
enum class FbxEmbeddedFileAnswer { kRefused = 0, kWriteFile = 1, kTaken = 2 };
using FbxEmbeddedFileHook = std::function<FbxEmbeddedFileAnswer(
    FbxClassHandle consumer, std::string_view path, std::span<const std::byte> content)>;

/// Answers the folder of a named project ("EmbeddedFileProject"), empty when there is none.
using FbxProjectFolders = std::function<FbxUtf8String(std::string_view projectName)>;

/// Writes the files that are embedded in a scene file into a folder, or hands them to the host. Whatever the
/// names in the scene file say, files land in the chosen folder or the temporary one.
class FbxEmbeddedMedia {
public:
    explicit FbxEmbeddedMedia(FbxResultStatus& status) : status(status) {}

    /// Starts anew for the scene file with this path, which is empty for a stream. Hook and projects stay.
    void SetSceneFile(std::string_view path);

    void SetReadContext(FbxProjectFolders folders) { projectFolders = std::move(folders); }
    const FbxProjectFolders& GetReadContext() const { return projectFolders; }
    /// Chooses the folder that embedded files go to; an empty one leaves the choice to MediaFolderPath. Files
    /// that were extracted before are written again.
    void SetEmbeddedFolder(std::string_view folder);
    void SetEmbeddedFileHook(FbxEmbeddedFileHook newHook) { hook = std::move(newHook); }
    bool HasEmbeddedFileHook() const { return static_cast<bool>(hook); }

    /// The folder that embedded files go to. When there is none yet, `create` chooses and makes one, inside
    /// the given folder if possible; otherwise the answer is empty.
    FbxUtf8String MediaFolderPath(bool create, std::string_view wantedFolder = {});
    /// The folder for a dotted template name: "a.b.c" gives "templates/a/b" in the media folder.
    FbxUtf8String TemplateFolderPath(std::string_view templateName, bool create);

    using Contents = Vector<std::span<const std::byte>>;  // the pieces of a file in order
    struct Result {
        bool isUsable = false;   // the file is somewhere, or the hook has taken it
        bool isWritten = false;  // by this call
        FbxUtf8String path;      // empty unless there is a file
    };
    /// Takes the file that the scene file calls by these paths. Each is written once. A file that can't be
    /// written may still lie where the paths say.
    Result Extract(const FbxUtf8String& recordedPath, std::string_view relativePath,
                   std::string_view wantedFolder, const Contents& contents, FbxClassHandle consumer);

private:
    bool UseFolder(const FbxUtf8String& folder);
    bool UseProjectFolder(std::string_view projectName, std::string_view mediaName);
    void ChooseFolder(std::string_view wantedFolder);
    FbxUtf8String MakeTarget(std::string_view folder, const FbxUtf8String& name);

    struct ExtractedFile {
        FbxUtf8String target;  // empty when the hook has taken the file
        int othersOfThisName = 0;
    };

    FbxResultStatus& status;
    FbxUtf8String scenePath;
    FbxProjectFolders projectFolders;
    FbxEmbeddedFileHook hook;
    FbxUtf8String embeddedFolder;
    /// By the path that the scene file has for them, and by where they went, in lower case.
    HashMap<FbxUtf8String, ExtractedFile> extractedFiles;
};

}  // namespace fbxkit
