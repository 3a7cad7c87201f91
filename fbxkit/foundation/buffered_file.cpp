#include "fbxkit/foundation/buffered_file.h"

#include <cstring>
#include <limits>

#include "fbxkit/foundation/text_scan.h"
#include "fbxkit/platform/files.h"

namespace fbxkit {

/// The characters of the cache, refilled as they are used up.
class FbxBufferedFile::CacheSource {
public:
    explicit CacheSource(FbxBufferedFile& source) : file(source) { Enter(); }
    ~CacheSource() { Leave(); }
    CacheSource(const CacheSource&) = delete;
    CacheSource& operator=(const CacheSource&) = delete;

    int Next() { return at < end || Refill() ? static_cast<unsigned char>(*at++) : EOF; }
    void Back(int) { --at; }
    std::int64_t TakeRun(char* buffer, std::int64_t room) {
        std::string_view run(at, std::min(room, end - at));
        run = run.substr(0, run.find('\n'));
        run = run.substr(0, run.find('\r'));
        std::memcpy(buffer, run.data(), run.size());
        at += run.size();
        return std::ssize(run);
    }

private:
    void Enter() {
        at = file.cache.get() + file.cursor;
        end = file.cache.get() + file.valid;
    }
    void Leave() { file.cursor = at - file.cache.get(); }
    bool Refill() {
        Leave();
        const bool refilled = file.Refill();
        Enter();
        return refilled;
    }

    FbxBufferedFile& file;
    const char* at;
    const char* end;
};

bool FbxBufferedFile::OpenPath(std::string_view newPath, FbxFileMode newMode, bool) {
    FbxFileMode oneWay = kFileClosed;  // can't be opened
    if (newMode == kFileRead || newMode == kFileUpdate) oneWay = kFileRead;
    if (newMode == kFileWrite || newMode == kFileReplace) oneWay = kFileWrite;
    if (!FbxFile::OpenPath(newPath, oneWay)) return false;
    capacity = GetCacheSize();
    cache.reset(static_cast<char*>(FbxAllocate(capacity)));
    return true;
}

bool FbxBufferedFile::Close() {
    if (mode == kFileWrite) Empty();
    const bool complete = !std::exchange(lostBytes, false);
    cache.reset();
    capacity = start = valid = cursor = 0;
    return FbxFile::Close() && complete;
}

bool FbxBufferedFile::Refill() {
    start += valid;
    cursor = 0;
    valid = FbxFile::Read(cache.get(), capacity);
    return valid > 0;
}

std::int64_t FbxBufferedFile::Empty() {
    const std::int64_t refused = valid - FbxFile::Write(cache.get(), valid);
    if (refused > 0) lostBytes = true;
    start += valid - refused;
    valid = cursor = 0;
    return refused;
}

std::int64_t FbxBufferedFile::Read(void* buffer, std::int64_t size) {
    if (mode != kFileRead) return 0;
    char* const bytes = static_cast<char*>(buffer);
    std::int64_t taken = 0;
    while (taken < size) {
        const std::int64_t wanted = size - taken;
        if (cursor < valid) {
            const std::int64_t cached = std::min(wanted, valid - cursor);
            std::memcpy(bytes + taken, cache.get() + cursor, cached);
            cursor += cached;
            taken += cached;
        } else if (wanted >= capacity) {
            const std::int64_t direct = FbxFile::Read(bytes + taken, wanted);
            start += valid + direct;
            valid = cursor = 0;
            return taken + direct;
        } else if (!Refill()) {
            break;
        }
    }
    return taken;
}

char* FbxBufferedFile::ReadToken(char* buffer, std::int64_t size, bool token) {
    if (mode != kFileRead) return nullptr;
    CacheSource source(*this);
    return token ? ScanToken(source, buffer, size) : ScanLine(source, buffer, size);
}

std::int64_t FbxBufferedFile::Write(const void* data, std::int64_t size) {
    if (mode != kFileWrite) return 0;
    const char* const bytes = static_cast<const char*>(data);
    std::int64_t taken = 0;
    while (taken < size) {
        const std::int64_t left = size - taken;
        if (valid == 0 && left >= capacity) {
            const std::int64_t direct = FbxFile::Write(bytes + taken, left);
            if (direct < left) lostBytes = true;
            start += direct;
            return taken + direct;
        }
        const std::int64_t cached = std::min(left, capacity - cursor);
        std::memcpy(cache.get() + cursor, bytes + taken, cached);
        cursor += cached;
        valid = std::max(valid, cursor);
        taken += cached;
        if (cursor < capacity) continue;
        if (const std::int64_t refused = Empty()) return std::max<std::int64_t>(taken - refused, 0);
    }
    return taken;
}

void FbxBufferedFile::Seek(std::int64_t offset, FbxSeekOrigin origin) {
    if (!IsOpen()) return;
    if (origin == kSeekCurrent) {
        const std::int64_t position = GetPosition();
        offset = std::min(offset, std::numeric_limits<std::int64_t>::max() - position) + position;
        origin = kSeekBegin;
    }
    if (origin == kSeekBegin && offset >= start && offset <= start + valid) {
        cursor = offset - start;
        return;
    }
    if (mode == kFileWrite) Empty();
    if (!platform::SeekFile(file, offset, origin)) return;
    start = platform::TellFile(file);
    valid = cursor = 0;
}

std::int64_t FbxBufferedFile::GetPosition() {
    return start + cursor;
}

bool FbxBufferedFile::IsEndOfFile() {
    return cursor == valid && FbxFile::IsEndOfFile();
}

std::int64_t FbxBufferedFile::GetSize() {
    return mode == kFileWrite ? std::max(platform::GetFileLength(file), start + valid) : FbxFile::GetSize();
}

}  // namespace fbxkit
