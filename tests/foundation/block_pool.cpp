#include "fbxkit/foundation/block_pool.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <thread>
#include <vector>

namespace fbxkit {
namespace {

TEST(BlockPool, HandsOutTheLastBlockFirst) {
    for (const bool isConcurrent : {false, true}) {
        FbxMemoryBlockPool pool(16, {.initialCount = 2, .isConcurrent = isConcurrent});
        void* const first = pool.Allocate();
        void* const second = pool.Allocate();
        void* const third = pool.Allocate();
        EXPECT_TRUE(third && third != first && third != second);
        pool.Release(third);
        pool.Release(first);
        EXPECT_EQ(pool.Allocate(), first);
        EXPECT_EQ(pool.Allocate(), third);
        for (void* block : {first, second, third}) pool.Release(block);
        pool.FreeAll();
    }
    EXPECT_EQ(FbxMemoryBlockPool(16, {.isResizable = false}).Allocate(), nullptr);
}

TEST(BlockPool, GivesABlockToOneThreadAtATime) {
    FbxMemoryBlockPool pool(sizeof(std::int64_t), {.isConcurrent = true});
    std::vector<int> clashes(4);
    std::vector<std::thread> threads;
    for (int& clash : clashes) {
        threads.emplace_back([&pool, &clash] {
            for (std::int64_t i = 0; i < 2000; ++i) {
                auto* mine = static_cast<std::int64_t*>(pool.Allocate());
                const std::int64_t mark = reinterpret_cast<std::int64_t>(&clash) + i;
                *mine = mark;
                std::this_thread::yield();
                clash += *mine != mark;
                pool.Release(mine);
            }
        });
    }
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(std::ranges::count(clashes, 0), std::ssize(clashes));
}

}  // namespace
}  // namespace fbxkit
