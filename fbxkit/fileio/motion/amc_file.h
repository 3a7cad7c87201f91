#pragma once

#include <cstdint>
#include <span>

#include "fbxkit/fileio/motion/asf_skeleton.h"
#include "fbxkit/fileio/motion/motion_text_file.h"
#include "fbxkit/fileio/sampled_curves.h"

namespace fbxkit {

/// How a bone moves: a value for each frame in which the file names it.
struct FbxAmcBoneMotion {
    Vector<std::int64_t> frames;  // in order; the first frame of a motion is 0
    FbxVectorSamples translation;
    FbxVectorSamples rotation;
};

/// An AMC file: frame by frame, the values of the bones of an ASF skeleton.
class FbxAmcFile : public FbxMotionTextFile {
public:
    FbxAmcFile() : FbxMotionTextFile(" \t, ()\r\n", '#', "AMC") {}

    /// Reads the header and counts the frames. False when the header is damaged.
    bool Prescan();
    /// Reads the header and the frames, at most as many as the limit says; 0 is no limit. False when the file
    /// is damaged, doesn't fit the skeleton, or has no frames.
    bool Read(const FbxAsfSkeleton& skeleton, const FbxAsfPoseOptions& options, std::int32_t frameLimit);

    /// How each bone of the skeleton moves, in the order of the bones.
    std::span<const FbxAmcBoneMotion> GetMotions() const { return motions; }
    std::int32_t GetFrameCount() const { return frameCount; }

    struct Header {
        double sampleRate = 0;  // frames a second; 0 when the file doesn't tell
        std::int32_t firstFrame = 0;
        std::int32_t lastFrame = -1;  // before the first when the file doesn't tell

        bool HasFrameRange() const { return firstFrame <= lastFrame; }
    };
    const Header& GetHeader() const { return header; }

private:
    void Restart();
    bool ReadHeaderLine();
    bool ReadFrame(const FbxAsfSkeleton& skeleton, const FbxAsfPoseOptions& options);
    static void AddPose(const FbxAsfSkeleton& skeleton, const FbxAsfBone& bone,
                        const FbxAsfPoseOptions& options, std::span<const double> values,
                        FbxAmcBoneMotion& motion);

    Header header;
    std::int32_t frameCount = 0;
    HashMap<std::string_view, int> boneIndices;
    Vector<FbxAmcBoneMotion> motions;
};

}  // namespace fbxkit
