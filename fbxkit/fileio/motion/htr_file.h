#pragma once

#include <cstdint>
#include <string_view>

#include "fbxkit/fileio/motion/motion_text_file.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/mathematics/rotation_order.h"
#include "fbxkit/mathematics/transform_matrix.h"

namespace fbxkit {

struct FbxHtrSegment {
    FbxUtf8String name;
    FbxUtf8String parentName;
    int parent = -1;  // an index; the root has none
    bool hasChildren = false;
    // The base position below the parent.
    FbxVec4 translation{0, 0, 0, 0};
    FbxTransformMatrix rotation;
};

/// An HTR file: what it measures in, the segments of a skeleton, their base positions, and then, segment by
/// segment, the frames.
class FbxHtrFile : public FbxMotionTextFile {
public:
    FbxHtrFile() : FbxMotionTextFile(" \t\r\n", '#', "HTR") {}

    /// Reads only the header. False when the file has none or a damaged one.
    bool Prescan();
    /// Reads everything in front of the frames. False when the file is damaged.
    bool ReadSections();
    const Vector<FbxHtrSegment>& GetSegments() const { return segments; }

    std::int32_t GetFrameCount() const { return frameCount; }
    /// Frames a second.
    double GetFrameRate() const { return frameRate; }

    /// Reads the title of a list of frames. Answers the index of the segment that the frames belong to, or -1
    /// for an unknown name.
    int ReadFrameTitle();
    /// How a segment lies relative to its base position.
    struct Frame {
        FbxVec4 translation;
        FbxTransformMatrix rotation;
    };
    /// Reads the next frame of the segment. False when that is damaged.
    bool ReadFrame(Frame& frame);

private:
    bool ReadHeader();
    bool ReadHeaderLine();
    bool ReadHierarchy();
    bool ReadBasePositions();
    /// Finds the parent of each segment. False when the segments don't make one tree.
    bool ConnectSegments();
    bool ReadPose(FbxVec4& translation, FbxTransformMatrix& rotation, std::string_view subject);

    std::int32_t segmentCount = 0;
    std::int32_t frameCount = 0;
    double frameRate = 60;
    FbxRotationOrderValue rotationOrder;
    double lengthFactor = 0.1;  // centimetres in the file's unit
    double angleFactor = 1;     // degrees in the file's unit
    double scaleFactor = 1;

    Vector<FbxHtrSegment> segments;
    HashMap<std::string_view, int> indices;
};

}  // namespace fbxkit
