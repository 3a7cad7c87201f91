#include "fbxkit/fileio/image_path.h"

#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/path.h"

namespace fbxkit {

FbxUtf8String FbxFindImage(std::string_view sceneFolder, std::string_view name) {
    if (name.empty()) return {};
    const FbxUtf8String path = FbxPathJoin(sceneFolder, name, true);
    if (FbxFileExists(path)) return path;
    const FbxUtf8String beside = FbxPathJoinInside(sceneFolder, FbxPathPlainFileName(name));
    return FbxFileExists(beside) ? beside : path;
}

}  // namespace fbxkit
