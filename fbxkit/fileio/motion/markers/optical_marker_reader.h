#pragma once

#include <span>

#include "fbxkit/fileio/motion/markers/marker_file_base.h"
#include "fbxkit/fileio/motion/motion_reader.h"

namespace fbxkit {

/// Reads files of optical markers: makes a node for each marker, all below one node, and curves for where the
/// markers were and when no camera saw them. Each format derives a reader that brings its own file.
class FbxOpticalMarkerReader : public FbxMotionReader {
public:
    bool PrepareReadOptions() override;

protected:
    /// The derived reader keeps the file. The node above the markers is named after the format.
    FbxOpticalMarkerReader(FbxImporter& importer, FbxMarkerFileBase& file, const char* formatName)
        : FbxMotionReader(importer), file(file), formatName(formatName) {}

private:
    /// The samples of all frames, one frame after the other.
    struct Frames {
        std::size_t markerCount = 0;  // with those that have no name
        Vector<FbxMarkerSample> samples;
        Vector<std::size_t> starts{0};  // also the end of the last one

        std::size_t GetCount() const { return starts.size() - 1; }
        std::span<FbxMarkerSample> GetFrame(std::size_t index) {
            return std::span(samples).subspan(starts[index], starts[index + 1] - starts[index]);
        }
    };

    bool OpenFile(std::string_view newPath) override { return file.Open(newPath); }
    bool ReadScene(FbxScene& scene) override;
    std::int32_t GetFrameCount(const FbxMarkerFileHeader& header);
    void MakeNamesUnique(std::span<FbxUtf8String> names);
    bool ReadFrames(std::int32_t count, const FbxMarkerFileOptions& options, Frames& frames);
    /// Makes the nodes. Answers the one above the markers; null when several markers share a name.
    FbxNode* BuildNodes(FbxScene& scene, std::span<const FbxUtf8String> names);
    static void Animate(const FbxNode& marker, std::size_t index, Frames& frames, double scale,
                        std::span<const std::int64_t> times, FbxAnimLayer& layer);

    FbxMarkerFileBase& file;
    const char* formatName;
};

}  // namespace fbxkit
