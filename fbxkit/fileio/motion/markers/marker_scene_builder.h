#pragma once

#include <span>
#include <string_view>

#include "fbxkit/fileio/motion/markers/marker_file_base.h"

namespace fbxkit {

class FbxAnimLayer;
class FbxNode;
class FbxScene;

/// The samples of all frames, one frame after the other.
struct FbxMarkerFrames {
    std::size_t markerCount = 0;  // with those that have no name
    Vector<FbxMarkerSample> samples;
    Vector<std::size_t> starts{0};  // also the end of the last one

    std::size_t GetCount() const { return starts.size() - 1; }
    std::span<FbxMarkerSample> GetFrame(std::size_t index) {
        return std::span(samples).subspan(starts[index], starts[index + 1] - starts[index]);
    }
    std::span<const FbxMarkerSample> GetFrame(std::size_t index) const {
        return std::span(samples).subspan(starts[index], starts[index + 1] - starts[index]);
    }
};

/// Fills a scene with optical markers: a node for each, with curves for where the marker was and when no
/// camera saw it.
class FbxMarkerSceneBuilder {
public:
    explicit FbxMarkerSceneBuilder(FbxScene& scene) : scene(scene) {}

    /// Creates a node for each name below a reference node, which has no parent yet.
    FbxNode& BuildNodes(std::string_view referenceName, std::span<const FbxUtf8String> names);
    /// Moves the nodes. The scale is that of the samples, in centimetres; there is a time for each frame.
    void AnimateNodes(const FbxMarkerFrames& frames, double scale, std::span<const std::int64_t> times,
                      FbxAnimLayer& layer) const;

private:
    FbxScene& scene;
    FbxNode* reference = nullptr;
};

}  // namespace fbxkit
