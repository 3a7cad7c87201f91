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
/// names in the scene file say, files land in the chosen folder or a temporary one. A file that is there
/// already, with whatever content, is never changed.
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
    /// Takes the file that the scene file calls by this path. Each is written once.
    Result Extract(const FbxUtf8String& recordedPath, std::string_view wantedFolder, const Contents& contents,
                   FbxClassHandle consumer);
    /// How many files of the scene could be written nowhere.
    int CountLostFiles() const { return lostFileCount; }
    /// Writes a file to a path in the folder or below, unless it is there. Where another file has the path,
    /// it goes to a numbered folder beside that one. Answers where it is now; "" when it can't be written.
    FbxUtf8String WriteInto(const FbxUtf8String& folder, const FbxUtf8String& path, const Contents& contents,
                            bool& isWritten);

private:
    bool UseFolder(const FbxUtf8String& folder);
    bool UseFolderInside(std::string_view parent, const FbxUtf8String& mediaName);
    bool UseCommonFolder(const FbxUtf8String& root, const FbxUtf8String& mediaName);
    bool UseTemporaryFolder();
    void ChooseFolder(std::string_view wantedFolder);
    FbxUtf8String GetMediaName() const;

    FbxResultStatus& status;
    FbxUtf8String scenePath;
    FbxProjectFolders projectFolders;
    FbxEmbeddedFileHook hook;
    FbxUtf8String embeddedFolder;
    int lostFileCount = 0;
    /// Where the files are, by the paths that the scene file has for them; "" when the hook has taken them.
    HashMap<FbxUtf8String, FbxUtf8String> extractedFiles;
    // Both by paths in lower case:
    HashSet<FbxUtf8String> targets;            // of this scene's files
    HashMap<FbxUtf8String, int> othersOfName;  // the numbered folder of the last file that wanted a path
};

}  // namespace fbxkit
