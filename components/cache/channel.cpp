#include "components/cache/channel.h"

#include <algorithm>

namespace fbxkit {

std::int64_t awCacheChannel::GetSampleCount() const {
    if (!isRegular) return std::ssize(sampleTimes);
    if (!HasSamples()) return 0;
    return rate > 0 ? (std::int64_t{end} - start) / rate + 1 : 1;
}

std::int32_t awCacheChannel::GetSampleTime(std::int64_t sample) const {
    return isRegular ? static_cast<std::int32_t>(start + sample * rate) : sampleTimes[sample];
}

std::optional<std::int32_t> awCacheChannel::FindSampleBefore(std::int64_t time) const {
    if (isRegular) {
        if (!HasSamples() || time < start) return std::nullopt;
        const std::int64_t distance = std::min<std::int64_t>(time, end) - start;
        return static_cast<std::int32_t>(rate > 0 ? start + distance / rate * rate : start);
    }
    const auto next = std::ranges::upper_bound(sampleTimes, time);
    return next == sampleTimes.begin() ? std::nullopt : std::optional(next[-1]);
}

std::optional<std::int32_t> awCacheChannel::FindSampleAfter(std::int64_t time) const {
    if (isRegular) {
        if (!HasSamples() || time <= start) return HasSamples() ? std::optional(start) : std::nullopt;
        const std::optional<std::int32_t> before = FindSampleBefore(time - 1);
        const std::int64_t next = std::int64_t{*before} + rate;
        return rate > 0 && next <= end ? std::optional(static_cast<std::int32_t>(next)) : std::nullopt;
    }
    const auto next = std::ranges::lower_bound(sampleTimes, time);
    return next == sampleTimes.end() ? std::nullopt : std::optional(*next);
}

/// Adds a time to a regular channel. False when the channel can't stay regular with it.
bool awCacheChannel::TakeRegularTime(std::int32_t time) {
    const std::int64_t before = std::int64_t{start} - time, after = std::int64_t{time} - end;
    if (!HasSamples()) {
        start = end = time;
        rate = 0;
    } else if (before <= 0 && after <= 0) {
        return before == 0 || (rate > 0 && before % rate == 0);
    } else if (const std::int64_t step = std::max(before, after);
               (start == end && step <= INT32_MAX) || step == rate) {
        rate = static_cast<std::int32_t>(step);
        (before > 0 ? start : end) = time;
    } else {
        return false;
    }
    return true;
}

void awCacheChannel::BecomeIrregular() {
    // A description can give far more times than any cache has samples.
    constexpr std::int64_t kMostSamples = 1 << 24;
    Vector<std::int32_t> times(std::min(GetSampleCount(), kMostSamples));
    for (std::size_t i = 0; i < times.size(); ++i) times[i] = GetSampleTime(i);
    sampleTimes = std::move(times);
    isRegular = false;
}

void awCacheChannel::AddSampleTime(std::int32_t time) {
    if (isRegular) {
        if (TakeRegularTime(time)) return;
        BecomeIrregular();
    }
    const auto next = std::ranges::lower_bound(sampleTimes, time);
    if (next == sampleTimes.end() || *next != time) sampleTimes.insert(next, time);
    start = sampleTimes.front();
    end = sampleTimes.back();
}

}  // namespace fbxkit
