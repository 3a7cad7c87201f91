#include "components/cache/search_list.h"

#include <cstdlib>
#include <mutex>

#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/path.h"

namespace fbxkit {
namespace {

bool CanOpen(std::string_view path, bool toWrite) {
    return FbxFile().OpenPath(path, toWrite ? kFileUpdate : kFileRead);
}

FbxUtf8String ReadVariable(const char* name) {
    const char* const value = std::getenv(name);
    return value ? value : ".";
}

std::mutex workFoldersLock;
awWorkFolders& GetWorkFolders() {
    static awWorkFolders folders{ReadVariable("GRAPH"), ReadVariable("PROJ")};
    return folders;
}

}  // namespace

bool awSearchList::AddFolders(std::string_view text) {
    constexpr std::size_t kLongestFolder = 259;
    bool areTaken = true;
    for (std::string_view folder = FbxNextToken(text, " \t;"); !folder.empty();
         folder = FbxNextToken(text, " \t;")) {
        folder = folder.substr(0, folder.find_last_not_of('/') + 1);
        if (folder.size() <= kLongestFolder) {
            folders.push_back(FbxUtf8StringConcat(folder, '/'));
        } else {
            areTaken = false;
        }
    }
    return areTaken;
}

std::optional<FbxUtf8String> awSearchList::FindFolder(std::string_view name, bool toWrite) const {
    if (folders.empty() || !FbxPathIsRelative(name))
        return CanOpen(name, toWrite) ? std::optional(FbxUtf8String()) : std::nullopt;
    for (const FbxUtf8String& folder : folders) {
        if (CanOpen(folder + name, toWrite)) return folder;
    }
    return std::nullopt;
}

awWorkFolders awGetWorkFolders() {
    const std::lock_guard guard(workFoldersLock);
    return GetWorkFolders();
}

void awSetWorkFolders(const awWorkFolders& folders) {
    const std::lock_guard guard(workFoldersLock);
    GetWorkFolders() = folders;
}

}  // namespace fbxkit
