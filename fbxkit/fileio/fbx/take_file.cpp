#include "fbxkit/fileio/fbx/take_file.h"

#include <algorithm>

#include "fbxkit/fileio/fbx/fields/file.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/path.h"

namespace fbxkit {
namespace {

/// Whether the file has what takes consist of. Any text opens as a file of fields.
bool IsTake(const FbxFieldFile& file) {
    constexpr const char* kFields[] = {"LocalTime",   "ReferenceTime", "Model",  "Constraint",
                                       "GenericNode", "Material",      "Texture"};
    return std::ranges::any_of(kFields, [&](const char* field) { return file.FieldCount(field) != 0; });
}

}  // namespace

bool OpenTakeFile(const FbxFieldFile& sceneFile, std::string_view name, FbxFieldFile& takeFile) {
    if (name.empty()) return false;
    const FbxUtf8String path = FbxPathJoinInside(sceneFile.ResolveInFolder(""), name);
    return !path.IsEmpty() && FbxFileExists(path) && takeFile.OpenFile(path, {.selectFirstSection = true}) &&
           IsTake(takeFile);
}

}  // namespace fbxkit
