#include "fbxkit/foundation/block_pool.h"

namespace fbxkit {

FbxMemoryBlockPool::FbxMemoryBlockPool(std::int64_t blockSize, const Options& options)
    : blockSize(blockSize), options(options) {
    try {
        for (std::int64_t i = 0; i < options.initialCount; ++i) Release(FbxAllocate(blockSize));
    } catch (...) {
        FreeAll();
        throw;
    }
}

void* FbxMemoryBlockPool::TakeFree() {
    if (options.isConcurrent) return sharedFreeBlocks.Pop();
    if (freeBlocks.empty()) return nullptr;
    void* const block = freeBlocks.back();
    freeBlocks.pop_back();
    return block;
}

void* FbxMemoryBlockPool::Allocate() {
    void* const block = TakeFree();
    const bool mayGrow = options.isResizable || options.initialCount > 0;
    return block || !mayGrow ? block : FbxAllocate(blockSize);
}

void FbxMemoryBlockPool::Release(void* block) {
    if (options.isConcurrent) {
        sharedFreeBlocks.Push(block);
    } else {
        freeBlocks.push_back(block);
    }
}

void FbxMemoryBlockPool::FreeAll() {
    while (void* block = TakeFree()) FbxRelease(block);
}

}  // namespace fbxkit
