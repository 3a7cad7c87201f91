#pragma once

#include <cstdint>

/// What the standard library can't do with a thread. A thread is named by the number it gets from
/// `CurrentThreadId`.
namespace fbxkit::platform {

std::uint64_t CurrentThreadId();

/// The priority of a thread in seven levels: 1 idle, 4 normal, 7 time-critical. 0 when the system answers
/// another one.
int GetThreadPriority(std::uint64_t thread);
bool SetThreadPriority(std::uint64_t thread, int level);

/// Stops a running thread from outside. False where the system can't do that.
bool SuspendThread(std::uint64_t thread);
bool ResumeThread(std::uint64_t thread);

}  // namespace fbxkit::platform
