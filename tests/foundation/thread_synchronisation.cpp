#include <gtest/gtest.h>

#include <atomic>
#include <mutex>
#include <thread>
#include <vector>

#include "fbxkit/foundation/atomics.h"
#include "fbxkit/foundation/threads.h"

namespace fbxkit {
namespace {

void SetFlag(void* flag) {
    FbxSleep(20);
    *static_cast<std::atomic<bool>*>(flag) = true;
}

/// Runs the work on several threads at once.
template <class Work>
void RunInParallel(Work work) {
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i) threads.emplace_back(work);
}

// Killing the thread would leave its locks taken, that of the heap too.
TEST(Thread, DestructorWaitsForTheCallback) {
    for (const bool suspended : {false, true}) {
        std::atomic<bool> done = false;
        { FbxThread thread(SetFlag, &done, suspended); }
        EXPECT_TRUE(done);
    }
}

TEST(Thread, ReportsItsState) {
    std::atomic<bool> done = false;
    FbxThread thread(SetFlag, &done, kPriorityIdle, true);
    EXPECT_EQ(thread.GetPriority(), kPriorityIdle);
    EXPECT_FALSE(thread.SetPriority(FbxThreadPriority(8)));
    FbxSleep(30);
    EXPECT_FALSE(done) << "it was started suspended";
    EXPECT_EQ(thread.GetExitCode(), FbxThread::kRunning);
    EXPECT_TRUE(thread.Resume());
    while (thread.GetExitCode() == FbxThread::kRunning) FbxSleep(1);
    EXPECT_EQ(thread.GetExitCode(), FbxThread::kEnded);

    EXPECT_TRUE(thread.Wait());
    EXPECT_FALSE(thread.Finish());
    EXPECT_FALSE(thread.Resume());
    EXPECT_EQ(thread.GetExitCode(), FbxThread::kNoThread);
    EXPECT_EQ(thread.GetPriority(), kPriorityUnknown);
}

TEST(Thread, CountersAndLocksLoseNothing) {
    constexpr int kRounds = 20000;
    std::int64_t counter = 0;
    std::int64_t spun = 0;
    std::int64_t locked = 0;
    FbxSpinLock spinLock;
    FbxMutex mutex;
    RunInParallel([&] {
        for (int i = 0; i < kRounds; ++i) {
            FbxAtomicIncrement(&counter);
            FbxAtomicIncrement(&counter);
            FbxAtomicDecrement(&counter);
            spinLock.Lock();
            ++spun;
            spinLock.Unlock();
            const std::lock_guard outer(mutex);
            mutex.SpinLock();  // its holder may lock it again
            ++locked;
            mutex.Unlock();
        }
    });
    EXPECT_EQ(counter, 4 * kRounds);
    EXPECT_EQ(spun, 4 * kRounds);
    EXPECT_EQ(locked, 4 * kRounds);
}

TEST(Thread, FreeListGivesEachBlockToOneTaker) {
    FbxSpinFreeList list;
    EXPECT_EQ(list.Pop(), nullptr);
    std::int64_t blocks[8][2] = {};
    for (auto& block : blocks) list.Push(block);
    EXPECT_EQ(list.Pop(), blocks[7]);
    list.Push(blocks[7]);
    RunInParallel([&] {
        for (int i = 0; i < 20000; ++i) {
            auto* block = static_cast<std::int64_t*>(list.Pop());
            if (!block) continue;
            ++block[1];  // a race when another thread holds the block too
            list.Push(block);
        }
    });
    std::int64_t rounds = 0;
    int left = 0;
    for (; auto* block = static_cast<std::int64_t*>(list.Pop()); ++left) rounds += block[1];
    EXPECT_EQ(left, 8);
    EXPECT_EQ(rounds, 4 * 20000);
}

TEST(Thread, SemaphoreAndEventWakeTheirWaiters) {
    FbxSemaphore semaphore;
    FbxSyncEvent event;
    std::atomic<int> passed = 0;
    EXPECT_FALSE(event.TryWait());
    {
        std::jthread waiter([&] {
            semaphore.Wait(3);
            ++passed;
            event.Wait();
            ++passed;
        });
        EXPECT_TRUE(semaphore.Signal(2));
        FbxSleep(10);
        EXPECT_EQ(passed, 0);
        EXPECT_TRUE(semaphore.Signal());
        event.Signal();
    }
    EXPECT_EQ(passed, 2);
    EXPECT_TRUE(event.TryWait()) << "it stays signalled until it is reset";
    event.Reset();
    EXPECT_FALSE(event.TryWait());

    EXPECT_TRUE(semaphore.Signal(2147483647));
    EXPECT_FALSE(semaphore.Signal());
}

}  // namespace
}  // namespace fbxkit
