#include "fbxkit/foundation/threads.h"

#include <cstring>
#include <limits>
#include <system_error>

#include "fbxkit/platform/threads.h"

namespace fbxkit {

FbxMutex::FbxMutex(bool lockAtOnce) {
    if (lockAtOnce) Lock();
}

bool FbxMutex::SpinLock() {
    while (!mutex.try_lock()) FbxSleep(0);
    return true;
}

bool FbxSemaphore::Wait(int count) {
    for (; count > 0; --count) {
        std::unique_lock lock(mutex);
        changed.wait(lock, [this] { return units > 0; });
        --units;
    }
    return true;
}

bool FbxSemaphore::Signal(int count) {
    const std::lock_guard lock(mutex);
    if (count <= 0 || count > std::numeric_limits<int>::max() - units) return false;
    units += count;
    changed.notify_all();  // under the lock: whom it lets pass may destroy this
    return true;
}

void FbxSyncEvent::Signal() {
    const std::lock_guard lock(mutex);
    signalled = true;
    changed.notify_all();  // under the lock: whom it lets pass may destroy this
}

void FbxSyncEvent::Reset() {
    const std::lock_guard lock(mutex);
    signalled = false;
}

bool FbxSyncEvent::TryWait() {
    const std::lock_guard lock(mutex);
    return signalled;
}

bool FbxSyncEvent::Wait() {
    std::unique_lock lock(mutex);
    changed.wait(lock, [this] { return signalled; });
    return true;
}

FbxThread::FbxThread(Callback callback, void* argument, bool startSuspended) : suspended(true) {
    Start(callback, argument);
    if (!startSuspended) Resume();
}

FbxThread::FbxThread(Callback callback, void* argument, FbxThreadPriority priority, bool startSuspended)
    : FbxThread(callback, argument, true) {
    SetPriority(priority);
    if (!startSuspended) Resume();
}

FbxThread::~FbxThread() {
    Finish();
}

void FbxThread::Start(Callback callback, void* argument) {
    try {
        thread = std::thread(&FbxThread::Run, this, callback, argument);
        ready.Wait();
    } catch (const std::system_error&) {
        // No thread: every operation says so.
    }
}

void FbxThread::Run(Callback callback, void* argument) {
    systemId = platform::CurrentThreadId();
    ready.Signal();
    released.Wait();
    callback(argument);
    ended = true;
}

bool FbxThread::Suspend() {
    if (!thread.joinable()) return false;
    if (!suspended) suspended = platform::SuspendThread(systemId);
    return suspended;
}

bool FbxThread::Resume() {
    if (!thread.joinable()) return false;
    if (!suspended) return true;
    if (released.TryWait()) {
        suspended = !platform::ResumeThread(systemId);
    } else {
        released.Signal();
        suspended = false;
    }
    return !suspended;
}

bool FbxThread::Finish() {
    if (!thread.joinable()) return false;
    Resume();
    thread.join();
    return true;
}

FbxThreadPriority FbxThread::GetPriority() const {
    return thread.joinable() ? FbxThreadPriority(platform::GetThreadPriority(systemId)) : kPriorityUnknown;
}

bool FbxThread::SetPriority(FbxThreadPriority priority) {
    const bool isLevel = priority >= kPriorityIdle && priority <= kPriorityTimeCritical;
    return isLevel && thread.joinable() && platform::SetThreadPriority(systemId, priority);
}

FbxThread::ExitCode FbxThread::GetExitCode() const {
    if (!thread.joinable()) return kNoThread;
    return ended ? kEnded : kRunning;
}

void FbxSpinFreeList::Push(void* block) {
    lock.Lock();
    void* const next = head;
    std::memcpy(block, &next, sizeof next);
    head = block;
    lock.Unlock();
}

void* FbxSpinFreeList::Pop() {
    if (!head) return nullptr;
    lock.Lock();
    void* const block = head;
    if (block) {
        void* next = nullptr;
        std::memcpy(&next, block, sizeof next);
        head = next;
    }
    lock.Unlock();
    return block;
}

}  // namespace fbxkit
