#pragma once

#include <cstddef>
#include <span>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/file.h"

namespace fbxkit {

/// A block of memory that is used like an open file.
///
/// Reads take the caller's bytes in place. The first write copies them, and from then on the stream has bytes
/// of its own, which grow as a file does.
class FbxMemoryStream : public FbxFile {
public:
    ~FbxMemoryStream() override { FbxMemoryStream::Close(); }

    /// Opens a block, which stays the caller's and has to outlive the stream. False for a null block.
    bool Open(std::span<const std::byte> block);
    /// Closes the stream and hands its content over.
    Vector<std::byte> TakeContent();

    bool OpenPath(std::string_view, FbxFileMode, bool) override { return false; }
    bool OpenStream(FbxStreamBase*, void*) override { return false; }
    bool Close() override;

    std::int64_t Read(void* buffer, std::int64_t count) override;
    char* ReadToken(char* buffer, std::int64_t capacity, bool token = false) override;
    std::int64_t Write(const void* data, std::int64_t count) override;

    /// Moves to a position. One outside of the content means the end of the content.
    void Seek(std::int64_t offset, FbxSeekOrigin origin = kSeekBegin) override;
    std::int64_t GetPosition() override { return static_cast<std::int64_t>(position); }
    bool IsEndOfFile() override { return position >= content.size(); }
    std::int64_t GetSize() override { return static_cast<std::int64_t>(content.size()); }
    bool Truncate(std::int64_t size) override;

private:
    void MakeOwn();

    std::span<const std::byte> content;
    std::size_t position = 0;
    Vector<std::byte> ownBytes;
    bool isOwn = false;
};

}  // namespace fbxkit
