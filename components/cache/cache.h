#pragma once

#include <span>

#include "components/cache/description.h"

namespace fbxkit {

class awCacheFileIffIO;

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

private:
    void KeepFirstOfEachName();
    std::string_view GetDataFileExtension() const;
    FbxUtf8String BuildDataFileName() const;
    FbxUtf8String BuildFrameFileName(std::int32_t time) const;
    void LoadAllChannels();
    Vector<std::int32_t> ListFrameTimes() const;
    void AddSampleTime(std::int32_t time, awCacheFileIffIO& file);

    FbxUtf8String stem;  // of the names of all its files
    FbxAwCacheXmlDescription description;
    HashMap<FbxUtf8String, std::int32_t> channelsByName;
    Vector<Vector<std::int32_t>> sampleTimes;  // by channel; none until they are asked for
};

}  // namespace fbxkit
