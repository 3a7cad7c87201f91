#pragma once

#include "fbxkit/fileio/motion/asf_skeleton.h"
#include "fbxkit/fileio/motion/options.h"

namespace fbxkit {

class FbxIOSettings;

/// What an import wants of a file of Acclaim's. Files of skeletons and of motions each have these options in
/// a group of their own, kAsfOptions and kAmcOptions.
struct FbxAcclaimOptions {
    bool hasReferenceNode = true;
    bool hasDummyNodes = false;
    FbxAsfPoseOptions pose;

    void Read(const FbxIOSettings& settings, const FbxSkeletonFormatOptions& paths);
    void Write(FbxIOSettings& settings, const FbxSkeletonFormatOptions& paths) const;
};

}  // namespace fbxkit
