#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <limits>
#include <memory>
#include <new>
#include <type_traits>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "fbxkit/foundation/hash.h"

namespace fbxkit {

/// Allocates a block, or throws std::bad_alloc: the answer is never null. All memory of the library comes
/// from these three functions and goes back through FbxRelease.
void* FbxAllocate(std::size_t size);
void* FbxAllocateZeroed(std::size_t count, std::size_t size);
/// Gives a block another size and keeps its content up to the smaller one. When this throws, the old block
/// stays valid.
void* FbxReallocate(void* block, std::size_t size);
void FbxRelease(void* block) noexcept;

/// Bounds what a step may take that nobody can foresee:
///
///     const FbxAllocationLimit limit(1'000'000'000);
///     Read(file);  // throws std::bad_alloc when it wants more
///
/// It counts all that its thread allocates while it lives, released or not, which bounds the time as well.
/// Other threads that take part in the step join the limit, as those of FbxShareWork do.
class FbxAllocationLimit {
public:
    explicit FbxAllocationLimit(std::size_t size);
    ~FbxAllocationLimit();
    FbxAllocationLimit(const FbxAllocationLimit&) = delete;
    FbxAllocationLimit& operator=(const FbxAllocationLimit&) = delete;
    /// Counts memory that the thread is about to take from elsewhere. Throws std::bad_alloc like the others.
    static void Count(std::size_t size);

    /// The limit for which this thread counts; null when there is none.
    static FbxAllocationLimit* GetCurrent();
    /// Lets this thread count for a limit of another one, which has to outlive it. Null is no limit.
    static void Join(FbxAllocationLimit* limit);

private:
    void Take(std::size_t size);

    std::atomic<std::size_t> left;
    FbxAllocationLimit* const outer;
};

/// The size of an array in bytes; throws std::bad_alloc when that doesn't fit into std::size_t.
constexpr std::size_t FbxCheckedArraySize(std::size_t count, std::size_t size) {
    if (size != 0 && count > std::numeric_limits<std::size_t>::max() / size) throw std::bad_alloc();
    return count * size;
}

/// A copy of a text with its terminator, for FbxRelease. Null for null.
char* FbxDuplicateText(const char* text);
char16_t* FbxDuplicateWideText(const char16_t* text);

template <class T>
void FbxFreeAndNull(T*& slot) noexcept {
    if (slot) FbxRelease(std::exchange(slot, nullptr));
}

/// The functions that give the library its memory. A host that replaces them does so before the library owns
/// any block. Null stands for the function of the C library.
using FbxMallocHook = void* (*)(std::size_t size);
using FbxCallocHook = void* (*)(std::size_t count, std::size_t size);
using FbxReallocHook = void* (*)(void* block, std::size_t size);
using FbxFreeHook = void (*)(void* block);

void FbxSetMallocHook(FbxMallocHook hook);
void FbxSetCallocHook(FbxCallocHook hook);
void FbxSetReallocHook(FbxReallocHook hook);
void FbxSetFreeHook(FbxFreeHook hook);

FbxMallocHook FbxGetMallocHook();
FbxCallocHook FbxGetCallocHook();
FbxReallocHook FbxGetReallocHook();
FbxFreeHook FbxGetFreeHook();

FbxMallocHook FbxGetDefaultMalloc();
FbxCallocHook FbxGetDefaultCalloc();
FbxReallocHook FbxGetDefaultRealloc();
FbxFreeHook FbxGetDefaultFree();

/// The allocator that puts standard containers on FbxAllocate and FbxRelease.
template <class T>
struct Allocator {
    using value_type = T;
    static_assert(alignof(T) <= alignof(std::max_align_t), "the hooks give no stricter alignment");

    constexpr Allocator() noexcept = default;
    template <class U>
    constexpr Allocator(const Allocator<U>&) noexcept {}

    T* allocate(std::size_t count) {
        return static_cast<T*>(FbxAllocate(FbxCheckedArraySize(count, sizeof(T))));
    }
    void deallocate(T* block, std::size_t) noexcept { FbxRelease(block); }

    template <class U>
    friend constexpr bool operator==(const Allocator&, const Allocator<U>&) noexcept {
        return true;
    }
};

template <class T>
using Vector = std::vector<T, Allocator<T>>;

/// A std::unordered_map on the library's memory. With FbxUtf8String keys, look-ups take any text without
/// making a string. Walks come in another order in each process.
template <class Key, class Value>
using HashMap =
    std::unordered_map<Key, Value, Hash<Key>, std::equal_to<>, Allocator<std::pair<const Key, Value>>>;

template <class Key>
using HashSet = std::unordered_set<Key, Hash<Key>, std::equal_to<>, Allocator<Key>>;

/// Ends and releases an object made by MakeOwned, also through a pointer to a base class.
struct OwnedDeleter {
    template <class T>
    void operator()(T* object) const noexcept {
        void* block;
        if constexpr (std::is_polymorphic_v<T>) {
            static_assert(std::has_virtual_destructor_v<T> || std::is_final_v<T>);
            block = dynamic_cast<void*>(object);
        } else {
            block = object;
        }
        std::destroy_at(object);
        FbxRelease(block);
    }
};

/// std::unique_ptr for objects on the library's memory.
template <class T>
using Owned = std::unique_ptr<T, OwnedDeleter>;

template <class T, class... Arguments>
Owned<T> MakeOwned(Arguments&&... arguments) {
    static_assert(alignof(T) <= alignof(std::max_align_t), "the hooks give no stricter alignment");
    struct Release {
        void operator()(void* block) const noexcept { FbxRelease(block); }
    };
    std::unique_ptr<void, Release> block(FbxAllocate(sizeof(T)));
    T* object = ::new (block.get()) T(std::forward<Arguments>(arguments)...);
    block.release();
    return Owned<T>(object);
}

}  // namespace fbxkit
