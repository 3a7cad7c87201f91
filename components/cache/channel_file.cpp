#include "components/cache/channel_file.h"

namespace fbxkit {

/// Checks that the file begins with a header, which states a version, a start and an end.
bool awCacheFileIffIO::Open(std::string_view path) {
    if (!file.Open(path) || file.EnterGroup() != "CACH") return false;
    file.NextChunk();
    std::int32_t time;
    for (const awIffTag tag : {awIffTag("STIM"), awIffTag("ETIM")}) {
        if (file.NextChunk() != tag || !file.ReadNumber(time)) return false;
    }
    return true;
}

bool awCacheFileIffIO::FindNextTimeGroup() {
    awIffTag type;
    do {
        file.LeaveGroup();
        type = file.EnterGroup();
    } while (type && type != "MYCH");
    return type == "MYCH";
}

bool awCacheFileIffIO::ReadTime(std::int32_t& time) {
    return file.NextChunk() == "TIME" && file.ReadNumber(time);
}

bool awCacheFileIffIO::ReadChannelName(FbxUtf8String& name) {
    awIffTag tag;
    do {
        tag = file.NextChunk();
    } while (tag && tag != "CHNM");
    if (tag) name = file.ReadText();
    return static_cast<bool>(tag);
}

}  // namespace fbxkit
