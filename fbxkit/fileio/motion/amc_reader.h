#pragma once

#include "fbxkit/fileio/motion/amc_file.h"
#include "fbxkit/fileio/motion/motion_reader.h"

namespace fbxkit {

/// Acclaim's motions. They need the skeleton of an ASF file that was imported with the same settings before,
/// and move its nodes if the scene has them.
class FbxAmcReader final : public FbxMotionReader {
public:
    using FbxMotionReader::FbxMotionReader;

    bool PrepareReadOptions() override;

private:
    bool OpenFile(std::string_view newPath) override { return amcFile.Open(newPath); }
    bool ReadScene(FbxScene& scene) override;
    /// The file's name, with a number when the scene has a stack of that name.
    FbxUtf8String MakeTakeName(const FbxScene& scene) const;
    FbxTimeRange AnimateNodes(const FbxAsfSkeleton& skeleton, const FbxAsfSkeleton::Nodes& nodes,
                              FbxAnimLayer& layer) const;

    FbxAmcFile amcFile;
};

}  // namespace fbxkit
