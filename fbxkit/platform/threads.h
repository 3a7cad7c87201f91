#pragma once

#include <cstdint>

/// What the standard library can't do with a thread. A thread is named by the number it
/// gets from `CurrentThreadId`.
namespace fbxkit::platform {

std::uint64_t CurrentThreadId();

/// Seven levels: 1 idle, 4 normal, 7 time-critical. 0 when the system gives another one.
int GetThreadPriority(std::uint64_t thread);
bool SetThreadPriority(std::uint64_t thread, int level);

/// False where the system can't stop a running thread from outside.
bool SuspendThread(std::uint64_t thread);
bool ResumeThread(std::uint64_t thread);

}  // namespace fbxkit::platform
