#include "fbxkit/fileio/studio3ds/chunk.h"

#include <algorithm>

namespace fbxkit {

void Fbx3dsChunk::FailReading() {
    throw FbxReadError(
        "The 3DS file is damaged or cut off. 3DS-ERR_READING_FILE: Error occurred while reading file");
}

std::string_view Fbx3dsChunk::ReadText() {
    const auto length =
        static_cast<std::size_t>(std::find(rest.begin(), rest.end(), std::byte(0)) - rest.begin());
    return {reinterpret_cast<const char*>(Take(length + 1).data()), length};
}

void Fbx3dsChunk::ReadInto(std::string_view& text) {
    if (std::ranges::find(rest, std::byte(0)) != rest.end()) {
        text = ReadText();
    } else {
        const std::span<const std::byte> bytes = ReadBytes();
        text = {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
    }
}

bool Fbx3dsChunk::ReadChunk(Fbx3dsChunk& chunk) {
    if (rest.size() < kHeaderSize) return false;
    chunk = TakeChunk();
    return true;
}

Fbx3dsChunk Fbx3dsChunk::TakeChunk() {
    Fbx3dsChunk chunk;
    if (rest.size() >= kHeaderSize) {
        chunk.tag = Read<Fbx3dsTag>();
        // The size counts the header. Some chunks have none of their own and say 0.
        const std::size_t size = std::max<std::size_t>(Read<std::uint32_t>(), kHeaderSize) - kHeaderSize;
        if (size <= rest.size()) {
            chunk.rest = Take(size);
            return chunk;
        }
    }
    throw FbxReadError(
        "The 3DS file is damaged or cut off. 3DS-ERR_CREATING_DATABASE: Error occurred while creating "
        "database");
}

}  // namespace fbxkit
