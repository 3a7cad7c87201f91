#pragma once

#include "fbxkit/fileio/motion/htr_file.h"
#include "fbxkit/fileio/motion/motion_reader.h"

namespace fbxkit {

/// Reads Motion Analysis' HTR files: a skeleton and one motion.
class FbxHtrReader final : public FbxMotionReader {
public:
    using FbxMotionReader::FbxMotionReader;

    bool PrepareReadOptions() override;

private:
    /// Whether nodes keep the two parts of their base position apart from the animated values.
    struct Options {
        bool translationInOffset;
        bool rotationInPrerotation;
    };

    bool OpenFile(std::string_view newPath) override { return htrFile.Open(newPath); }
    bool ReadScene(FbxScene& scene) override;
    void BuildNodes(FbxScene& scene, FbxNode& parent, const Options& options);
    bool ReadMotion(FbxAnimLayer& layer, const Options& options);
    void AddRestPose(FbxScene& scene, std::string_view referenceName) const;

    FbxHtrFile htrFile;
    Vector<FbxNode*> nodes;  // of the segments
};

}  // namespace fbxkit
