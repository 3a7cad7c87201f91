#pragma once

#include "fbxkit/fileio/motion/bvh_file.h"
#include "fbxkit/fileio/motion/motion_reader.h"

namespace fbxkit {

/// Reads Biovision's files: a skeleton and one motion.
class FbxBvhReader final : public FbxMotionReader {
public:
    using FbxMotionReader::FbxMotionReader;

    void PrepareReadOptions() override;

private:
    bool OpenFile(std::string_view newPath) override { return bvhFile.Open(newPath); }
    void ReadScene(FbxScene& scene) override;

    FbxBvhFile bvhFile;
};

}  // namespace fbxkit
