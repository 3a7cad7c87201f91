#pragma once

#include <span>

#include "components/cache/description.h"

namespace fbxkit {

class awCacheFileIffIO;

/// Channels whose samples lie in files beside a description: one for all times, or one for each frame.
class awCache {
public:
    /// Reads the description. False also when a cache of one file lacks that file.
    bool OpenForRead(std::string_view path);

    /// Each has a name of its own.
    std::span<const awCacheChannel> GetChannels() const { return description.channels; }
    /// -1 when there is none of that name.
    std::int32_t GetChannelIndex(std::string_view name) const;
    /// When a channel that isn't sampled regularly has samples. The first call looks into all files.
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
