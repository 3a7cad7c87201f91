#pragma once

#include <cstdint>
#include <string_view>

#include "fbxkit/fileio/motion/motion_text_file.h"
#include "fbxkit/foundation/time_value.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

class FbxAnimCurveNode;
class FbxAnimLayer;
class FbxNode;
class FbxScene;

struct FbxBvhJoint {
    /// The first three are positions, then come rotations.
    enum Channel : std::uint8_t { kXPosition, kXRotation = 3, kChannelCount = 6 };

    FbxUtf8String name;
    int parent = -1;  // an index, smaller than the joint's own
    bool isEndSite = false;
    FbxVec4 offset{0, 0, 0, 0};
    std::uint8_t channels[kChannelCount] = {};  // in the order of their values in each frame
    int channelCount = 0;

    /// The only child, if there is just one.
    int childCount = 0;
    int lastChild = -1;
    int endSiteCount = 0;

    FbxNode* node = nullptr;
    FbxAnimCurveNode* translation = nullptr;
    FbxAnimCurveNode* rotation = nullptr;
};

/// A BVH file: a tree of joints, then a line of numbers for each frame.
class FbxBvhFile : public FbxMotionTextFile {
public:
    FbxBvhFile() : FbxMotionTextFile(" \t\r\n") {}

    /// Only reads how many frames there are and how fast.
    bool Prescan();

    // The steps of a read.

    bool ReadHierarchy();
    void BuildNodes(FbxScene& scene, FbxNode& parent, FbxAnimLayer& layer);
    /// Frames in front of a damaged one are kept.
    bool ReadMotion(FbxTimeValue start, FbxTimeValue period);

    std::int32_t GetFrameCount() const { return frameCount; }
    /// 0 when the file doesn't tell.
    double GetFrameRate() const { return frameRate; }

private:
    bool ReadJoints();
    bool BeginJoint(int parent);
    bool ReadEndSite(int parent);
    bool ReadOffset(FbxBvhJoint& joint);
    bool ReadChannels(FbxBvhJoint& joint);
    FbxBvhJoint& AddJoint(std::string_view name, int parent);
    bool ReadMotionHeader();

    bool ReadFrames(Vector<double>& values);
    void LimitJoint(const FbxBvhJoint& joint) const;

    Vector<FbxBvhJoint> joints;  // parents before their children
    std::size_t channelTotal = 0;
    std::int32_t frameCount = 0;
    double frameRate = 0;
};

}  // namespace fbxkit
