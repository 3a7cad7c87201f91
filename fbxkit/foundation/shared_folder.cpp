#include "fbxkit/foundation/shared_folder.h"

#include <new>
#include <random>

#include "fbxkit/foundation/folder.h"
#include "fbxkit/foundation/new_file.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/platform/files.h"

namespace fbxkit {
namespace {

/// The name of the file that says that a folder stays.
constexpr std::string_view kMark = ".kept";

}  // namespace

FbxSharedFolder::FbxSharedFolder(std::string_view name, const IsFit& isFit) {
    const FbxUtf8String temporary = FbxGetTempFolder();
    if (!FbxFolderExists(temporary)) return;
    // Other users may have folders of the first names. One of this user may be removed just now, and is then
    // made again.
    constexpr int kNames = 100, kAttempts = 10;
    bool isFound = false;
    for (int number = 0; number < kNames && !isFound; ++number) {
        path = FbxUtf8StringConcat(temporary, name);
        if (number > 0) path += FbxUtf8StringConcat('-', number);
        bool isUsed = false;
        for (int attempt = 0; attempt < kAttempts && !isUsed; ++attempt)
            isUsed = (FbxFolderCreatePrivate(path) || FbxFolderIsPrivate(path)) && use.Begin(path);
        isFound = isUsed && (!isFit || isFit(path));
    }
    if (isFound) {
        FbxRemoveUnfinishedFiles(path);
    } else {  // somebody has taken them all
        path = FbxFolderCreateTemporary(name);
        if (!path.IsEmpty() && !use.Begin(path)) path.Clear();
    }
    const auto number = static_cast<std::int64_t>(std::random_device()());
    removedPath = FbxUtf8StringConcat(path, ".old", number);
}

FbxSharedFolder::~FbxSharedFolder() {
    if (path.IsEmpty()) return;
    try {
        if (use.EndAndRename(removedPath, kMark)) FbxFolderRemove(removedPath);
    } catch (const std::bad_alloc&) {
        // What is left stays among the temporary files.
    }
}

void FbxSharedFolder::Keep() {
    if (path.IsEmpty()) return;
    if (std::FILE* const mark = platform::CreateNewFile({path}, kMark)) std::fclose(mark);
}

}  // namespace fbxkit
