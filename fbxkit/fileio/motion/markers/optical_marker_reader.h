#pragma once

#include <span>

#include "fbxkit/fileio/motion/markers/marker_file_base.h"
#include "fbxkit/fileio/motion/motion_reader.h"

namespace fbxkit {

struct FbxMarkerFrames;

/// Reads files of optical markers: makes a node for each marker, all below one node, and curves for where the
/// markers were and when no camera saw them. Each format derives a reader that brings its own file.
class FbxOpticalMarkerReader : public FbxMotionReader {
public:
    void PrepareReadOptions() override;

protected:
    /// The derived reader keeps the file. The node above the markers is named after the format.
    FbxOpticalMarkerReader(FbxImporter& importer, FbxMarkerFileBase& file, const char* formatName)
        : FbxMotionReader(importer), file(file), formatName(formatName) {}

private:
    bool OpenFile(std::string_view newPath) override { return file.Open(newPath); }
    void ReadScene(FbxScene& scene) override;
    std::int32_t GetFrameCount(const FbxMarkerFileHeader& header);
    void MakeNamesUnique(std::span<FbxUtf8String> names);
    bool ReadFrames(std::int32_t count, const FbxMarkerFileOptions& options, FbxMarkerFrames& frames);
    void SpendMissingSamples(const FbxMarkerFrames& frames) const;

    FbxMarkerFileBase& file;
    const char* formatName;
};

}  // namespace fbxkit
