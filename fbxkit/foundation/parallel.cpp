#include "fbxkit/foundation/parallel.h"

#include <algorithm>
#include <exception>
#include <mutex>
#include <system_error>
#include <thread>
#include <vector>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {
namespace {

/// The number of threads that are worth their start, this one included.
std::size_t CountThreads(std::size_t count, std::size_t bytes) {
    constexpr std::size_t kBytesWorthAThread = 8 << 20;
    const std::size_t most = std::min(count, bytes / kBytesWorthAThread);
    return most > 1 ? std::min<std::size_t>(most, std::thread::hardware_concurrency()) : 1;
}

}  // namespace

void FbxShareWork(std::size_t count, std::size_t bytes, const std::function<void(FbxSharedNumbers&)>& work) {
    FbxSharedNumbers numbers(count);
    std::mutex errorMutex;
    std::exception_ptr error;
    const auto run = [&, limit = FbxAllocationLimit::GetCurrent()] {
        FbxAllocationLimit::Join(limit);
        try {
            work(numbers);
        } catch (...) {
            numbers.TakeAll();
            const std::lock_guard lock(errorMutex);
            error = std::current_exception();
        }
    };
    {
        std::vector<std::jthread> others;
        const std::size_t threadCount = CountThreads(count, bytes);
        others.reserve(threadCount);
        try {
            while (others.size() + 1 < threadCount) others.emplace_back(run);
        } catch (const std::system_error&) {
            // The system has no more threads, so there are fewer.
        }
        run();
    }
    if (error) std::rethrow_exception(error);
}

}  // namespace fbxkit
