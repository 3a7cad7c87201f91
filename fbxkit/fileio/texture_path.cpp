#include "fbxkit/fileio/texture_path.h"

#include "fbxkit/foundation/path.h"
#include "fbxkit/platform/files.h"

namespace fbxkit {

FbxUtf8String FbxFindFileOfScene(std::initializer_list<std::string_view> folders, std::string_view name) {
    if (name.empty()) return {};
    for (const std::string_view folder : folders) {
        const FbxUtf8String path = FbxPathJoin(folder, name, true);
        if (platform::GetFileStatus(path).isFile) return path;
    }
    for (const std::string_view folder : folders) {
        const FbxUtf8String beside = FbxPathJoinInside(folder, FbxPathPlainFileName(name));
        if (platform::GetFileStatus(beside).isFile) return beside;
    }
    return {};
}

FbxUtf8String FbxFindTexture(std::initializer_list<std::string_view> folders, std::string_view name) {
    if (name.empty()) return {};
    const FbxUtf8String found = FbxFindFileOfScene(folders, name);
    return found.IsEmpty() ? FbxPathJoin(*(folders.end() - 1), name, true) : found;
}

}  // namespace fbxkit
