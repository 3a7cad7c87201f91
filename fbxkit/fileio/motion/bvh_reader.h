#pragma once

#include "fbxkit/fileio/motion/bvh_file.h"
#include "fbxkit/fileio/motion/motion_reader.h"

namespace fbxkit {

/// Biovision's format: a skeleton and one motion.
class FbxBvhReader final : public FbxMotionReader {
public:
    explicit FbxBvhReader(FbxImporter& importer) : FbxMotionReader(importer, bvhFile) {}

    bool PrepareReadOptions() override;

private:
    bool ReadScene(FbxScene& scene) override;

    FbxBvhFile bvhFile;
};

}  // namespace fbxkit
