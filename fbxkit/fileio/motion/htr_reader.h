#pragma once

#include "fbxkit/fileio/motion/htr_file.h"
#include "fbxkit/fileio/motion/motion_reader.h"

namespace fbxkit {

/// Reads Motion Analysis' HTR files: a skeleton and one motion.
class FbxHtrReader final : public FbxMotionReader {
public:
    explicit FbxHtrReader(FbxImporter& importer) : FbxMotionReader(importer) { ShowMessages(htrFile); }

    void PrepareReadOptions() override;

private:
    bool OpenFile(std::string_view newPath) override { return htrFile.Open(newPath); }
    void ReadScene(FbxScene& scene) override;

    FbxHtrFile htrFile;
};

}  // namespace fbxkit
