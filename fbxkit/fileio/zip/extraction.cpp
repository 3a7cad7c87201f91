#include "fbxkit/fileio/zip/extraction.h"

#include <minizip/unzip.h>

#include <algorithm>
#include <cstdio>
#include <memory>
#include <random>

#include "fbxkit/fileio/zip/encrypted_entry.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/folder.h"
#include "fbxkit/foundation/hash.h"
#include "fbxkit/foundation/path.h"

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

FbxFile& GetFile(void* stream) {
    return *static_cast<FbxFile*>(stream);
}

/// Lets minizip read an open file, which has to outlive the answer.
Archive OpenArchive(FbxFile& file) {
    zlib_filefunc64_def functions = {};
    functions.opaque = &file;
    functions.zopen64_file = [](void* opened, const void*, int) { return opened; };
    functions.zread_file = [](void*, void* stream, void* buffer, uLong size) {
        return static_cast<uLong>(GetFile(stream).Read(buffer, static_cast<std::int64_t>(size)));
    };
    functions.ztell64_file = [](void*, void* stream) {
        return static_cast<ZPOS64_T>(GetFile(stream).GetPosition());
    };
    functions.zseek64_file = [](void*, void* stream, ZPOS64_T offset, int origin) -> long {
        GetFile(stream).Seek(static_cast<std::int64_t>(offset), static_cast<FbxSeekOrigin>(origin));
        return 0;
    };
    functions.zclose_file = [](void*, void*) { return 0; };
    functions.zerror_file = [](void*, void* stream) { return GetFile(stream).GetError(); };
    return Archive(unzOpen2_64(file.GetPath().GetText(), &functions));
}

bool IsSeparator(char c) {
    return c == '/' || c == '\\';
}

/// A name for the folder that an archive's files go to. Other archives, and this one once its content is
/// changed, have others as a rule.
FbxUtf8String GetFolderName(FbxFile& file, void* archive) {
    // The directory at the end has the checksums of all files.
    Vector<char> identity;
    if (unzGoToFirstFile(archive) == UNZ_OK) {
        const auto begin = static_cast<std::int64_t>(unzGetOffset64(archive));
        identity.resize(static_cast<std::size_t>(std::max<std::int64_t>(file.GetSize() - begin, 0)));
        file.Seek(begin);
        file.Read(identity.data(), std::ssize(identity));
    }
    const FbxUtf8String fullPath = FbxPathGetFull(file.GetPath());
    identity.insert(identity.end(), fullPath.View().begin(), fullPath.View().end());
    char number[17];
    std::snprintf(number, sizeof number, "%016zx",
                  std::hash<std::string_view>()({identity.data(), identity.size()}));
    return FbxUtf8StringConcat("package", number);
}

/// Says in a shared folder which archive its files come from. An archive can be made to have the folder name
/// of another one and files of the same sizes, but not the same hash for a seed that only the folder knows.
struct Origin {
    static constexpr std::string_view kFileName = ".archive";

    std::uint64_t seed = 0;
    std::uint64_t hash = 0;
};

std::uint64_t HashContent(FbxFile& file, std::uint64_t seed) {
    Vector<char> block(256 * 1024);
    std::uint64_t hash = seed;
    file.Seek(0);
    while (const std::int64_t size = file.Read(block.data(), std::ssize(block)))
        hash = FbxHashText({block.data(), static_cast<std::size_t>(size)}, hash);
    return hash;
}

enum class FolderState { kNew, kOwn, kOfOtherArchive };

/// Finds out whose files a folder has, and writes it down where nobody has yet.
FolderState CheckFolder(const FbxUtf8String& folder, FbxFile& archive) {
    const FbxUtf8String path = FbxPathJoin(folder, Origin::kFileName);
    const auto check = [&] {
        Origin known;
        FbxFile file;
        if (!file.OpenPath(path, kFileRead) || file.Read(&known, sizeof known) != sizeof known)
            return FolderState::kNew;
        const bool isOwn = HashContent(archive, known.seed) == known.hash;
        return isOwn ? FolderState::kOwn : FolderState::kOfOtherArchive;
    };
    if (const FolderState state = check(); state != FolderState::kNew) return state;
    std::random_device random;
    Origin origin{std::uint64_t{random()} << 32 | random()};
    origin.hash = HashContent(archive, origin.seed);
    FbxNewFile file(folder);
    file.Write(std::as_bytes(std::span(&origin, 1)));
    return file.MoveTo(path) ? FolderState::kNew : check();  // another load can have been faster
}

bool HasSize(const FbxUtf8String& path, std::int64_t size) {
    return FbxFileExists(path) && FbxFileGetSize(path) == size;
}

}  // namespace

bool FbxZipExtraction::Extract(std::string_view path, const FbxUtf8String& onlyFile,
                               std::int64_t harmlessSize) {
    archivePath = path;
    hasKnownFiles = isNowhereToWrite = false;
    FbxFile file;
    if (!file.OpenPath(path, kFileRead)) return false;
    const Archive archive = OpenArchive(file);
    if (!archive) return false;
    if (folder.IsEmpty()) UseSharedFolder(file, archive.get());
    const bool isNew = !FbxFolderExists(folder);
    isNowhereToWrite = !FbxFolderCreate(folder);
    if (isNowhereToWrite) return false;
    budget = harmlessSize + kLargestExpansion * file.GetSize();
    packedLeft = static_cast<std::uint64_t>(file.GetSize());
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

void FbxZipExtraction::UseSharedFolder(FbxFile& file, void* archive) {
    FbxUtf8String name = GetFolderName(file, archive);
    if (!options.keepsFolders) name += "flat";
    sharedFolder = MakeOwned<FbxSharedFolder>(name, [&](const FbxUtf8String& path) {
        const FolderState state = CheckFolder(path, file);
        hasKnownFiles = state == FolderState::kOwn;
        return state != FolderState::kOfOtherArchive;
    });
    folder = sharedFolder->GetPath();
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
    const bool isReserved = sharedFolder && FbxFileIsSame(path, FbxPathJoin(folder, Origin::kFileName));
    if (path.IsEmpty() || isReserved || FbxFileIsSame(path, archivePath)) return true;

    const auto size = static_cast<std::int64_t>(info.uncompressed_size);
    if (hasKnownFiles && HasSize(path, size)) {
        unpackedFiles.push_back({path, size, nullptr});
        return true;
    }

    budget -= kBytesPerFile;
    FbxUtf8String parent = FbxPathGetFolder(path);
    while (parent.GetLength() > folder.GetLength() && foldersOfFiles.insert(parent).second) {
        budget -= kBytesPerFolder;
        parent = FbxPathGetFolder(parent);
    }
    // Crafted archives have thousands of entries that share megabytes, which unpack to nothing.
    if (info.compressed_size > packedLeft) return false;
    packedLeft -= info.compressed_size;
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
        if (size == 0) {
            isNowhereToWrite = !file.Close();
            return !isNowhereToWrite;
        }
        budget -= size;
        if (size < 0 || budget < 0) return false;
        isNowhereToWrite = !file.Write(std::as_bytes(std::span(piece, static_cast<std::size_t>(size))));
        if (isNowhereToWrite) return false;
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
