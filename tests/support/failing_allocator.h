#pragma once

#include <gtest/gtest.h>

#include <cstddef>
#include <new>
#include <utility>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit::test {

/// While it lives, the library's allocations on this thread fail once `budget` of them have passed.
/// Blocks come from the usual heap, so they may outlive it. One at a time.
class FailingAllocator {
public:
    explicit FailingAllocator(int budget) {
        remaining = budget;
        failed = false;
        FbxSetMallocHook([](std::size_t size) { return Take() ? FbxGetDefaultMalloc()(size) : nullptr; });
        FbxSetCallocHook([](std::size_t count, std::size_t size) {
            return Take() ? FbxGetDefaultCalloc()(count, size) : nullptr;
        });
        FbxSetReallocHook([](void* block, std::size_t size) {
            return Take() ? FbxGetDefaultRealloc()(block, size) : nullptr;
        });
    }
    ~FailingAllocator() {
        FbxSetMallocHook(FbxGetDefaultMalloc());
        FbxSetCallocHook(FbxGetDefaultCalloc());
        FbxSetReallocHook(FbxGetDefaultRealloc());
        remaining = kUnlimited;
    }
    /// Whether an allocation has failed so far.
    static bool HasFailed() { return failed; }

    FailingAllocator(const FailingAllocator&) = delete;
    FailingAllocator& operator=(const FailingAllocator&) = delete;

private:
    static constexpr int kUnlimited = -1;
    static inline thread_local int remaining = kUnlimited;
    static inline thread_local bool failed = false;

    static bool Take() {
        if (remaining == 0) {
            failed = true;
            return false;
        }
        if (remaining > 0) --remaining;
        return true;
    }
};

/// Runs an operation again and again, with its first allocation failing, then its second, and so on,
/// until none fails. The operation may let std::bad_alloc out or handle it; `check` then looks at what
/// it left behind. Answers how many runs met a failure.
template <class Operation, class Check>
int RunWithEachAllocationFailing(Operation&& operation, Check&& check) {
    for (int budget = 0;; ++budget) {
        {
            FailingAllocator failing(budget);
            try {
                operation();
            } catch (const std::bad_alloc&) {
            }
        }
        if (!FailingAllocator::HasFailed()) return budget;
        check();
        if (testing::Test::HasFatalFailure()) return budget;
    }
}

template <class Operation>
int RunWithEachAllocationFailing(Operation&& operation) {
    return RunWithEachAllocationFailing(std::forward<Operation>(operation), [] {});
}

}  // namespace fbxkit::test
