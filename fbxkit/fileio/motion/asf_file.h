#pragma once

#include "fbxkit/fileio/motion/asf_skeleton.h"
#include "fbxkit/fileio/motion/motion_text_file.h"

namespace fbxkit {

/// An ASF file: sections that begin with ":" and a keyword, most of all the bones and which hangs on which.
class FbxAsfFile : public FbxMotionTextFile {
public:
    FbxAsfFile() : FbxMotionTextFile(" \t, ()\r\n", '#') {}

    /// The bones are not arranged yet.
    bool Read(FbxAsfSkeleton& skeleton);

private:
    using BoneIndices = HashMap<std::string_view, int>;

    bool IsAtSection() const;
    /// False when there is none.
    bool SkipToSection();

    // Sections. Each stops at the next one.

    bool ReadSection(FbxAsfSkeleton& skeleton);
    bool ReadUnits(FbxAsfSkeleton& skeleton);
    bool ReadRoot(FbxAsfSkeleton& skeleton);
    bool ReadBones(FbxAsfSkeleton& skeleton);
    bool ReadHierarchy(FbxAsfSkeleton& skeleton);

    bool ReadBone(FbxAsfSkeleton& skeleton);
    bool ReadAxisOrder(FbxRotationOrderValue& order);
    void ReadFreedoms(FbxAsfBone& bone);
    bool ReadLimits(const FbxAsfSkeleton& skeleton, FbxAsfBone& bone);
    bool ReadChildren(FbxAsfSkeleton& skeleton, const BoneIndices& indices, std::string_view parentName);
};

}  // namespace fbxkit
