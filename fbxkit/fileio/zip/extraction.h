#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string_view>
#include <utility>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/new_file.h"
#include "fbxkit/foundation/shared_folder.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/manager/load_budget.h"

namespace fbxkit {

class FbxFile;

struct FbxZipOptions {
    bool keepsFolders = true;  // or puts all files side by side
    FbxUtf8String password = {};
};

/// The files of a zip archive, unpacked into a folder. No name in the archive leads out of that folder.
class FbxZipExtraction {
public:
    /// With an empty folder name the files go to a temporary folder, which all extractions of the archive
    /// share. It is removed with the last of them unless KeepFiles is called.
    explicit FbxZipExtraction(std::string_view folder, FbxZipOptions options = {})
        : folder(folder), options(std::move(options)) {}
    FbxZipExtraction(const FbxZipExtraction&) = delete;
    FbxZipExtraction& operator=(const FbxZipExtraction&) = delete;

    /// Unpacks all files or none. False on a failure, and when the archive has no file. Files of the same
    /// names are replaced, but never the archive itself. The files may take the harmless size, in bytes;
    /// beyond that only as much as scenes can be packed.
    bool ExtractAll(std::string_view path, std::int64_t harmlessSize = kHarmlessSize) {
        return Extract(path, {}, harmlessSize);
    }
    /// Unpacks one file, whose name is given as the archive has it, with its folders. False when there is
    /// none of that name, and on a failure.
    bool ExtractFile(std::string_view path, const FbxUtf8String& name) {
        return !name.IsEmpty() && Extract(path, name, kHarmlessSize);
    }

    /// Whether an extraction failed since the files would take too much.
    bool IsTooLarge() const { return budget < 0; }
    /// Whether one failed since there is no folder for the files or no room in it.
    bool IsNowhereToWrite() const { return isNowhereToWrite; }

    const FbxUtf8String& GetFolder() const { return folder; }
    /// The full paths of the files, in the order of the archive.
    std::span<const FbxUtf8String> GetFiles() const { return files; }

    /// Leaves a temporary folder to whoever uses its files. Later extractions of the archive find them there.
    void KeepFiles();

private:
    /// Reads the next bytes of an entry. Answers how many: 0 at the end, a negative number for an error.
    using Read = std::function<int(char* buffer, int size)>;
    static constexpr std::int64_t kHarmlessSize = FbxLoadBudget::kReserve;

    bool Extract(std::string_view path, const FbxUtf8String& onlyFile, std::int64_t harmlessSize);
    void UseSharedFolder(FbxFile& file, void* archive);
    bool ExtractEntries(void* archive);
    bool ExtractEntry(void* archive);
    bool WriteEntry(const Read& read, FbxNewFile& file);
    void PlaceFiles();

    FbxUtf8String archivePath;
    FbxUtf8String folder;
    const FbxZipOptions options;
    Owned<FbxSharedFolder> sharedFolder;  // with other extractions of the archive, unless a folder was given
    bool hasKnownFiles = false;           // of this archive, which others have put into the shared folder
    bool isNowhereToWrite = false;
    struct UnpackedFile {
        FbxUtf8String path;
        std::int64_t size;
        Owned<FbxNewFile> file;  // null when the path has it already
    };
    Vector<UnpackedFile> unpackedFiles;
    Vector<FbxUtf8String> files;
    HashSet<FbxUtf8String> foldersOfFiles;  // and those around them
    std::int64_t budget = 0;
    std::uint64_t packedLeft = 0;  // bytes that entries can still have of the archive
};

}  // namespace fbxkit
