#include "fbxkit/fileio/motion/bvh_file.h"

#include <algorithm>
#include <cmath>

namespace fbxkit {

bool FbxBvhFile::Prescan() {
    for (bool hasLine = Rewind(); hasLine; hasLine = NextToken()) {
        if (ReadKeyword("MOTION")) return NextToken() && ReadMotionHeader();
    }
    return false;
}

bool FbxBvhFile::ReadHierarchy() {
    joints.clear();
    Rewind();
    while (ReadKeyword("HIERARCHY")) {
        if (!NextToken() || !ReadJoints() || !NextToken()) return false;
    }
    return !joints.empty() && ReadKeyword("MOTION") && NextToken() && ReadMotionHeader();
}

// Joints

bool FbxBvhFile::ReadJoints() {
    enum { kJoint, kEndSite, kEnd };
    constexpr std::string_view kBlockKeywords[] = {"JOINT", "End Site", "}"};

    joints.clear();
    channelTotal = 0;
    if (!ReadKeyword("ROOT") || !BeginJoint(-1)) return false;
    int current = 0;
    while (NextToken()) {
        switch (MatchKeyword(kBlockKeywords)) {
            case kJoint:
                if (!BeginJoint(current)) return false;
                current = static_cast<int>(joints.size()) - 1;
                break;
            case kEndSite:
                if (!ReadEndSite(current)) return false;
                break;
            case kEnd:
                current = joints[current].parent;
                if (current < 0) return true;
                break;
            default:
                return false;
        }
    }
    return false;
}

/// Reads a joint from its name to its channels. Its children follow.
bool FbxBvhFile::BeginJoint(int parent) {
    constexpr std::size_t kLongestName = 127;  // end sites repeat it
    const std::string_view name = ReadRest().substr(0, kLongestName);
    if (name.empty()) return false;
    FbxBvhJoint& joint = AddJoint(name, parent);
    return NextToken() && ReadKeyword("{") && NextToken() && ReadOffset(joint) && NextToken() &&
           ReadChannels(joint);
}

/// Reads an end site. Some files have a line without meaning in place of its block.
bool FbxBvhFile::ReadEndSite(int parent) {
    FbxBvhJoint& above = joints[parent];
    FbxUtf8String name = FbxUtf8StringConcat(above.name, "_End");
    if (++above.endSiteCount > 1) name = FbxUtf8StringConcat(name, above.endSiteCount);
    FbxBvhJoint& joint = AddJoint(name, parent);
    joint.isEndSite = true;
    if (!NextToken()) return false;
    return !ReadKeyword("{") || (NextToken() && ReadOffset(joint) && NextToken() && ReadKeyword("}"));
}

FbxBvhJoint& FbxBvhFile::AddJoint(std::string_view name, int parent) {
    const int index = static_cast<int>(joints.size());
    FbxBvhJoint& joint = joints.emplace_back();
    joint.name = name;
    joint.parent = parent;
    if (parent >= 0) {
        FbxBvhJoint& above = joints[parent];
        ++above.childCount;
        above.lastChild = index;
    }
    return joint;
}

bool FbxBvhFile::ReadOffset(FbxBvhJoint& joint) {
    return ReadKeyword("OFFSET") && ReadVec3(joint.offset);
}

bool FbxBvhFile::ReadChannels(FbxBvhJoint& joint) {
    constexpr std::string_view kChannels[] = {"Xposition", "Yposition", "Zposition",
                                              "Xrotation", "Yrotation", "Zrotation"};
    std::int32_t count;
    if (!ReadKeyword("CHANNELS") || !ReadInt(count)) return false;
    if (count < 0 || count > FbxBvhJoint::kChannelCount) return false;
    for (; joint.channelCount < count; ++joint.channelCount) {
        const int channel = MatchKeyword(kChannels);
        if (channel < 0) return false;
        joint.channels[joint.channelCount] = static_cast<std::uint8_t>(channel);
    }
    channelTotal += static_cast<std::size_t>(count);
    return true;
}

// Frames

bool FbxBvhFile::ReadMotionHeader() {
    double frameTime;
    if (!ReadKeyword("Frames:") || !ReadInt(frameCount) || !NextToken()) return false;
    if (!ReadKeyword("Frame Time:") || !ReadDouble(frameTime)) return false;
    frameCount = std::max(frameCount, 0);

    frameRate = 1 / frameTime;
    if (!(frameRate > 0) || !std::isfinite(frameRate)) {
        frameRate = 0;
        return true;
    }
    // Files cut off decimals: 0.0333333 stands for 30 frames a second.
    constexpr double kRounding = 0.01;
    const double wholeRate = std::ceil(frameRate - 0.5);
    if (std::fabs(wholeRate - frameRate) <= frameRate * kRounding) frameRate = wholeRate;
    return true;
}

bool FbxBvhFile::ReadFrames(Vector<double>& values) {
    constexpr std::size_t kShortestValue = 2;  // a digit and what separates it from the next
    const auto count = static_cast<std::size_t>(frameCount);
    values.clear();
    values.reserve(std::min(count * channelTotal, GetBytesLeft() / kShortestValue + channelTotal));
    for (std::size_t frame = 0; frame < count; ++frame) {
        if (!NextToken()) return false;
        for (std::size_t i = 0; i < channelTotal; ++i) {
            double value;
            if (!ReadCoordinate(value)) {
                values.resize(frame * channelTotal);
                return false;
            }
            values.push_back(value);
        }
    }
    return true;
}

}  // namespace fbxkit
