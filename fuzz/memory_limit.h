#pragma once

#include <malloc.h>

#include <atomic>
#include <cstddef>
#include <cstdio>
#include <cstdlib>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit::fuzz {

/// While it lives, the library may take what every load is granted (manager/load_budget.h), with a quarter
/// more since that is an estimate, and 2,000 times the size of its file, or the program ends. One at a time.
class MemoryLimit {
public:
    explicit MemoryLimit(std::size_t fileSize) {
        inUse = 0;
        limit = (std::ptrdiff_t{5} << 28) + 2000 * static_cast<std::ptrdiff_t>(fileSize);
        FbxSetMallocHook([](std::size_t size) { return Count(size, std::malloc(size)); });
        FbxSetCallocHook([](std::size_t count, std::size_t size) {
            return Count(count * size, std::calloc(count, size));
        });
        FbxSetReallocHook([](void* block, std::size_t size) {
            inUse -= SizeOf(block);
            return Count(size, std::realloc(block, size));
        });
        FbxSetFreeHook([](void* block) {
            inUse -= SizeOf(block);
            std::free(block);
        });
    }
    ~MemoryLimit() {
        FbxSetMallocHook(FbxGetDefaultMalloc());
        FbxSetCallocHook(FbxGetDefaultCalloc());
        FbxSetReallocHook(FbxGetDefaultRealloc());
        FbxSetFreeHook(FbxGetDefaultFree());
    }
    MemoryLimit(const MemoryLimit&) = delete;
    MemoryLimit& operator=(const MemoryLimit&) = delete;

private:
    static inline std::atomic<std::ptrdiff_t> inUse = 0;
    static inline std::ptrdiff_t limit = 0;

    static std::ptrdiff_t SizeOf(void* block) {
        return static_cast<std::ptrdiff_t>(malloc_usable_size(block));
    }
    static void* Count(std::size_t size, void* block) {
        const std::ptrdiff_t now = inUse += SizeOf(block);
        if (block && now <= limit) return block;
        std::fprintf(stderr, "A block of %zu bytes makes %td, more than the file accounts for (%td).\n", size,
                     now, limit);
        std::abort();
    }
};

}  // namespace fbxkit::fuzz
