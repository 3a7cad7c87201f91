#pragma once

#include "components/cache/iff_file.h"

namespace fbxkit {

/// A file with samples of a channel cache: a group for each time, in which each channel that has a sample
/// then is named. The samples themselves aren't read.
class awCacheFileIffIO {
public:
    /// False for other files.
    bool Open(std::string_view path);

    /// Goes into the next group; it may still be in the one before.
    bool FindNextTimeGroup();
    /// What the group begins with, in a file for all frames.
    bool ReadTime(std::int32_t& time);
    /// The next one in the group. False after the last.
    bool ReadChannelName(FbxUtf8String& name);

private:
    awIffFile file;
};

}  // namespace fbxkit
