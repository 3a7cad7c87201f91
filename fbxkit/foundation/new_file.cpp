#include "fbxkit/foundation/new_file.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <ctime>
#include <random>

#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/folder.h"
#include "fbxkit/foundation/path.h"

namespace fbxkit {
namespace {

FbxUtf8String MakeOwnName() {
    std::random_device random;
    char name[24];
    std::snprintf(name, sizeof name, ".%08x%08x.part", random(), random());
    return name;
}

/// Whether a name could come from MakeOwnName: others hide unfinished files as well.
bool IsOwnName(std::string_view name) {
    const std::size_t end = name.find_first_not_of("0123456789abcdef", 1);
    return name.starts_with('.') && end == 17 && name.substr(end) == ".part";
}

}  // namespace

FbxNewFile::FbxNewFile(std::string_view folder, bool mayBeLink)
    : folder(folder),
      mayBeLink(mayBeLink),
      ownName(MakeOwnName()),
      ownPath(FbxPathJoin(folder, ownName)),
      file(folder.empty() ? nullptr : platform::CreateNewFile(GetOutputFolder(), ownName)),
      isWhole(file != nullptr) {
    if (!file) ownPath.Clear();
}

FbxNewFile::~FbxNewFile() {
    Close();
    if (!ownPath.IsEmpty()) FbxFileRemove(ownPath);
}

bool FbxNewFile::Write(std::span<const std::byte> bytes) {
    const auto write = [&] { return std::fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size(); };
    isWhole = isWhole && file && (bytes.empty() || write());
    return isWhole;
}

bool FbxNewFile::Close() {
    if (file && std::fclose(file) != 0) isWhole = false;
    file = nullptr;
    return isWhole;
}

bool FbxNewFile::MoveTo(std::string_view path, bool replaces) {
    if (!Close() || ownPath.IsEmpty()) return false;
    std::string_view inside = path.substr(folder.GetLength());
    inside.remove_prefix(std::min(inside.find_first_not_of("/\\"), inside.size()));
    if (!platform::MoveFileInside(GetOutputFolder(), ownName, inside, replaces)) return false;
    ownPath.Clear();
    return true;
}

void FbxRemoveUnfinishedFiles(std::string_view folder) {
    constexpr std::int64_t kDay = 24 * 60 * 60;  // in which every load ends
    const std::int64_t now = std::time(nullptr);
    FbxFolderIterator entry;
    for (bool isThere = entry.Open(FbxPathJoin(folder, ".*.part")); isThere; isThere = entry.Next()) {
        if (!IsOwnName(entry.GetName())) continue;
        const FbxUtf8String path = FbxPathJoin(folder, entry.GetName());
        if (now - FbxFileGetModifiedTime(path) > kDay) FbxFileRemove(path);
    }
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
