#pragma once

#include <span>

#include "fbxkit/fileio/motion/markers/marker_file_base.h"
#include "fbxkit/fileio/motion/motion_reader.h"

namespace fbxkit {

/// What the readers of optical markers have in common: a node for each marker below one that holds them
/// together, and curves for where the markers were and when nobody saw them.
class FbxOpticalMarkerReader : public FbxMotionReader {
public:
    bool PrepareReadOptions() override;

protected:
    /// The file belongs to the derived reader. The format's name begins that of the node above the markers.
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
    /// Null when several have the same name.
    FbxNode* BuildNodes(FbxScene& scene, std::span<const FbxUtf8String> names);
    static void Animate(const FbxNode& marker, std::size_t index, Frames& frames, double scale,
                        std::span<const std::int64_t> times, FbxAnimLayer& layer);

    FbxMarkerFileBase& file;
    const char* formatName;
};

}  // namespace fbxkit
