#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <thread>

#include "fbxkit/foundation/atomics.h"

namespace fbxkit {

/// A recursive lock: the thread that holds it may lock it again, and has to unlock it as often.
class FbxMutex {
public:
    explicit FbxMutex(bool lockAtOnce = false);
    virtual ~FbxMutex() = default;

    void Lock() { mutex.lock(); }
    void Unlock() { mutex.unlock(); }
    /// Locks without sleeping while it waits; for locks that are held for moments.
    bool SpinLock();

    // For std::lock_guard.
    void lock() { Lock(); }
    void unlock() { Unlock(); }

private:
    std::recursive_mutex mutex;
};

/// A count of units that threads take and give back. Who finds too few waits.
class FbxSemaphore {
public:
    virtual ~FbxSemaphore() = default;

    /// Takes `count` units, one after the other, and waits for those that are missing.
    bool Wait(int count = 1);
    /// Gives `count` units back. False, and no change, when the semaphore can't hold so many.
    bool Signal(int count = 1);

private:
    std::mutex mutex;
    std::condition_variable changed;
    int units = 0;
};

/// A signal that threads wait for. Once given, it lets every thread pass until it is reset.
class FbxSyncEvent {
public:
    virtual ~FbxSyncEvent() = default;

    void Signal();
    void Reset();
    bool TryWait();
    bool Wait();

private:
    std::mutex mutex;
    std::condition_variable changed;
    bool signalled = false;
};

enum FbxThreadPriority : int {
    kPriorityUnknown = 0,
    kPriorityIdle = 1,
    kPriorityLowest = 2,
    kPriorityBelowNormal = 3,
    kPriorityNormal = 4,
    kPriorityAboveNormal = 5,
    kPriorityHighest = 6,
    kPriorityTimeCritical = 7,
};

/// Runs a callback on a thread of its own. The object is driven by the thread that
/// made it. When the system refuses a thread, every operation answers false or unknown.
class FbxThread {
public:
    using Callback = void (*)(void* argument);
    enum ExitCode : int { kEnded = 0, kRunning = 1, kNoThread = 2 };

    /// Starts a thread that calls `callback(argument)`, which must not throw. A thread that starts suspended
    /// waits for `Resume` before the call.
    FbxThread(Callback callback, void* argument, bool startSuspended = false);
    FbxThread(Callback callback, void* argument, FbxThreadPriority priority, bool startSuspended = false);
    FbxThread(const FbxThread&) = delete;
    FbxThread& operator=(const FbxThread&) = delete;
    /// Waits for the callback to end, as `Finish` does.
    virtual ~FbxThread();

    /// Stops the thread until `Resume`. Some systems refuse once the callback has begun.
    bool Suspend();
    bool Resume();
    /// Waits for the thread to end and lets go of it; a suspended thread is resumed first. A thread is never
    /// killed: it could hold the lock of the heap.
    bool Wait() { return Finish(); }
    bool Finish();

    FbxThreadPriority GetPriority() const;
    bool SetPriority(FbxThreadPriority priority);
    ExitCode GetExitCode() const;

private:
    void Start(Callback callback, void* argument);
    void Run(Callback callback, void* argument);

    std::thread thread;
    std::uint64_t systemId = 0;  // set by the thread itself, before it reports that it is ready
    FbxSyncEvent ready;
    FbxSyncEvent released;  // the callback may begin
    std::atomic<bool> ended = false;
    bool suspended = false;
};

/// Free memory blocks of at least eight bytes, shared by several threads.
class FbxSpinFreeList {
public:
    void Push(void* block);
    /// Takes a block from the list; null when the list is empty.
    void* Pop();

private:
    FbxSpinLock lock;
    std::atomic<void*> head = nullptr;
};

}  // namespace fbxkit
