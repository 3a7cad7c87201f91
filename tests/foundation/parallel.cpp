#include "fbxkit/foundation/parallel.h"

#include <gtest/gtest.h>

#include <atomic>
#include <new>
#include <thread>
#include <vector>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {
namespace {

constexpr std::size_t kMuch = std::size_t{1} << 40;  // bytes that are worth any number of threads

TEST(ShareWork, GivesEachNumberToOneThread) {
    for (const std::size_t bytes : {std::size_t{0}, kMuch}) {
        std::vector<std::atomic<int>> takes(1000);
        FbxShareWork(takes.size(), bytes, [&](FbxSharedNumbers& numbers) {
            while (const auto i = numbers.Take()) ++takes[*i];
        });
        for (const std::atomic<int>& count : takes) EXPECT_EQ(count, 1);
    }
}

TEST(ShareWork, KeepsLittleWorkOnItsThread) {
    const std::thread::id here = std::this_thread::get_id();
    FbxShareWork(1000, 1000, [&](FbxSharedNumbers&) { EXPECT_EQ(std::this_thread::get_id(), here); });
}

TEST(ShareWork, ThrowsOnWhatAnyThreadThrows) {
    std::atomic<int> taken = 0;
    const auto work = [&](FbxSharedNumbers& numbers) {
        while (numbers.Take()) {
            if (++taken == 10) throw std::bad_alloc();
        }
    };
    EXPECT_THROW(FbxShareWork(100'000'000, kMuch, work), std::bad_alloc);
    EXPECT_LT(taken, 100'000'000);  // nobody goes on
}

TEST(ShareWork, CountsForTheLimitOfItsThread) {
    const FbxAllocationLimit limit(1000);
    std::atomic<std::size_t> threadCount = 0;
    FbxShareWork(100, kMuch, [&](FbxSharedNumbers&) {
        ++threadCount;
        FbxRelease(FbxAllocate(10));
    });
    EXPECT_THROW(FbxAllocate(1001 - 10 * threadCount), std::bad_alloc);
    FbxRelease(FbxAllocate(1000 - 10 * threadCount));
}

}  // namespace
}  // namespace fbxkit
