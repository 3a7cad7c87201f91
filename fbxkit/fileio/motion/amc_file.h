#pragma once

#include <cstdint>
#include <span>

#include "fbxkit/fileio/motion/asf_skeleton.h"
#include "fbxkit/fileio/motion/motion_scene.h"
#include "fbxkit/fileio/motion/motion_text_file.h"

namespace fbxkit {

/// How a bone moves: a value for each frame in which the file names it.
struct FbxAmcBoneMotion {
    Vector<std::int64_t> frames;  // in order; the first frame of a motion is 0
    FbxMotionTrack translation;
    FbxMotionTrack rotation;
};

/// An AMC file: frame by frame, the values of the bones of an ASF skeleton.
class FbxAmcFile : public FbxMotionTextFile {
public:
    FbxAmcFile() : FbxMotionTextFile(" \t, ()\r\n", '#') {}

    /// Only finds out how many frames there are, and reads the header.
    bool Prescan();
    /// As many frames as the limit says, or all for 0.
    bool Read(const FbxAsfSkeleton& skeleton, const FbxAsfPoseOptions& options, std::int32_t frameLimit);

    /// In the order of the bones.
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
