#pragma once

#include <cstdint>
#include <string_view>

#include "fbxkit/fileio/motion/motion_text_file.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

struct FbxBvhJoint {
    /// What a number of a frame can be: one of three positions or, from kXRotation on, one of three
    /// rotations.
    enum Channel : std::uint8_t { kXPosition, kXRotation = 3, kChannelCount = 6 };

    FbxUtf8String name;
    int parent = -1;  // an index, smaller than the joint's own
    bool isEndSite = false;
    FbxVec4 offset{0, 0, 0, 0};                 // from the parent
    std::uint8_t channels[kChannelCount] = {};  // in the order of their values in each frame
    int channelCount = 0;

    int childCount = 0;
    int lastChild = -1;
    int endSiteCount = 0;
};

/// A BVH file: a tree of joints, then a line of numbers for each frame.
class FbxBvhFile : public FbxMotionTextFile {
public:
    FbxBvhFile() : FbxMotionTextFile(" \t\r\n") {}

    /// Reads only how many frames the file has and how fast they follow each other. False when it doesn't
    /// tell.
    bool Prescan();
    /// Reads everything in front of the frames. False when the file is damaged.
    bool ReadHierarchy();
    /// Reads the frames behind the hierarchy: for each of them, the values of all channels of all joints.
    /// False at a damaged frame; the values of the frames in front of that are kept.
    bool ReadFrames(Vector<double>& values);

    /// The joints, parents before their children.
    const Vector<FbxBvhJoint>& GetJoints() const { return joints; }
    /// How many values a frame has.
    std::size_t GetChannelTotal() const { return channelTotal; }
    std::int32_t GetFrameCount() const { return frameCount; }
    /// Frames a second; 0 when the file doesn't tell.
    double GetFrameRate() const { return frameRate; }

private:
    bool ReadJoints();
    bool BeginJoint(int parent);
    bool ReadEndSite(int parent);
    bool ReadOffset(FbxBvhJoint& joint);
    bool ReadChannels(FbxBvhJoint& joint);
    FbxBvhJoint& AddJoint(std::string_view name, int parent);
    bool ReadMotionHeader();

    Vector<FbxBvhJoint> joints;
    std::size_t channelTotal = 0;
    std::int32_t frameCount = 0;
    double frameRate = 0;
};

}  // namespace fbxkit
