#pragma once

#include <string_view>

#include "fbxkit/fileio/motion/asf_skeleton.h"

namespace fbxkit {

class FbxIOSettings;

/// The options that skeletons and motions have each for itself.
struct FbxAcclaimOptions {
    bool hasReferenceNode = true;
    bool hasDummyNodes = false;
    FbxAsfPoseOptions pose;

    static constexpr std::string_view kSkeletonGroup = "Import|AdvOptGrp|FileFormat|Acclaim_ASF|";
    static constexpr std::string_view kMotionGroup = "Import|AdvOptGrp|FileFormat|Acclaim_AMC|";

    void Read(const FbxIOSettings& settings, std::string_view group);
    void Write(FbxIOSettings& settings, std::string_view group) const;
};

}  // namespace fbxkit
