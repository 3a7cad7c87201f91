#include "fbxkit/fileio/texture_path.h"

#include <algorithm>
#include <span>

#include "fbxkit/foundation/code_points.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/platform/files.h"
#include "fbxkit/shading/file_texture.h"

namespace fbxkit {

FbxUtf8String FbxFindFileOfScene(std::initializer_list<std::string_view> folders, std::string_view name) {
    if (name.empty()) return {};
    FbxUtf8String spellings[] = {name, FbxMakeUtf8(name), FbxPathGetFileName(name),
                                 FbxPathPlainFileName(name)};
    const auto end = std::unique(std::begin(spellings), std::end(spellings));
    for (const FbxUtf8String& spelling : std::span(std::begin(spellings), end)) {
        for (const std::string_view folder : folders) {
            const FbxUtf8String path = FbxPathGetFull(FbxPathJoin(folder, spelling));
            if (platform::GetFileStatus(path).isFile) return path;
        }
    }
    return {};
}

FbxUtf8String FbxPlaceFileOfScene(std::string_view folder, std::string_view name) {
    const FbxUtf8String path = FbxPathGetFull(FbxPathJoin(folder, name));
    // Some names climb above their drive.
    return path.IsEmpty() ? FbxPathGetFull(FbxPathJoin(folder, FbxPathPlainFileName(name))) : path;
}

void FbxSetTextureFile(FbxFileTexture& texture, std::initializer_list<std::string_view> folders,
                       std::string_view name) {
    if (name.empty()) return;
    const FbxUtf8String found = FbxFindFileOfScene(folders, name);
    texture.SetRelativeFileName(FbxPathClean(name));
    texture.SetFileName(found.IsEmpty() ? FbxPlaceFileOfScene(*(folders.end() - 1), name) : found);
}

}  // namespace fbxkit
