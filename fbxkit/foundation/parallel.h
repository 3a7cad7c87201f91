/// Work that several threads do together.
///
///     FbxShareWork(meshes.size(), bytes, [&](FbxSharedNumbers& numbers) {
///         MeshWriter writer;  // each thread has its own
///         while (const std::optional<std::size_t> i = numbers.Take()) writer.Write(meshes[*i]);
///     });
#pragma once

#include <atomic>
#include <cstddef>
#include <functional>
#include <optional>

namespace fbxkit {

/// The numbers from 0 up to a count, for threads to share out among themselves.
class FbxSharedNumbers {
public:
    explicit FbxSharedNumbers(std::size_t count) : count(count) {}

    /// The next number, which no other thread gets; none behind the last one.
    std::optional<std::size_t> Take() {
        const std::size_t number = next.fetch_add(1, std::memory_order_relaxed);
        return number < count ? std::optional(number) : std::nullopt;
    }
    /// Leaves no numbers for anybody.
    void TakeAll() { next.store(count, std::memory_order_relaxed); }

private:
    std::atomic<std::size_t> next = 0;
    const std::size_t count;
};

/// Calls `work` once on this thread and once on each of some others, and returns when all calls have. They
/// share the numbers below `count`. There are no more threads than processors and numbers, and little work,
/// by the bytes that it goes through, stays on this thread: the result must not depend on who takes which
/// number. When calls throw, the numbers end early and one of the exceptions is thrown on. What all of them
/// allocate counts for the limit of this thread (FbxAllocationLimit).
void FbxShareWork(std::size_t count, std::size_t bytes, const std::function<void(FbxSharedNumbers&)>& work);

}  // namespace fbxkit
