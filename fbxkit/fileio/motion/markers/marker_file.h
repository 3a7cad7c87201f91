#pragma once

#include "fbxkit/fileio/motion/markers/marker_file_base.h"
#include "fbxkit/fileio/motion/motion_text_file.h"

namespace fbxkit {

/// An AOA or MCD file: a line that says how much there is, then a line for each marker in each frame. The
/// markers have no names.
class FbxMarkerFile : public FbxMotionTextFile, public FbxMarkerFileBase {
public:
    FbxMarkerFile() : FbxMotionTextFile(" \t\r\n") {}

    bool Open(std::string_view path) override { return FbxMotionTextFile::Open(path); }
    bool ReadHeader(FbxMarkerFileHeader& header) override;
    bool ReadNames(Vector<FbxUtf8String>& names, const FbxMarkerFileOptions& options) override;
    bool ReadFrame(Vector<FbxMarkerSample>& samples, const FbxMarkerFileOptions& options) override;

private:
    bool ReadCount(std::string_view name, std::int32_t& count);

    std::int32_t markerCount = 0;
};

}  // namespace fbxkit
