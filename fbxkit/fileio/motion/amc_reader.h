#pragma once

#include "fbxkit/fileio/motion/amc_file.h"
#include "fbxkit/fileio/motion/motion_reader.h"

namespace fbxkit {

/// Reads Acclaim's motions. A motion needs the skeleton of an ASF file that was imported before with the same
/// settings, and moves the nodes of that skeleton if the scene has them.
class FbxAmcReader final : public FbxMotionReader {
public:
    explicit FbxAmcReader(FbxImporter& importer) : FbxMotionReader(importer) { ShowMessages(amcFile); }

    void PrepareReadOptions() override;

private:
    bool OpenFile(std::string_view newPath) override { return amcFile.Open(newPath); }
    void ReadScene(FbxScene& scene) override;
    /// The file's name, followed by a number when the scene has an animation stack of that name already.
    FbxUtf8String MakeTakeName(const FbxScene& scene) const;
    FbxTimeRange AnimateNodes(const FbxAsfSkeleton& skeleton, const FbxAsfSkeleton::Nodes& nodes,
                              FbxAnimLayer& layer) const;

    FbxAmcFile amcFile;
};

}  // namespace fbxkit
