#include "fbxkit/fileio/fbx/fields/memory_stream.h"

#include <algorithm>
#include <cstring>

namespace fbxkit {

bool FbxMemoryStream::Open(std::span<const std::byte> block) {
    Close();
    if (block.data() == nullptr) return false;
    content = block;
    open = true;
    mode = kFileReplace;
    return true;
}

Vector<std::byte> FbxMemoryStream::TakeContent() {
    MakeOwn();
    Vector<std::byte> taken = std::move(ownBytes);
    Close();
    return taken;
}

bool FbxMemoryStream::Close() {
    content = {};
    position = 0;
    ownBytes = Vector<std::byte>();
    isOwn = false;
    open = false;
    mode = kFileClosed;
    return true;
}

std::int64_t FbxMemoryStream::Read(void* buffer, std::int64_t count) {
    if (buffer == nullptr || count <= 0) return 0;
    const std::size_t taken = std::min(static_cast<std::size_t>(count), content.size() - position);
    if (taken != 0) std::memcpy(buffer, content.data() + position, taken);
    position += taken;
    return static_cast<std::int64_t>(taken);
}

char* FbxMemoryStream::ReadToken(char* buffer, std::int64_t capacity, bool token) {
    if (buffer == nullptr || capacity <= 1 || IsEndOfFile()) return nullptr;
    const auto* const text = reinterpret_cast<const char*>(content.data());
    std::int64_t length = 0;
    while (length < capacity - 1 && position < content.size()) {
        if (token && text[position] == ' ') break;
        buffer[length++] = text[position++];
        if (buffer[length - 1] == '\n') break;
    }
    buffer[length] = '\0';
    return buffer;
}

std::int64_t FbxMemoryStream::Write(const void* data, std::int64_t count) {
    if (!open || data == nullptr || count <= 0) return 0;
    MakeOwn();
    const std::size_t size = static_cast<std::size_t>(count);
    if (ownBytes.size() - position < size) ownBytes.resize(position + size);
    std::memcpy(ownBytes.data() + position, data, size);
    position += size;
    content = ownBytes;
    return count;
}

bool FbxMemoryStream::Truncate(std::int64_t size) {
    if (!open || size < 0 || size > GetSize()) return false;
    MakeOwn();
    ownBytes.resize(static_cast<std::size_t>(size));
    content = ownBytes;
    position = std::min(position, content.size());
    return true;
}

void FbxMemoryStream::Seek(std::int64_t offset, FbxSeekOrigin origin) {
    const std::uint64_t start = origin == kSeekBegin ? 0 : origin == kSeekCurrent ? position : content.size();
    // A target before the begin wraps to a huge one.
    position = std::min<std::uint64_t>(start + static_cast<std::uint64_t>(offset), content.size());
}

void FbxMemoryStream::MakeOwn() {
    if (isOwn) return;
    ownBytes.assign(content.begin(), content.end());
    content = ownBytes;
    isOwn = true;
}

}  // namespace fbxkit
