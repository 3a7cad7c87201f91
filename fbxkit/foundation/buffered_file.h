#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/file.h"

namespace fbxkit {

/// A file that gathers small reads or writes in a cache of its own; large reads go straight into the caller's
/// memory. It reads or writes, never both: `kFileUpdate` opens for reading, `kFileReplace` for writing,
/// `kFileAppend` fails. Line ends are never translated.
class FbxBufferedFile : public FbxFile {
public:
    static constexpr std::int64_t kSmallestCache = 256 * 1024;
    static constexpr std::int64_t kLargestCache = 32 * 1024 * 1024;

    ~FbxBufferedFile() override { FbxBufferedFile::Close(); }

    /// Sets the size of the cache for the next open, within the two limits above.
    void SetCacheSize(std::int64_t bytes) { cacheSize = bytes; }
    std::int64_t GetCacheSize() const { return std::clamp(cacheSize, kSmallestCache, kLargestCache); }

    bool OpenPath(std::string_view path, FbxFileMode mode, bool binary = true) override;
    /// Refuses: a caller's stream has no use for a cache.
    bool OpenStream(FbxStreamBase*, void*) override { return false; }
    /// Writes out the cache and closes the file. False when a part of what was written did not reach the
    /// file.
    bool Close() override;

    std::int64_t Read(void* buffer, std::int64_t size) override;
    char* ReadToken(char* buffer, std::int64_t size, bool token = false) override;
    std::int64_t Write(const void* data, std::int64_t size) override;

    void Seek(std::int64_t offset, FbxSeekOrigin origin = kSeekBegin) override;
    std::int64_t GetPosition() override;
    bool IsEndOfFile() override;
    std::int64_t GetSize() override;
    bool Truncate(std::int64_t) override { return false; }

private:
    class CacheSource;
    struct Release {
        void operator()(char* memory) const noexcept { FbxRelease(memory); }
    };

    bool Refill();
    /// Writes out the content of the cache and answers how many bytes the system refused.
    std::int64_t Empty();

    // The cache holds `valid` bytes of the file from `start` on; the next one to read or write is at
    // `cursor`. The system's own position is behind them in a file that is read, and at `start` in one that
    // is written.
    std::unique_ptr<char[], Release> cache;
    std::int64_t capacity = 0;
    std::int64_t cacheSize = kSmallestCache;
    std::int64_t start = 0;
    std::int64_t valid = 0;
    std::int64_t cursor = 0;
    bool lostBytes = false;
};

}  // namespace fbxkit
