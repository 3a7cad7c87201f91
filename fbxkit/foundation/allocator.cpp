#include "fbxkit/foundation/allocator.h"

#include <atomic>
#include <cstdlib>
#include <cstring>
#include <string>

#include "fbxkit/platform/memory.h"

namespace fbxkit {
namespace {

/// One replaceable function. Constant-initialised, so that allocations of other static objects find it ready.
template <class Function>
class Hook {
public:
    explicit constexpr Hook(Function standard) : standard(standard), current(standard) {}

    void Set(Function hook) { current.store(hook, std::memory_order_relaxed); }
    Function Get() const { return current.load(std::memory_order_relaxed); }
    Function GetDefault() const { return standard; }
    Function Effective() const {
        const Function hook = Get();
        return hook ? hook : standard;
    }

private:
    const Function standard;
    std::atomic<Function> current;
};

constinit Hook<FbxMallocHook> mallocHook{&std::malloc};
constinit Hook<FbxCallocHook> callocHook{&std::calloc};
constinit Hook<FbxReallocHook> reallocHook{&std::realloc};
constinit Hook<FbxFreeHook> freeHook{&std::free};

constinit thread_local FbxAllocationLimit* currentLimit = nullptr;

/// Prepares a new block for its content. Throws for null.
void* Prepared(void* block, std::size_t size) {
    if (!block) throw std::bad_alloc();
    platform::PreferLargePages(block, size);
    return block;
}

template <class Char>
Char* Duplicate(const Char* text) {
    if (!text) return nullptr;
    const std::size_t units = std::char_traits<Char>::length(text) + 1;
    const std::size_t size = FbxCheckedArraySize(units, sizeof(Char));
    return static_cast<Char*>(std::memcpy(FbxAllocate(size), text, size));
}

}  // namespace

void* FbxAllocate(std::size_t size) {
    FbxAllocationLimit::Count(size);
    return Prepared(mallocHook.Effective()(size), size);
}

void* FbxAllocateZeroed(std::size_t count, std::size_t size) {
    FbxAllocationLimit::Count(FbxCheckedArraySize(count, size));
    return Prepared(callocHook.Effective()(count, size), count * size);
}

void* FbxReallocate(void* block, std::size_t size) {
    FbxAllocationLimit::Count(size);
    return Prepared(reallocHook.Effective()(block, size), size);
}

void FbxRelease(void* block) noexcept {
    freeHook.Effective()(block);
}

FbxAllocationLimit::FbxAllocationLimit(std::size_t size) : left(size), outer(currentLimit) {
    currentLimit = this;
}

FbxAllocationLimit::~FbxAllocationLimit() {
    currentLimit = outer;
}

void FbxAllocationLimit::Count(std::size_t size) {
    if (currentLimit) currentLimit->Take(size);
}

void FbxAllocationLimit::Take(std::size_t size) {
    std::size_t before = left.load(std::memory_order_relaxed);
    do {
        if (size > before) throw std::bad_alloc();
    } while (!left.compare_exchange_weak(before, before - size, std::memory_order_relaxed));
    if (outer) outer->Take(size);
}

FbxAllocationLimit* FbxAllocationLimit::GetCurrent() {
    return currentLimit;
}
void FbxAllocationLimit::Join(FbxAllocationLimit* limit) {
    currentLimit = limit;
}

char* FbxDuplicateText(const char* text) {
    return Duplicate(text);
}
char16_t* FbxDuplicateWideText(const char16_t* text) {
    return Duplicate(text);
}

void FbxSetMallocHook(FbxMallocHook hook) {
    mallocHook.Set(hook);
}
void FbxSetCallocHook(FbxCallocHook hook) {
    callocHook.Set(hook);
}
void FbxSetReallocHook(FbxReallocHook hook) {
    reallocHook.Set(hook);
}
void FbxSetFreeHook(FbxFreeHook hook) {
    freeHook.Set(hook);
}

FbxMallocHook FbxGetMallocHook() {
    return mallocHook.Get();
}
FbxCallocHook FbxGetCallocHook() {
    return callocHook.Get();
}
FbxReallocHook FbxGetReallocHook() {
    return reallocHook.Get();
}
FbxFreeHook FbxGetFreeHook() {
    return freeHook.Get();
}

FbxMallocHook FbxGetDefaultMalloc() {
    return mallocHook.GetDefault();
}
FbxCallocHook FbxGetDefaultCalloc() {
    return callocHook.GetDefault();
}
FbxReallocHook FbxGetDefaultRealloc() {
    return reallocHook.GetDefault();
}
FbxFreeHook FbxGetDefaultFree() {
    return freeHook.GetDefault();
}

}  // namespace fbxkit
