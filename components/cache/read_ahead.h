#pragma once

#include <algorithm>
#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <optional>

#include "components/cache/cache.h"
#include "fbxkit/foundation/threads.h"

namespace fbxkit {

/// Loads the samples that a player of a cache needs next, on a thread of its own. The cache has to outlive
/// the object, and its samples are only evaluated meanwhile: nobody adds any.
class awCacheReadAhead {
public:
    /// Looks ahead as many samples of each channel as told, but at least three.
    explicit awCacheReadAhead(awCache& cache, int sampleCount = 3);
    /// Waits for the sample that is being loaded.
    ~awCacheReadAhead();

    /// Tells the time that is shown now. Loading goes on from there.
    void Request(std::int32_t time);
    /// Waits until all samples for the last request are loaded.
    void Wait();

private:
    void Run();
    void LoadFrom(std::int32_t time);
    bool IsOutdated();

    awCache& cache;
    awCacheFileIffIO file;  // of the thread
    const int sampleCount;
    std::mutex lock;
    std::condition_variable changed;
    std::optional<std::int32_t> request;
    bool isLoading = false;
    bool isEnding = false;
    FbxThread thread;  // the last member: it uses the others
};

}  // namespace fbxkit
