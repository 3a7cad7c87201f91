#pragma once

#include "components/cache/channel.h"
#include "components/cache/iff_file.h"
#include "components/cache/iff_writer.h"

namespace fbxkit {

/// What a file with samples states at its start. Times are in ticks.
struct awCacheFileHeader {
    FbxUtf8String version = "0.1";
    std::int32_t start = 0;
    std::int32_t end = 1;
};

/// A file with samples of a channel cache: one group for each time, with the channels that have a sample
/// then.
class awCacheFileIffIO {
public:
    /// Opens a file. False when it is no such file.
    bool Open(std::string_view path);
    bool IsOpen() const { return firstTimeGroup > 0; }
    const awCacheFileHeader& GetHeader() const { return header; }
    bool HasWideSizes() const { return file.HasWideSizes(); }

    /// Goes into the next group, also from inside the one before. False after the last group.
    bool FindNextTimeGroup();
    /// Goes into the group of a time, wherever it is. Only a file for all frames has groups with times.
    bool FindTimeGroup(std::int32_t time);
    /// Reads the time at the start of a group. Only a file for all frames has one there.
    bool ReadTime(std::int32_t& time);
    /// Reads the name of the next channel in the group. False after the last.
    bool ReadChannelName(FbxUtf8String& name);
    /// Goes to the sample of a channel that comes later in the group. False, at the end of the group, when
    /// there is none.
    bool FindChannel(std::string_view name);
    /// Reads the sample behind the name of a channel. False when there is none of this type.
    bool ReadValues(awCacheChannel::DataType type, awCacheValues& values);

private:
    awIffFile file;
    awCacheFileHeader header;
    std::int64_t firstTimeGroup = 0;
};

/// Writes a file that awCacheFileIffIO reads. After a failure nothing more is written.
class awCacheFileWriter {
public:
    /// Creates or replaces a file. It gets 64-bit sizes for the format "mcx", otherwise 32-bit sizes.
    bool Open(std::string_view path, std::string_view format, const awCacheFileHeader& header);
    /// Opens a file with samples to add groups. False when it is no such file.
    bool OpenToAppend(std::string_view path);
    /// Closes the file. False when a part of what was written isn't in it.
    bool Close() { return file.Close(); }

    /// Begins a group for the samples of a time.
    void BeginTimeGroup() { file.BeginGroup("MYCH"); }
    /// Writes the time of the group, before all samples. A file for a single frame has none.
    void WriteTime(std::int32_t time) { file.WriteNumber("TIME", time); }
    /// Writes the sample of a channel. False, and nothing written, for a type that files don't have or that
    /// has other numbers.
    bool WriteValues(std::string_view channel, awCacheChannel::DataType type, const awCacheValues& values);
    void EndTimeGroup() { file.EndGroup(); }

private:
    awIffWriter file;
};

}  // namespace fbxkit
