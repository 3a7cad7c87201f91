#pragma once

#include <cstddef>
#include <span>

#include "fbxkit/fileio/fbx/fields/block_cipher.h"
#include "fbxkit/foundation/file.h"

namespace fbxkit {

/// The encrypted part of a file as plain bytes.
///
/// From the base offset on the file is a row of encrypted 16-byte blocks. Positions are those of the file
/// itself, so that the offsets written in it keep their meaning.
class FbxCipherStream : public FbxFile {
public:
    /// Reads an open file, which stays the caller's, from the base offset on.
    FbxCipherStream(FbxFile& file, std::int64_t baseOffset, FbxBlockCipher::Key key);
    ~FbxCipherStream() override { FbxCipherStream::Close(); }

    bool OpenPath(std::string_view, FbxFileMode, bool) override { return false; }
    bool OpenStream(FbxStreamBase*, void*) override { return false; }
    bool Close() override;

    /// Reads up to the end of the last block, even where the file ends inside that block. Nothing can be read
    /// before the base offset.
    std::int64_t Read(void* buffer, std::int64_t count) override;
    char* ReadToken(char* buffer, std::int64_t capacity, bool token = false) override;
    std::int64_t Write(const void* data, std::int64_t count) override;

    void Seek(std::int64_t offset, FbxSeekOrigin origin = kSeekBegin) override;
    std::int64_t GetPosition() override { return position; }
    bool IsEndOfFile() override { return position >= GetSize(); }
    std::int64_t GetSize() override { return file.GetSize(); }
    bool Truncate(std::int64_t) override { return false; }

private:
    static constexpr std::int64_t kBlockSize = FbxBlockCipher::kBlockSize;

    std::int64_t BytesIntoBlock() const { return (position - baseOffset) % kBlockSize; }
    std::int64_t ReadBlocks(std::int64_t offset, std::span<std::byte> blocks);
    bool WriteBlocks(std::int64_t offset, std::span<std::byte> blocks);

    FbxFile& file;
    FbxBlockCipher cipher;
    std::int64_t baseOffset;
    std::int64_t position;
};

/// Whether the last four bytes of a file are the check value of all bytes before them.
bool FbxVerifyFileChecksum(FbxFile& file);
/// Adds the check value of all its bytes to a file that is open for reading and writing. False when it can't
/// be written.
bool FbxAppendFileChecksum(FbxFile& file);

}  // namespace fbxkit
