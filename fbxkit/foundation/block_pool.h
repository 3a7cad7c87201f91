#pragma once

#include <cstdint>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/threads.h"

namespace fbxkit {

/// Memory blocks of one size that are used again and again. A block that was released is the first to be
/// handed out again.
///
///     FbxMemoryBlockPool pool(sizeof(Key));
///     void* block = pool.Allocate();
///     pool.Release(block);
class FbxMemoryBlockPool {
public:
    struct Options {
        std::int64_t initialCount = 0;  // of blocks that the pool has from the start
        bool isResizable = true;        // else a pool that starts without blocks stays without
        bool isConcurrent = false;      // whether several threads allocate and release
    };

    /// Makes a pool for blocks of `blockSize` bytes; several threads need at least eight.
    explicit FbxMemoryBlockPool(std::int64_t blockSize) : FbxMemoryBlockPool(blockSize, Options()) {}
    FbxMemoryBlockPool(std::int64_t blockSize, const Options& options);
    /// Frees the blocks that are in the pool. Those that are handed out stay.
    ~FbxMemoryBlockPool() { FreeAll(); }
    FbxMemoryBlockPool(const FbxMemoryBlockPool&) = delete;
    FbxMemoryBlockPool& operator=(const FbxMemoryBlockPool&) = delete;

    /// Hands out the block that was released last, or a new one. Null when the pool may have no blocks.
    void* Allocate();
    /// Takes a block back.
    void Release(void* block);
    /// Frees the blocks that are in the pool.
    void FreeAll();

private:
    void* TakeFree();

    const std::int64_t blockSize;
    const Options options;
    Vector<void*> freeBlocks;          // for one thread
    FbxSpinFreeList sharedFreeBlocks;  // for several
};

}  // namespace fbxkit
