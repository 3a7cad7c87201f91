#pragma once

#include <memory>
#include <mutex>
#include <span>

#include "components/cache/channel_file.h"
#include "components/cache/description.h"
#include "fbxkit/foundation/balanced_tree_map.h"

namespace fbxkit {

/// A channel cache: animated values, such as the points of a mesh, in files beside a description. There is
/// one file for all times, or one for each frame.
class awCache {
public:
    /// Reads the description at the path. False when it can't be read, or when a cache of one file lacks that
    /// file.
    bool OpenForRead(std::string_view path);

    /// The channels of the cache, each with a name of its own.
    std::span<const awCacheChannel> GetChannels() const { return description.channels; }
    /// The index of the channel with this name; -1 when there is none.
    std::int32_t GetChannelIndex(std::string_view name) const;
    /// The times in ticks at which a channel has samples; none for a channel that is sampled regularly. The
    /// first call looks into all files.
    std::span<const std::int32_t> GetSampleTimes(std::int32_t channel);

    // Samples. Those that were read or added stay in memory.

    /// Finds the values of a channel at a time. Between two samples they are interpolated, before the first
    /// and after the last they are those of that sample. False when there are none.
    bool Evaluate(std::int32_t channel, std::int32_t time, awCacheValues& values) {
        return Evaluate(channel, time, description.channels[channel].GetInterpolation(), values);
    }
    bool Evaluate(std::int32_t channel, std::int32_t time, awCacheChannel::Interpolation interpolation,
                  awCacheValues& values);
    /// Adds a sample, in memory only, or replaces the one at this time.
    void AddSample(std::int32_t channel, std::int32_t time, awCacheValues values);
    /// The sample of a channel at exactly this time, from memory or else through the caller's own file. Null
    /// when there is none. Several threads may call this, each with its file.
    std::shared_ptr<const awCacheValues> LoadSample(std::int32_t channel, std::int32_t time,
                                                    awCacheFileIffIO& file);
    /// Takes all samples out of memory. Those that were added are gone.
    void DropSamples();

private:
    void KeepFirstOfEachName();
    std::string_view GetDataFileExtension() const;
    FbxUtf8String BuildDataFileName() const;
    FbxUtf8String BuildFrameFileName(std::int32_t time) const;
    void LoadAllChannels();
    Vector<std::int32_t> ListFrameTimes() const;
    void AddSampleTime(std::int32_t time, awCacheFileIffIO& file);
    void LoadSampleTimes();
    bool FindSample(std::int32_t time, awCacheFileIffIO& file) const;
    std::shared_ptr<const awCacheValues> FindInMemory(std::int32_t channel, std::int32_t time);

    FbxUtf8String stem;  // of the names of all its files
    FbxAwCacheXmlDescription description;
    Vector<awCacheChannel> channelsOfFile;  // without the times of samples
    HashMap<FbxUtf8String, std::int32_t> channelsByName;
    bool hasSampleTimes = false;
    awCacheFileIffIO dataFile;  // that the samples are read from

    std::mutex samplesLock;
    FbxBalancedTreeMap<std::pair<std::int32_t, std::int32_t>, std::shared_ptr<const awCacheValues>>
        samples;  // by channel and time
};

}  // namespace fbxkit
