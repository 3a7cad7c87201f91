#pragma once

#include "fbxkit/fileio/motion/asf_file.h"
#include "fbxkit/fileio/motion/motion_reader.h"

namespace fbxkit {

/// Reads Acclaim's skeletons. The settings keep the skeleton for AMC files that are imported later.
class FbxAsfReader final : public FbxMotionReader {
public:
    explicit FbxAsfReader(FbxImporter& importer) : FbxMotionReader(importer) { ShowMessages(asfFile); }

    void PrepareReadOptions() override;

private:
    bool OpenFile(std::string_view newPath) override { return asfFile.Open(newPath); }
    void ReadScene(FbxScene& scene) override;

    FbxAsfFile asfFile;
};

}  // namespace fbxkit
