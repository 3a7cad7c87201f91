#include "fbxkit/foundation/new_file.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <random>

#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/folder.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/platform/files.h"
#include "fbxkit/platform/native_path.h"

namespace fbxkit {
namespace {

FbxUtf8String MakeOwnName() {
    std::random_device random;
    char name[24];
    std::snprintf(name, sizeof name, ".part%08x%08x", random(), random());
    return name;
}

}  // namespace

FbxNewFile::FbxNewFile(std::string_view folder)
    : folder(folder),
      ownPath(FbxPathJoin(folder, MakeOwnName())),
      file(folder.empty() ? nullptr : platform::CreateNewFile(ownPath)),
      isWhole(file != nullptr) {
    if (!file) ownPath.Clear();
}

FbxNewFile::~FbxNewFile() {
    Close();
    if (!ownPath.IsEmpty()) FbxFileRemove(ownPath);
}

bool FbxNewFile::Write(std::span<const std::byte> bytes) {
    isWhole = isWhole && file && std::fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size();
    return isWhole;
}

bool FbxNewFile::Close() {
    if (file && std::fclose(file) != 0) isWhole = false;
    file = nullptr;
    return isWhole;
}

bool FbxNewFile::MoveTo(std::string_view path, bool replaces) {
    if (!Close() || ownPath.IsEmpty() || !MakeSubFolders(path) ||
        !platform::RenameFile(ownPath, path, replaces)) {
        return false;
    }
    ownPath.Clear();
    return true;
}

bool FbxNewFile::MakeSubFolders(std::string_view path) const {
    constexpr std::string_view kSeparators = "/\\";
    std::size_t end = folder.GetLength() + 1;
    for (; (end = path.find_first_of(kSeparators, end)) != path.npos; ++end) {
        const std::string_view subFolder = path.substr(0, end);
        const bool isThere =
            platform::CreateFolder(subFolder) ||
            (FbxFolderExists(subFolder) && !platform::IsLink(platform::NativePath(subFolder)));
        if (!isThere) return false;
    }
    return true;
}

bool FbxFileHasContent(std::string_view path, std::span<const std::span<const std::byte>> pieces) {
    std::int64_t size = 0;
    for (const auto& piece : pieces) size += std::ssize(piece);
    FbxFile file;
    if (!file.OpenPath(path, kFileRead) || file.GetSize() != size) return false;
    std::array<std::byte, 16 * 1024> block;
    for (std::span<const std::byte> rest : pieces) {
        while (!rest.empty()) {
            const std::size_t count = std::min(rest.size(), block.size());
            if (file.Read(block.data(), static_cast<std::int64_t>(count)) !=
                    static_cast<std::int64_t>(count) ||
                std::memcmp(block.data(), rest.data(), count) != 0) {
                return false;
            }
            rest = rest.subspan(count);
        }
    }
    return true;
}

}  // namespace fbxkit
