#include "components/cache/read_ahead.h"

namespace fbxkit {

awCacheReadAhead::awCacheReadAhead(awCache& cache, int sampleCount)
    : cache(cache),
      sampleCount(std::max(sampleCount, 3)),
      thread([](void* self) { static_cast<awCacheReadAhead*>(self)->Run(); }, this) {}

awCacheReadAhead::~awCacheReadAhead() {
    {
        const std::lock_guard guard(lock);
        isEnding = true;
    }
    changed.notify_all();
    thread.Finish();
}

void awCacheReadAhead::Request(std::int32_t time) {
    if (thread.GetExitCode() == FbxThread::kNoThread || cache.GetChannels().empty()) return;
    cache.GetSampleTimes(0);  // while the thread doesn't look at them yet
    {
        const std::lock_guard guard(lock);
        request = time;
    }
    changed.notify_all();
}

void awCacheReadAhead::Wait() {
    std::unique_lock guard(lock);
    changed.wait(guard, [this] { return !request && !isLoading; });
}

bool awCacheReadAhead::IsOutdated() {
    const std::lock_guard guard(lock);
    return request || isEnding;
}

void awCacheReadAhead::Run() {
    std::unique_lock guard(lock);
    while (true) {
        changed.wait(guard, [this] { return request || isEnding; });
        if (isEnding) return;
        const std::int32_t time = *request;
        request.reset();
        isLoading = true;
        guard.unlock();
        try {
            LoadFrom(time);
        } catch (const std::bad_alloc&) {
            // Who needs the sample now hears of it.
        }
        guard.lock();
        isLoading = false;
        changed.notify_all();
    }
}

void awCacheReadAhead::LoadFrom(std::int32_t time) {
    const std::span<const awCacheChannel> channels = cache.GetChannels();
    for (std::size_t i = 0; i < channels.size(); ++i) {
        std::optional<std::int32_t> next = channels[i].FindSampleAfter(time);
        for (int count = 0; next && count < sampleCount; ++count) {
            if (IsOutdated()) return;
            cache.LoadSample(static_cast<std::int32_t>(i), *next, file);
            next = channels[i].FindSampleAfter(std::int64_t{*next} + 1);
        }
    }
}

}  // namespace fbxkit
