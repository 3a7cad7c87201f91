#include "fbxkit/fileio/zip/extraction.h"

#include <minizip/unzip.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <memory>

#include "fbxkit/fileio/zip/encrypted_entry.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/folder.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/platform/files.h"
#include "fbxkit/platform/native_path.h"

namespace fbxkit {
namespace {

// Scenes are packed to a tenth or a fiftieth, seldom more; an archive that is made to fill the disk, to a
// thousandth and far less.
constexpr std::int64_t kLargestExpansion = 100;
constexpr std::int64_t kBytesPerFile = 4096;
constexpr std::int64_t kBytesPerFolder = 1024 * 1024;  // that take as long as to make and remove a folder

constexpr std::size_t kLongestName = 511;  // with its folders
constexpr int kPieceSize = 16 * 1024;
constexpr uLong kIsEncrypted = 1;

struct CloseArchive {
    void operator()(void* archive) const { unzClose(archive); }
};
using Archive = std::unique_ptr<void, CloseArchive>;

Archive OpenArchive(const FbxUtf8String& path) {
    // To open a pipe would wait for its other end.
    if (!platform::GetFileStatus(path).isFile) return nullptr;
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

/// A name for the folder that an archive's files go to. Other archives, and this one once its content is
/// changed, have others.
FbxUtf8String GetFolderName(const FbxUtf8String& path, void* archive) {
    // The directory at the end has the checksums of all files.
    Vector<char> identity;
    FbxFile file;
    if (unzGoToFirstFile(archive) == UNZ_OK && file.OpenPath(path, kFileRead)) {
        const auto begin = static_cast<std::int64_t>(unzGetOffset64(archive));
        identity.resize(static_cast<std::size_t>(std::max<std::int64_t>(file.GetSize() - begin, 0)));
        file.Seek(begin);
        file.Read(identity.data(), std::ssize(identity));
    }
    const FbxUtf8String fullPath = FbxPathGetFull(path);
    identity.insert(identity.end(), fullPath.View().begin(), fullPath.View().end());
    char number[17];
    std::snprintf(number, sizeof number, "%016zx",
                  std::hash<std::string_view>()({identity.data(), identity.size()}));
    return FbxUtf8StringConcat("package", number);
}

bool HasSize(const FbxUtf8String& path, std::int64_t size) {
    return FbxFileExists(path) && FbxFileGetSize(path) == size;
}

}  // namespace

bool FbxZipExtraction::Extract(std::string_view path, const FbxUtf8String& onlyFile,
                               std::int64_t harmlessSize) {
    archivePath = path;
    const Archive archive = OpenArchive(archivePath);
    if (!archive) return false;
    if (folder.IsEmpty()) {
        FbxUtf8String name = GetFolderName(archivePath, archive.get());
        if (!options.keepsFolders) name += "flat";
        sharedFolder = MakeOwned<FbxSharedFolder>(name);
        folder = sharedFolder->GetPath();
    }
    const bool isNew = !FbxFolderExists(folder);
    if (!FbxFolderCreate(folder)) return false;
    budget = harmlessSize + kLargestExpansion * FbxFileGetSize(archivePath);
    foldersOfFiles.clear();
    constexpr int kCaseCounts = 1;
    const bool isWhole = onlyFile.IsEmpty()
                             ? ExtractEntries(archive.get())
                             : unzLocateFile(archive.get(), onlyFile.GetText(), kCaseCounts) == UNZ_OK &&
                                   ExtractEntry(archive.get());
    if (isWhole) PlaceFiles();
    unpackedFiles.clear();
    if (files.empty() && isNew) FbxFolderRemoveEmpty(folder);
    return isWhole && !files.empty();
}

void FbxZipExtraction::KeepFiles() {
    if (sharedFolder) sharedFolder->Keep();
}

bool FbxZipExtraction::ExtractEntries(void* archive) {
    int result = unzGoToFirstFile(archive);
    while (result == UNZ_OK && ExtractEntry(archive)) result = unzGoToNextFile(archive);
    return result == UNZ_END_OF_LIST_OF_FILE;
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

    const auto size = static_cast<std::int64_t>(info.uncompressed_size);
    if (sharedFolder && HasSize(path, size)) {
        unpackedFiles.push_back({path, size, nullptr});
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
    auto file = MakeOwned<FbxNewFile>(folder);
    const auto write = [&](const Read& read) {
        const bool isWritten = WriteEntry(read, *file);
        // Only now the checksum is known to be right.
        if (unzCloseCurrentFile(archive) != UNZ_OK || !isWritten) return false;
        unpackedFiles.push_back({path, size, std::move(file)});
        return true;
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

bool FbxZipExtraction::WriteEntry(const Read& read, FbxNewFile& file) {
    char piece[kPieceSize];
    for (;;) {
        const int size = read(piece, kPieceSize);
        if (size == 0) return file.Close();
        budget -= size;
        if (size < 0 || budget < 0 ||
            !file.Write(std::as_bytes(std::span(piece, static_cast<std::size_t>(size))))) {
            return false;
        }
    }
}

/// Gives the unpacked files their names. One that can't have its name is left out: the others may do without
/// it.
void FbxZipExtraction::PlaceFiles() {
    constexpr bool kReplaces = true;
    // Tools that update an archive leave the old file in it. Of each name the last one counts.
    HashMap<FbxUtf8String, const UnpackedFile*> latest;
    for (const UnpackedFile& unpacked : unpackedFiles) latest[unpacked.path] = &unpacked;
    for (const UnpackedFile& unpacked : unpackedFiles) {
        const auto& [path, size, file] = unpacked;
        if (latest[path] != &unpacked) continue;
        // Some systems replace no file that is open. Another load may have put the same one there.
        if (!file || file->MoveTo(path, kReplaces) || (sharedFolder && HasSize(path, size)))
            files.push_back(path);
    }
}

}  // namespace fbxkit
