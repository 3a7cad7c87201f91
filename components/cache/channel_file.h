#pragma once

#include "components/cache/iff_file.h"

namespace fbxkit {

/// A file with samples of a channel cache: one group for each time, which names the channels that have a
/// sample then. The samples themselves aren't read.
class awCacheFileIffIO {
public:
    /// Opens a file. False when it is no such file.
    bool Open(std::string_view path);

    /// Goes into the next group, also from inside the one before. False after the last group.
    bool FindNextTimeGroup();
    /// Reads the time at the start of a group. Only a file for all frames has one there.
    bool ReadTime(std::int32_t& time);
    /// Reads the name of the next channel in the group. False after the last.
    bool ReadChannelName(FbxUtf8String& name);

private:
    awIffFile file;
};

}  // namespace fbxkit
