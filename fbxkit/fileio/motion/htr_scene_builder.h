#pragma once

#include "fbxkit/fileio/motion/htr_file.h"

namespace fbxkit {

class FbxAnimLayer;
class FbxNode;
class FbxScene;
struct FbxMotionTiming;

/// Fills a scene with the skeleton and the motion of an HTR file whose sections have been read.
class FbxHtrSceneBuilder {
public:
    /// Whether nodes keep the two parts of their base position apart from the animated values.
    struct Options {
        bool translationInOffset;
        bool rotationInPrerotation;
    };
    FbxHtrSceneBuilder(FbxHtrFile& file, FbxScene& scene, const Options& options)
        : file(file), scene(scene), options(options) {}

    /// Adds a node for each segment, the root below the parent.
    void BuildNodes(FbxNode& parent);
    /// Reads the frames and gives the nodes their curves. False when the file is damaged.
    bool AnimateNodes(FbxAnimLayer& layer, const FbxMotionTiming& timing) const;
    /// Stores the base positions as a pose that is named after the reference node.
    void AddRestPose(std::string_view referenceName) const;

private:
    FbxHtrFile& file;
    FbxScene& scene;
    const Options options;
    Vector<FbxNode*> nodes;  // of the segments
};

}  // namespace fbxkit
