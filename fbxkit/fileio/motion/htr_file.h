#pragma once

#include <cstdint>
#include <string_view>

#include "fbxkit/fileio/motion/motion_text_file.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/mathematics/transform_matrix.h"
#include "fbxkit/scene/rotation_order.h"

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
    FbxHtrFile() : FbxMotionTextFile(" \t\r\n", '#') {}

    /// Only reads the header.
    bool Prescan();
    /// Everything in front of the frames.
    bool ReadSections();
    const Vector<FbxHtrSegment>& GetSegments() const { return segments; }

    std::int32_t GetFrameCount() const { return frameCount; }
    double GetFrameRate() const { return frameRate; }

    /// The segment whose frames come next; -1 when there is none of that name.
    int ReadFrameTitle();
    struct Frame {
        FbxVec4 translation;
        FbxTransformMatrix rotation;
    };
    bool ReadFrame(Frame& frame);

private:
    bool ReadHeader();
    bool ReadHeaderLine();
    bool ReadHierarchy();
    bool ReadBasePositions();
    /// False when the segments don't make one tree.
    bool ConnectSegments();
    bool ReadPose(FbxVec4& translation, FbxTransformMatrix& rotation);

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
