#include "fbxkit/fileio/fbx/fields/block_arena.h"

#include <algorithm>

// Lets checked builds see reads beyond an allocation inside a chunk.
#if __has_include(<sanitizer/asan_interface.h>)
#include <sanitizer/asan_interface.h>
#else
#define ASAN_POISON_MEMORY_REGION(begin, size)
#define ASAN_UNPOISON_MEMORY_REGION(begin, size)
#endif

namespace fbxkit {

namespace {
constexpr std::size_t kAlignment = 16;
constexpr std::size_t kSmallestChunk = 64 * 1024;
}  // namespace

void* FbxBlockArena::Allocate(std::size_t size) {
    const std::size_t needed = FbxCheckedArraySize(size / kAlignment + 1, kAlignment);
    if (top.chunk < chunks.size() && chunks[top.chunk].size - top.used >= needed) {
        void* const block = chunks[top.chunk].bytes.get() + top.used;
        top.used += needed;
        ASAN_UNPOISON_MEMORY_REGION(block, size);
        return block;
    }

    const std::size_t next = top.used == 0 ? top.chunk : top.chunk + 1;
    if (next >= chunks.size()) chunks.resize(next + 1);
    Chunk& chunk = chunks[next];
    if (chunk.size < needed) {
        chunk = {};  // before the new one is taken
        const std::size_t chunkSize = std::max(needed, kSmallestChunk);
        chunk.bytes.reset(static_cast<std::byte*>(FbxAllocate(chunkSize)));
        chunk.size = chunkSize;
    }
    top = {next, needed};
    ASAN_POISON_MEMORY_REGION(chunk.bytes.get(), chunk.size);
    ASAN_UNPOISON_MEMORY_REGION(chunk.bytes.get(), size);
    return chunk.bytes.get();
}

void FbxBlockArena::Clear() {
    chunks = Vector<Chunk>();
    top = {};
}

}  // namespace fbxkit
