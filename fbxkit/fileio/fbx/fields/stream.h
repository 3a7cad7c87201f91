#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

#include "fbxkit/fileio/fbx/fields/cipher_stream.h"
#include "fbxkit/fileio/fbx/fields/memory_stream.h"
#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// The bytes of a field file, wherever they come from. Offsets count from the start of the file.
class FbxFieldStream {
public:
    // Each open first closes what was open. False when nothing can be read.

    /// Opens the file at a path. With a cache of 0 every read goes to the system.
    bool OpenPath(std::string_view path, int cacheKibibytes);
    bool OpenStream(FbxStreamBase* stream, void* streamData);
    bool OpenMemory(std::span<const std::byte> block);  // stays the caller's
    bool AttachFile(FbxFile& file);                     // stays the caller's, and open
    void Close();

    bool IsOpen() const { return file != nullptr && file->IsOpen(); }
    std::int64_t GetSize() const { return size; }

    /// Reads bytes. Answers how many of them there were.
    std::size_t ReadAt(std::int64_t offset, void* buffer, std::size_t count);
    /// Reads bytes. False unless all of them were there.
    bool ReadAllAt(std::int64_t offset, void* buffer, std::size_t count) {
        return ReadAt(offset, buffer, count) == count;
    }

    /// Whether the file is open for reading and writing, without encryption.
    bool CanAppend() const { return IsOpen() && file->GetMode() == kFileReplace && !decrypted; }
    /// Replaces all bytes from an offset on by others, which can be more or fewer. At the end of the file
    /// this adds them. False, with the file as it was, when they can't be written.
    bool ReplaceFrom(std::int64_t offset, std::span<const char> bytes);

    bool VerifyChecksum() { return IsOpen() && FbxVerifyFileChecksum(*file); }
    /// Makes what is encrypted behind the offset read as plain bytes from now on.
    void DecryptFrom(std::int64_t offset, FbxBlockCipher::Key key);

private:
    bool Use(Owned<FbxFile> newFile);
    bool Start(FbxFile& newFile);

    Owned<FbxFile> ownedFile;
    FbxFile* file = nullptr;
    std::int64_t size = 0;
    std::optional<FbxCipherStream> decrypted;
};

}  // namespace fbxkit
