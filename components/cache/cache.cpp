#include "components/cache/cache.h"

#include <algorithm>
#include <cmath>

#include "components/cache/file_services.h"
#include "fbxkit/foundation/numbers.h"
#include "fbxkit/foundation/path.h"

namespace fbxkit {
namespace {

constexpr std::string_view kFrame = "Frame", kTick = "Tick";

void SortWithoutRepeats(Vector<std::int32_t>& times) {
    std::ranges::sort(times);
    times.erase(std::unique(times.begin(), times.end()), times.end());
}

std::shared_ptr<const awCacheValues> Share(awCacheValues&& values) {
    return std::allocate_shared<awCacheValues>(Allocator<awCacheValues>(), std::move(values));
}

/// Samples around a time, with the parts that they have in the value at that time.
struct WeightedSample {
    std::shared_ptr<const awCacheValues> values;
    double time;
    double weight = 1;
};

/// Puts a curve of the lowest degree through all samples.
void SetWeights(std::span<WeightedSample> samples, double time) {
    for (WeightedSample& sample : samples) {
        for (const WeightedSample& other : samples) {
            if (other.time != sample.time) sample.weight *= (time - other.time) / (sample.time - other.time);
        }
    }
}

/// Whether each sample has as many numbers as the first, of the same kind.
bool AreAlike(std::span<const WeightedSample> samples) {
    const auto getLength = [](const awCacheValues& values) {
        return std::visit([](const auto& numbers) { return numbers.size(); }, values);
    };
    const awCacheValues& first = *samples.front().values;
    return std::ranges::all_of(samples, [&](const WeightedSample& sample) {
        return sample.values->index() == first.index() && getLength(*sample.values) == getLength(first);
    });
}

awCacheValues AddUp(std::span<const WeightedSample> samples) {
    awCacheValues result = *samples.front().values;
    std::visit(
        [&]<class Number>(Vector<Number>& numbers) {
            for (std::size_t i = 0; i < numbers.size(); ++i) {
                double sum = 0;
                for (const WeightedSample& sample : samples)
                    sum += sample.weight * std::get<Vector<Number>>(*sample.values)[i];
                numbers[i] = FbxCastNumber<Number>(std::integral<Number> ? std::round(sum) : sum);
            }
        },
        result);
    return result;
}

}  // namespace

bool awCache::OpenForRead(std::string_view path) {
    stem = FbxPathChangeExtension(FbxPathGetFull(path), "");
    if (!description.Read(path)) return false;
    KeepFirstOfEachName();
    channelsOfFile = description.channels;
    return description.type == FbxAwCacheXmlDescription::CacheType::kOneFilePerFrame ||
           awCacheFileIffIO().Open(BuildDataFileName());
}

void awCache::KeepFirstOfEachName() {
    std::erase_if(description.channels, [this](const awCacheChannel& channel) {
        return !channelsByName.emplace(channel.name, static_cast<std::int32_t>(channelsByName.size())).second;
    });
}

std::int32_t awCache::GetChannelIndex(std::string_view name) const {
    const auto found = channelsByName.find(name);
    return found == channelsByName.end() ? -1 : found->second;
}

std::string_view awCache::GetDataFileExtension() const {
    return description.format == "mcx" ? ".mcx" : ".mc";
}

FbxUtf8String awCache::BuildDataFileName() const {
    return stem + GetDataFileExtension();
}

/// The name of the file for one time: "bodyFrame10.mc", and "bodyFrame10Tick125.mc" between two frames.
FbxUtf8String awCache::BuildFrameFileName(std::int32_t time) const {
    const std::int32_t tick = time % description.ticksPerFrame;
    FbxUtf8String name = FbxUtf8StringConcat(stem, kFrame, time / description.ticksPerFrame);
    if (tick > 0) name = FbxUtf8StringConcat(name, kTick, tick);
    return name + GetDataFileExtension();
}

// Sample times

std::span<const std::int32_t> awCache::GetSampleTimes(std::int32_t channel) {
    LoadSampleTimes();
    return description.channels[channel].sampleTimes;
}

void awCache::LoadSampleTimes() {
    if (!hasSampleTimes) LoadAllChannels();
    hasSampleTimes = true;
}

void awCache::LoadAllChannels() {
    awCacheFileIffIO file;
    if (description.type == FbxAwCacheXmlDescription::CacheType::kOneFilePerFrame) {
        for (const std::int32_t time : ListFrameTimes()) {
            if (file.Open(BuildFrameFileName(time)) && file.FindNextTimeGroup()) AddSampleTime(time, file);
        }
    } else if (file.Open(BuildDataFileName())) {
        std::int32_t time;
        while (file.FindNextTimeGroup() && file.ReadTime(time)) AddSampleTime(time, file);
    }
    for (awCacheChannel& channel : description.channels) {
        SortWithoutRepeats(channel.sampleTimes);
        if (channel.sampleTimes.empty()) continue;
        channel.start = channel.sampleTimes.front();
        channel.end = channel.sampleTimes.back();
    }
}

/// The times within those of the channels at which there may be a file.
Vector<std::int32_t> awCache::ListFrameTimes() const {
    Vector<std::int32_t> times;
    Vector<FbxUtf8String> entries;
    if (description.channels.empty()) return times;
    awFileServices::Get().OpenFile(FbxPathGetFolder(stem)).List(entries);
    const std::int32_t first = std::ranges::min(description.channels, {}, &awCacheChannel::start).start;
    const std::int32_t last = std::ranges::max(description.channels, {}, &awCacheChannel::end).end;
    const FbxUtf8String prefix = FbxPathGetFileName(stem) + kFrame;
    for (const std::string_view name : entries) {
        if (!name.starts_with(prefix)) continue;
        const std::string_view frame = name.substr(prefix.GetLength());
        const std::size_t mark = frame.find(kTick);
        const std::string_view tick = mark == frame.npos ? "" : frame.substr(mark + kTick.size());
        const std::int64_t time =
            std::int64_t{FbxNumberFromText<std::int32_t>(frame)} * description.ticksPerFrame +
            FbxNumberFromText<std::int32_t>(tick);
        if (time >= first && time <= last) times.push_back(static_cast<std::int32_t>(time));
    }
    SortWithoutRepeats(times);
    return times;
}

/// Adds a time to all channels that the file names at this time.
void awCache::AddSampleTime(std::int32_t time, awCacheFileIffIO& file) {
    FbxUtf8String name;
    while (file.ReadChannelName(name)) {
        const std::int32_t channel = GetChannelIndex(name);
        if (channel < 0 || description.channels[channel].isRegular) continue;
        description.channels[channel].sampleTimes.push_back(time);
    }
}

// Samples

std::shared_ptr<const awCacheValues> awCache::FindInMemory(std::int32_t channel, std::int32_t time) {
    const std::lock_guard lock(samplesLock);
    const auto* const found = samples.Find(std::pair(channel, time));
    return found ? *found : nullptr;
}

/// Goes into the group of a time in one of the files.
bool awCache::FindSample(std::int32_t time, awCacheFileIffIO& file) const {
    if (description.type == FbxAwCacheXmlDescription::CacheType::kOneFilePerFrame)
        return file.Open(BuildFrameFileName(time)) && file.FindNextTimeGroup();
    return (file.IsOpen() || file.Open(BuildDataFileName())) && file.FindTimeGroup(time);
}

/// Reads the samples of all channels at the time: who needs one mostly needs the others next.
std::shared_ptr<const awCacheValues> awCache::LoadSample(std::int32_t channel, std::int32_t time,
                                                         awCacheFileIffIO& file) {
    if (std::shared_ptr<const awCacheValues> known = FindInMemory(channel, time)) return known;
    if (!FindSample(time, file)) return nullptr;
    FbxUtf8String name;
    while (file.ReadChannelName(name)) {
        const std::int32_t found = GetChannelIndex(name);
        awCacheValues values;
        if (found < 0 || !file.ReadValues(description.channels[found].dataType, values)) continue;
        const std::lock_guard lock(samplesLock);
        samples.InsertUnique({found, time}, Share(std::move(values)));
    }
    return FindInMemory(channel, time);
}

void awCache::AddSample(std::int32_t channel, std::int32_t time, awCacheValues values) {
    LoadSampleTimes();
    description.channels[channel].AddSampleTime(time);
    const std::lock_guard lock(samplesLock);
    samples.FindOrInsert({channel, time}) = Share(std::move(values));
}

void awCache::DropSamples() {
    description.channels = channelsOfFile;
    hasSampleTimes = false;
    const std::lock_guard lock(samplesLock);
    samples.Clear();
}

bool awCache::Evaluate(std::int32_t channel, std::int32_t time, awCacheChannel::Interpolation interpolation,
                       awCacheValues& values) {
    using enum awCacheChannel::Interpolation;
    const awCacheChannel& times = description.channels[channel];
    if (!times.isRegular) LoadSampleTimes();
    std::optional<std::int32_t> before = times.FindSampleBefore(time), after = times.FindSampleAfter(time);
    if (!before || interpolation == kAfter) before = after ? after : before;
    if (!after || interpolation == kBefore) after = before;

    Vector<WeightedSample> around;
    const auto add = [&](std::optional<std::int32_t> sampleTime) {
        if (!sampleTime) return;
        if (auto sample = LoadSample(channel, *sampleTime, dataFile))
            around.push_back({std::move(sample), static_cast<double>(*sampleTime)});
    };
    add(before);
    if (before != after) add(after);
    if (before != after && interpolation == kCubic) {
        add(times.FindSampleBefore(std::int64_t{*before} - 1));
        add(times.FindSampleAfter(std::int64_t{*after} + 1));
    }
    if (around.empty()) return false;
    if (AreAlike(around)) {
        SetWeights(around, time);
        values = AddUp(around);
    } else {
        values = *around.front().values;
    }
    return true;
}

}  // namespace fbxkit
