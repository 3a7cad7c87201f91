#pragma once

#include "fbxkit/fileio/motion/markers/c3d_stream.h"
#include "fbxkit/fileio/motion/markers/marker_file_base.h"

namespace fbxkit {

/// A C3D file: parameters, among them the markers' names, and the points of each frame. Analog data are
/// passed over.
class FbxC3dFile : public FbxMarkerFileBase {
public:
    bool Open(std::string_view path) override { return stream.Open(path); }
    bool ReadHeader(FbxMarkerFileHeader& fileHeader) override;
    bool ReadNames(Vector<FbxUtf8String>& names, const FbxMarkerFileOptions& options) override;
    bool ReadFrame(Vector<FbxMarkerSample>& samples, const FbxMarkerFileOptions& options) override;

    /// When the recording began, behind the header. 0 when the file doesn't tell.
    FbxTimeValue ReadTimeCode();

private:
    void ReadPointParameter(const FbxC3dParameterRecord& record, Vector<FbxUtf8String>& names);
    void ReadLabels(const FbxC3dParameterRecord& record, Vector<FbxUtf8String>& names) const;
    void SetScreenAxis(int screenAxis, std::string_view text);
    void SetSigns();

    FbxC3dStream stream;
    FbxC3dStream::Header header = {};
    double unitScale = 0.1;  // centimetres in the file's unit

    /// From which of the file's axes the scene's X, Y and Z come: 1, 2 or 3, negative against the screen's.
    int axes[3] = {1, 3, 2};
    double signs[3] = {-1, 1, 1};
};

}  // namespace fbxkit
