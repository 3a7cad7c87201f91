#pragma once

#include "fbxkit/fileio/motion/bvh_file.h"

namespace fbxkit {

class FbxAnimLayer;
class FbxNode;
class FbxScene;
struct FbxMotionTiming;

/// Fills a scene with the skeleton and the motion of a BVH file whose hierarchy has been read.
class FbxBvhSceneBuilder {
public:
    FbxBvhSceneBuilder(FbxBvhFile& file, FbxScene& scene) : file(file), scene(scene) {}

    /// Adds a node for each joint, the first one below the parent.
    void BuildNodes(FbxNode& parent);
    /// Reads the frames and gives the nodes their curves. False when a frame is damaged; the curves then have
    /// the frames in front of that one.
    bool AnimateNodes(FbxAnimLayer& layer, const FbxMotionTiming& timing) const;

private:
    void LimitNode(FbxNode& node, const FbxBvhJoint& joint) const;

    FbxBvhFile& file;
    FbxScene& scene;
    Vector<FbxNode*> nodes;  // of the joints
};

}  // namespace fbxkit
