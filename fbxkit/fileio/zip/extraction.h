#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// The files of a zip archive, unpacked into a folder. No name in the archive leads out of that folder.
class FbxZipExtraction {
public:
    /// With an empty folder name the files go to a temporary folder, which is removed with this object.
    explicit FbxZipExtraction(std::string_view folder) : folder(folder) {}
    ~FbxZipExtraction();
    FbxZipExtraction(const FbxZipExtraction&) = delete;
    FbxZipExtraction& operator=(const FbxZipExtraction&) = delete;

    /// Unpacks all files or none. False on a failure, and when the archive has no file. Files of the same
    /// names are replaced, but never the archive itself. The files may take the harmless size, in bytes;
    /// beyond that only as much as scenes can be packed.
    bool ExtractAll(std::string_view path, std::int64_t harmlessSize = 512 * 1024 * 1024);

    const FbxUtf8String& GetFolder() const { return folder; }
    /// The full paths of the files, in the order of the archive.
    std::span<const FbxUtf8String> GetFiles() const { return files; }

    /// Leaves a temporary folder to whoever uses its files.
    void KeepFiles() { isTemporary = false; }

private:
    bool ExtractEntries(void* archive);
    bool ExtractEntry(void* archive);
    bool WriteEntry(void* archive, const FbxUtf8String& path);
    void RemoveFiles();

    FbxUtf8String archivePath;
    FbxUtf8String folder;
    bool isTemporary = false;
    Vector<FbxUtf8String> files;
    std::int64_t budget = 0;
};

}  // namespace fbxkit
