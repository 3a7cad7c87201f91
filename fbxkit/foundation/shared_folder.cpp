#include "fbxkit/foundation/shared_folder.h"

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

FbxSharedFolder::FbxSharedFolder(std::string_view name) {
    const FbxUtf8String temporary = FbxGetTempFolder();
    if (temporary.IsEmpty()) return;
    // Other users may have folders of the first names. One of this user may be removed just now, and is then
    // made again.
    constexpr int kNames = 100, kAttempts = 10;
    for (int attempt = 0; attempt < kNames * kAttempts; ++attempt) {
        path = FbxUtf8StringConcat(temporary, name);
        if (const int number = attempt / kAttempts; number > 0) path += FbxUtf8StringConcat('-', number);
        if ((FbxFolderCreatePrivate(path) || FbxFolderIsPrivate(path)) && use.Begin(path)) {
            FbxRemoveUnfinishedFiles(path);
            return;
        }
    }
    // Somebody has taken them all.
    path = FbxFolderCreateTemporary(name);
    if (!path.IsEmpty() && !use.Begin(path)) path.Clear();
}

FbxSharedFolder::~FbxSharedFolder() {
    if (path.IsEmpty()) return;
    const auto number = static_cast<std::int64_t>(std::random_device()());
    const FbxUtf8String removed = FbxUtf8StringConcat(path, ".old", number);
    if (use.EndAndRename(removed, kMark)) FbxFolderRemove(removed);
}

void FbxSharedFolder::Keep() {
    if (path.IsEmpty()) return;
    if (std::FILE* const mark = platform::CreateNewFile({path}, kMark)) std::fclose(mark);
}

}  // namespace fbxkit
