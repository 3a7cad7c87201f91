#pragma once

#include "fbxkit/fileio/motion/asf_file.h"
#include "fbxkit/fileio/motion/motion_reader.h"

namespace fbxkit {

/// Acclaim's skeletons. The settings keep the skeleton for AMC files that are imported with them later.
class FbxAsfReader final : public FbxMotionReader {
public:
    explicit FbxAsfReader(FbxImporter& importer) : FbxMotionReader(importer, asfFile) {}

    bool PrepareReadOptions() override;

private:
    bool ReadScene(FbxScene& scene) override;

    FbxAsfFile asfFile;
};

}  // namespace fbxkit
