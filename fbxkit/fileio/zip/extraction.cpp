#include "fbxkit/fileio/zip/extraction.h"

#include <minizip/unzip.h>

#include <algorithm>
#include <filesystem>
#include <memory>

#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/folder.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/platform/native_path.h"

namespace fbxkit {
namespace {

// Scenes are packed to a tenth or a fiftieth, seldom more; an archive that is made to fill the disk, to a
// thousandth and far less. Names take room as well.
constexpr std::int64_t kLargestExpansion = 100;
constexpr std::int64_t kBytesPerFolder = 4096;

constexpr std::size_t kLongestName = 511;  // with its folders
constexpr int kPieceSize = 16 * 1024;
constexpr uLong kIsEncrypted = 1;

struct CloseArchive {
    void operator()(void* archive) const { unzClose(archive); }
};
using Archive = std::unique_ptr<void, CloseArchive>;

Archive OpenArchive(const FbxUtf8String& path) {
    zlib_filefunc64_def functions;
    fill_fopen64_filefunc(&functions);
    functions.zopen64_file = [](void*, const void* name, int) -> void* {
        return FbxOpenFileUtf8(static_cast<const char*>(name), "rb");
    };
    return Archive(unzOpen2_64(path.GetText(), &functions));
}

bool IsSeparator(char c) {
    return c == '/' || c == '\\';
}

bool IsSameFile(const FbxUtf8String& a, const FbxUtf8String& b) {
    std::error_code error;
    return std::filesystem::equivalent(platform::NativePath(a), platform::NativePath(b), error);
}

}  // namespace

FbxZipExtraction::~FbxZipExtraction() {
    if (isTemporary) FbxFolderRemove(folder);
}

bool FbxZipExtraction::ExtractAll(std::string_view path, std::int64_t harmlessSize) {
    archivePath = path;
    const Archive archive = OpenArchive(archivePath);
    if (!archive) return false;
    if (folder.IsEmpty()) {
        folder = FbxFolderCreateTemporary("package");
        isTemporary = !folder.IsEmpty();
        if (!isTemporary) return false;
    }
    budget = harmlessSize + kLargestExpansion * FbxFileGetSize(archivePath);
    const bool isWhole = ExtractEntries(archive.get());
    if (!isWhole) RemoveFiles();
    return isWhole;
}

bool FbxZipExtraction::ExtractEntries(void* archive) {
    int result = unzGoToFirstFile(archive);
    while (result == UNZ_OK && ExtractEntry(archive)) result = unzGoToNextFile(archive);
    return result == UNZ_END_OF_LIST_OF_FILE && !files.empty();
}

/// Folders come with the files that are in them.
bool FbxZipExtraction::ExtractEntry(void* archive) {
    unz_file_info64 info;
    char buffer[kLongestName + 1];
    if (unzGetCurrentFileInfo64(archive, &info, buffer, sizeof buffer, nullptr, 0, nullptr, 0) != UNZ_OK)
        return false;
    if (info.size_filename > kLongestName) return true;
    const std::string_view name = buffer;
    if (name.empty() || IsSeparator(name.back())) return true;
    const FbxUtf8String path = FbxPathJoinInside(folder, name);
    if (path.IsEmpty() || IsSameFile(path, archivePath)) return true;

    budget -= kBytesPerFolder * (1 + std::ranges::count_if(name, IsSeparator));
    if (budget < 0 || (info.flag & kIsEncrypted) || unzOpenCurrentFile(archive) != UNZ_OK) return false;
    const bool isWritten = WriteEntry(archive, path);
    return unzCloseCurrentFile(archive) == UNZ_OK && isWritten;
}

/// Also true for a file that can't be created: the others may do without it.
bool FbxZipExtraction::WriteEntry(void* archive, const FbxUtf8String& path) {
    FbxFile file;
    if (!file.OpenPath(path, kFileWrite)) {
        FbxFolderCreate(FbxPathGetFolder(path));
        if (!file.OpenPath(path, kFileWrite)) return true;
    }
    files.push_back(path);
    char piece[kPieceSize];
    for (;;) {
        const int size = unzReadCurrentFile(archive, piece, kPieceSize);
        if (size == 0) return file.Close();
        budget -= size;
        if (size < 0 || budget < 0 || file.Write(piece, size) != size) return false;
    }
}

void FbxZipExtraction::RemoveFiles() {
    for (const FbxUtf8String& path : files) {
        FbxFileRemove(path);
        FbxUtf8String parent = FbxPathGetFolder(path);
        while (parent.GetLength() > folder.GetLength() && FbxFolderRemoveEmpty(parent))
            parent = FbxPathGetFolder(parent);
    }
    files.clear();
}

}  // namespace fbxkit
