#include "fbxkit/fileio/zip/extraction.h"

#include <minizip/unzip.h>

#include <cstdio>
#include <ctime>
#include <filesystem>
#include <memory>

#include "fbxkit/fileio/zip/encrypted_entry.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/folder.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/platform/native_path.h"

namespace fbxkit {
namespace {

// Scenes are packed to a tenth or a fiftieth, seldom more; an archive that is made to fill the disk, to a
// thousandth and far less.
constexpr std::int64_t kLargestExpansion = 100;
constexpr std::int64_t kBytesPerFile = 4096;
constexpr std::int64_t kBytesPerFolder = 512 * 1024;  // that take as long as to make and remove a folder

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

/// A folder for the files of one archive as it is now. Other archives, and this one once it is changed, have
/// others.
FbxUtf8String GetCommonFolder(const FbxUtf8String& archive) {
    std::error_code error;
    const auto changed = std::filesystem::last_write_time(platform::NativePath(archive), error);
    const FbxUtf8String identity =
        FbxUtf8StringConcat(FbxPathGetFull(archive), '|', FbxFileGetSize(archive), '|',
                            static_cast<std::int64_t>(changed.time_since_epoch().count()));
    char number[17];
    std::snprintf(number, sizeof number, "%016zx", std::hash<std::string_view>()(identity));
    return FbxUtf8StringConcat(FbxGetTempFolder(), "package", number);
}

/// The file that says that a folder stays.
FbxUtf8String GetMark(const FbxUtf8String& folder) {
    return folder + "/.kept";
}

/// Without a mark, another extraction may be at work in the folder and remove it at its end. After a day it
/// was broken off.
bool IsKept(const FbxUtf8String& folder) {
    constexpr std::int64_t kDay = 24 * 60 * 60;
    const std::int64_t changed = FbxFileGetModifiedTime(folder);  // 0 once that extraction has removed it
    return FbxFileExists(GetMark(folder)) || (changed != 0 && changed + kDay < std::time(nullptr));
}

}  // namespace

FbxZipExtraction::~FbxZipExtraction() {
    if (isTemporary) FbxFolderRemove(folder);
}

bool FbxZipExtraction::Extract(std::string_view path, const FbxUtf8String& onlyFile,
                               std::int64_t harmlessSize) {
    archivePath = path;
    const Archive archive = OpenArchive(archivePath);
    if (!archive) return false;
    if (folder.IsEmpty()) ChooseTemporaryFolder();
    if (folder.IsEmpty()) return false;
    budget = harmlessSize + kLargestExpansion * FbxFileGetSize(archivePath);
    foldersOfFiles.clear();
    constexpr int kCaseCounts = 1;
    const bool isWhole = onlyFile.IsEmpty()
                             ? ExtractEntries(archive.get())
                             : unzLocateFile(archive.get(), onlyFile.GetText(), kCaseCounts) == UNZ_OK &&
                                   ExtractEntry(archive.get()) && !files.empty();
    if (!isWhole && !isShared) RemoveFiles();
    return isWhole;
}

/// The folder of the archive, or one of its own while that can't be used. Somebody else may have prepared a
/// folder of that name.
void FbxZipExtraction::ChooseTemporaryFolder() {
    folder = GetCommonFolder(archivePath);
    if (!options.keepsFolders) folder += "flat";
    isTemporary = FbxFolderCreatePrivate(folder);
    isShared = !isTemporary && FbxFolderIsPrivate(folder) && IsKept(folder);
    if (isTemporary || isShared) return;
    folder = FbxFolderCreateTemporary("package");
    isTemporary = !folder.IsEmpty();
}

void FbxZipExtraction::KeepFiles() {
    if (isTemporary || isShared) FbxFile().OpenPath(GetMark(folder), kFileWrite);
    isTemporary = false;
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
    const FbxUtf8String path =
        FbxPathJoinInside(folder, options.keepsFolders ? FbxUtf8String(name) : FbxPathPlainFileName(name));
    if (path.IsEmpty() || IsSameFile(path, archivePath)) return true;

    if (isShared && FbxFileExists(path) &&
        FbxFileGetSize(path) == static_cast<std::int64_t>(info.uncompressed_size)) {
        files.push_back(path);
        return true;
    }

    budget -= kBytesPerFile;
    FbxUtf8String parent = FbxPathGetFolder(path);
    while (parent.GetLength() > folder.GetLength() && foldersOfFiles.insert(parent).second) {
        budget -= kBytesPerFolder;
        parent = FbxPathGetFolder(parent);
    }
    const bool isEncrypted = info.flag & kIsEncrypted;
    if (budget < 0 || (isEncrypted && options.password.IsEmpty())) return false;
    const auto write = [&](const Read& read) {
        const bool isWritten = isShared ? ReplaceFile(read, path) : WriteEntry(read, path);
        return unzCloseCurrentFile(archive) == UNZ_OK && isWritten;
    };
    if (isEncrypted) {
        FbxZipEncryptedEntry entry(archive, info.compression_method != 0,
                                   static_cast<std::uint32_t>(info.crc), options.password);
        return write([&](char* buffer, int size) { return entry.Read(buffer, size); });
    }
    return unzOpenCurrentFile(archive) == UNZ_OK && write([&](char* buffer, int size) {
               return unzReadCurrentFile(archive, buffer, static_cast<unsigned>(size));
           });
}

/// Unpacks an entry to a path. True also when no file can be created there: the others may do without it.
bool FbxZipExtraction::WriteEntry(const Read& read, const FbxUtf8String& path) {
    FbxFile file;
    if (!file.OpenPath(path, kFileWrite)) {
        FbxFolderCreate(FbxPathGetFolder(path));
        if (!file.OpenPath(path, kFileWrite)) return true;
    }
    files.push_back(path);
    char piece[kPieceSize];
    for (;;) {
        const int size = read(piece, kPieceSize);
        if (size == 0) return file.Close();
        budget -= size;
        if (size < 0 || budget < 0 || file.Write(piece, size) != size) return false;
    }
}

/// Writes a file that others may be reading or writing as well: they see the old one or the new one.
bool FbxZipExtraction::ReplaceFile(const Read& read, const FbxUtf8String& path) {
    const FbxUtf8String written = FbxPathTempFileName(folder, "part");
    if (written.IsEmpty() || !WriteEntry(read, written) || files.empty() || files.back() != written) {
        FbxFileRemove(written);
        return false;
    }
    FbxFolderCreate(FbxPathGetFolder(path));
    std::error_code error;
    std::filesystem::rename(platform::NativePath(written), platform::NativePath(path), error);
    files.back() = path;
    return !error;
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
