#pragma once

#include "fbxkit/fileio/motion/asf_skeleton.h"
#include "fbxkit/fileio/motion/motion_text_file.h"

namespace fbxkit {

/// An ASF file: sections that begin with ":" and a keyword, most of all the bones and which hangs on which.
class FbxAsfFile : public FbxMotionTextFile {
public:
    FbxAsfFile() : FbxMotionTextFile(" \t, ()\r\n", '#', "ASF") {}

    /// Fills a skeleton, whose bones must be arranged afterwards. False when the file is damaged.
    bool Read(FbxAsfSkeleton& skeleton);

private:
    using BoneIndices = HashMap<std::string_view, int>;

    bool IsAtSection() const;
    /// Moves to the next line that begins a section. False when there is none.
    bool SkipToSection();

    // Each of these reads a section and moves on to the next one. False when the file is damaged.

    bool ReadSection(FbxAsfSkeleton& skeleton);
    void CheckVersion();
    bool ReadUnits(FbxAsfSkeleton& skeleton);
    bool ReadRoot(FbxAsfSkeleton& skeleton);
    bool ReadBones(FbxAsfSkeleton& skeleton);
    bool ReadHierarchy(FbxAsfSkeleton& skeleton);

    bool ReadBone(FbxAsfSkeleton& skeleton);
    bool ReadAxisOrder(FbxRotationOrderValue& order);
    void ReadFreedoms(FbxAsfBone& bone);
    bool ReadLimits(Vector<FbxAsfBone::Limit>& limits);
    static bool SetLimits(const FbxAsfSkeleton& skeleton, std::span<const FbxAsfBone::Limit> limits,
                          FbxAsfBone& bone);
    bool ReadChildren(FbxAsfSkeleton& skeleton, const BoneIndices& indices, std::string_view parentName);
};

}  // namespace fbxkit
