#include "fbxkit/fileio/fbx/take_file.h"

#include "fbxkit/fileio/fbx/fields/file.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/path.h"

namespace fbxkit {

bool OpenTakeFile(const FbxFieldFile& sceneFile, std::string_view name, FbxFieldFile& takeFile) {
    if (name.empty()) return false;
    const FbxUtf8String path = FbxPathJoinInside(sceneFile.ResolveInFolder(""), name);
    return !path.IsEmpty() && FbxFileExists(path) && takeFile.OpenFile(path, {.selectFirstSection = true});
}

}  // namespace fbxkit
