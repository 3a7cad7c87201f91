#include "fbxkit/fileio/fbx/take_file.h"

#include <algorithm>

#include "fbxkit/fileio/fbx/fields/file.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/manager/load_budget.h"

namespace fbxkit {
namespace {

/// Whether the file has what takes consist of. Any text opens as a file of fields.
bool IsTake(const FbxFieldFile& file) {
    constexpr const char* kFields[] = {"LocalTime",   "ReferenceTime", "Model",  "Constraint",
                                       "GenericNode", "Material",      "Texture"};
    return std::ranges::any_of(kFields, [&](const char* field) { return file.FieldCount(field) != 0; });
}

}  // namespace

bool OpenTakeFile(const FbxFieldFile& sceneFile, std::string_view name, FbxLoadBudget& budget,
                  FbxFieldFile& takeFile) {
    constexpr std::int64_t kNanosecondsPerByte = 10;  // any number of takes may name one large file
    if (name.empty()) return false;
    const FbxUtf8String path = FbxPathJoinInside(sceneFile.ResolveInFolder(""), name);
    if (!FbxFileExists(path) || FbxFileIsSame(path, sceneFile.ResolveInFolder(sceneFile.FileName())))
        return false;
    return budget.SpendTime(kNanosecondsPerByte * FbxFileGetSize(path), "takes") &&
           takeFile.OpenFile(path, {.selectFirstSection = true}) && IsTake(takeFile);
}

}  // namespace fbxkit
