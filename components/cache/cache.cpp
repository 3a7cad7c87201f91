#include "components/cache/cache.h"

#include <algorithm>

#include "components/cache/channel_file.h"
#include "fbxkit/foundation/folder.h"
#include "fbxkit/foundation/numbers.h"
#include "fbxkit/foundation/path.h"

namespace fbxkit {
namespace {

constexpr std::string_view kFrame = "Frame", kTick = "Tick";

void SortWithoutRepeats(Vector<std::int32_t>& times) {
    std::ranges::sort(times);
    times.erase(std::unique(times.begin(), times.end()), times.end());
}

}  // namespace

bool awCache::OpenForRead(std::string_view path) {
    stem = FbxPathChangeExtension(FbxPathGetFull(path), "");
    if (!description.Read(path)) return false;
    KeepFirstOfEachName();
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
    if (sampleTimes.empty()) LoadAllChannels();
    return sampleTimes[channel];
}

void awCache::LoadAllChannels() {
    sampleTimes.resize(description.channels.size());
    awCacheFileIffIO file;
    if (description.type == FbxAwCacheXmlDescription::CacheType::kOneFilePerFrame) {
        for (const std::int32_t time : ListFrameTimes()) {
            if (file.Open(BuildFrameFileName(time)) && file.FindNextTimeGroup()) AddSampleTime(time, file);
        }
    } else if (file.Open(BuildDataFileName())) {
        std::int32_t time;
        while (file.FindNextTimeGroup() && file.ReadTime(time)) AddSampleTime(time, file);
    }
    for (Vector<std::int32_t>& times : sampleTimes) SortWithoutRepeats(times);
}

/// The times within those of the channels at which there may be a file.
Vector<std::int32_t> awCache::ListFrameTimes() const {
    Vector<std::int32_t> times;
    FbxFolderIterator entries;
    if (description.channels.empty() || !entries.Open(FbxPathGetFolder(stem))) return times;
    const std::int32_t first = std::ranges::min(description.channels, {}, &awCacheChannel::start).start;
    const std::int32_t last = std::ranges::max(description.channels, {}, &awCacheChannel::end).end;
    const FbxUtf8String prefix = FbxPathGetFileName(stem) + kFrame;
    do {
        const std::string_view name = entries.GetName();
        if (!name.starts_with(prefix)) continue;
        const std::string_view frame = name.substr(prefix.GetLength());
        const std::size_t mark = frame.find(kTick);
        const std::string_view tick = mark == frame.npos ? "" : frame.substr(mark + kTick.size());
        const std::int64_t time =
            std::int64_t{FbxNumberFromText<std::int32_t>(frame)} * description.ticksPerFrame +
            FbxNumberFromText<std::int32_t>(tick);
        if (time >= first && time <= last) times.push_back(static_cast<std::int32_t>(time));
    } while (entries.Next());
    SortWithoutRepeats(times);
    return times;
}

/// Adds a time to all channels that the file names at this time.
void awCache::AddSampleTime(std::int32_t time, awCacheFileIffIO& file) {
    FbxUtf8String name;
    while (file.ReadChannelName(name)) {
        const std::int32_t channel = GetChannelIndex(name);
        if (channel < 0 || description.channels[channel].isRegular) continue;
        sampleTimes[channel].push_back(time);
    }
}

}  // namespace fbxkit
