#pragma once

#include "fbxkit/fileio/motion/bvh_file.h"
#include "fbxkit/fileio/motion/motion_reader.h"

namespace fbxkit {

/// Reads Biovision's files: a skeleton and one motion.
class FbxBvhReader final : public FbxMotionReader {
public:
    using FbxMotionReader::FbxMotionReader;

    bool PrepareReadOptions() override;

private:
    bool OpenFile(std::string_view newPath) override { return bvhFile.Open(newPath); }
    bool ReadScene(FbxScene& scene) override;
    void BuildNodes(FbxScene& scene, FbxNode& parent);
    void LimitNode(FbxNode& node, const FbxBvhJoint& joint) const;
    bool ReadMotion(FbxAnimLayer& layer);

    FbxBvhFile bvhFile;
    Vector<FbxNode*> nodes;  // of the joints
};

}  // namespace fbxkit
