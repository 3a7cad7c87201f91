#include "fbxkit/foundation/allocator.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <string>
#include <thread>

#include "fbxkit/foundation/utf8_string.h"
#include "tests/support/failing_allocator.h"

namespace fbxkit {
namespace {

TEST(Allocator, HooksSeeEveryRequest) {
    static std::string calls;
    calls.clear();
    FbxSetMallocHook(
        [](std::size_t size) { return calls += "m" + std::to_string(size) + ' ', std::malloc(size); });
    FbxSetCallocHook([](std::size_t count, std::size_t size) {
        return calls += "c" + std::to_string(count * size) + ' ', std::calloc(count, size);
    });
    FbxSetReallocHook([](void* block, std::size_t size) {
        return calls += "r" + std::to_string(size) + ' ', std::realloc(block, size);
    });
    FbxSetFreeHook([](void* block) { calls += "f ", std::free(block); });

    void* block = FbxAllocate(10);
    block = FbxReallocate(block, 20);
    FbxFreeAndNull(block);
    EXPECT_EQ(block, nullptr);
    FbxFreeAndNull(block);  // an empty slot reaches no hook
    block = FbxAllocateZeroed(3, 4);
    FbxRelease(block);
    char* text = FbxDuplicateText("abc");
    EXPECT_STREQ(text, "abc");
    FbxRelease(text);
    EXPECT_EQ(FbxDuplicateText(nullptr), nullptr);

    FbxSetMallocHook(nullptr);  // null stands for the C library
    FbxSetCallocHook(nullptr);
    FbxSetReallocHook(nullptr);
    FbxSetFreeHook(nullptr);
    FbxRelease(FbxReallocate(FbxAllocate(1), 2));
    FbxRelease(FbxAllocateZeroed(1, 1));
    EXPECT_EQ(calls, "m10 r20 f c12 f m4 f ");

    FbxSetMallocHook(FbxGetDefaultMalloc());
    FbxSetCallocHook(FbxGetDefaultCalloc());
    FbxSetReallocHook(FbxGetDefaultRealloc());
    FbxSetFreeHook(FbxGetDefaultFree());
    EXPECT_EQ(FbxGetMallocHook(), FbxGetDefaultMalloc());
}

TEST(Allocator, LimitsCountAllThatAThreadTakes) {
    const FbxAllocationLimit outer(1000);
    {
        const FbxAllocationLimit inner(100);
        for (int i = 0; i < 3; ++i) FbxRelease(FbxReallocate(FbxAllocate(10), 20));
        EXPECT_THROW(FbxAllocateZeroed(11, 1), std::bad_alloc);
        FbxAllocationLimit::Count(10);
        EXPECT_THROW(FbxAllocate(1), std::bad_alloc);
        std::thread([] { FbxRelease(FbxAllocate(1000)); }).join();
    }
    FbxRelease(FbxAllocate(900));
    EXPECT_THROW(FbxAllocate(1), std::bad_alloc);
}

TEST(Allocator, FailuresAndOverflowsThrow) {
    EXPECT_EQ(FbxCheckedArraySize(3, 8), 24u);
    EXPECT_THROW(FbxCheckedArraySize(std::size_t{1} << 32, std::size_t{1} << 32), std::bad_alloc);

    void* block = std::memcpy(FbxAllocate(4), "old", 4);
    {
        const test::FailingAllocator failing(0);
        EXPECT_THROW(FbxAllocate(1), std::bad_alloc);
        EXPECT_THROW(FbxAllocateZeroed(1, 1), std::bad_alloc);
        EXPECT_THROW(FbxReallocate(block, 100), std::bad_alloc);
        EXPECT_THROW(FbxDuplicateText("a"), std::bad_alloc);
        EXPECT_THROW(Vector<int>(5), std::bad_alloc);
    }
    EXPECT_STREQ(static_cast<char*>(block), "old");
    FbxRelease(block);
}

TEST(Allocator, OwnedObjectsEndThroughAnyBase) {
    struct First {
        virtual ~First() = default;
        int filler = 0;
    };
    struct Second {
        virtual ~Second() = default;
        FbxUtf8String text = "longer than the smallest buffer";
    };
    struct Both : First, Second {};
    // The second base doesn't lie at the block's start.
    const Owned<Second> object = MakeOwned<Both>();
    EXPECT_EQ(object->text.GetLength(), 31u);

    struct Throws {
        Throws() { throw 1; }
    };
    EXPECT_THROW(MakeOwned<Throws>(), int);
}

}  // namespace
}  // namespace fbxkit
