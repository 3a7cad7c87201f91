#pragma once

#include "fbxkit/fileio/motion/markers/marker_file_base.h"
#include "fbxkit/fileio/motion/motion_text_file.h"

namespace fbxkit {

/// A TRC file: three lines about the recording, the markers' names, and a line for each frame. From the names
/// on only tabs separate, so that names may have blanks and values may be missing.
class FbxTrcFile : public FbxMotionTextFile, public FbxMarkerFileBase {
public:
    FbxTrcFile() : FbxMotionTextFile(" \t\r\n") {}

    bool Open(std::string_view path) override { return FbxMotionTextFile::Open(path); }
    bool ReadHeader(FbxMarkerFileHeader& header) override;
    bool ReadNames(Vector<FbxUtf8String>& names, const FbxMarkerFileOptions& options) override;
    bool ReadFrame(Vector<FbxMarkerSample>& samples, const FbxMarkerFileOptions& options) override;
    bool IsBehindLastFrame() const override { return IsAtEnd(); }

private:
    bool ReadTitles(std::int32_t version);
    bool ReadValues(std::int32_t version, FbxMarkerFileHeader& header);
    /// Reads the next word, from further lines if the current one has no more. Empty behind the last line.
    std::string_view ReadWordOfLines();

    std::int32_t markerCount = 0;
};

}  // namespace fbxkit
