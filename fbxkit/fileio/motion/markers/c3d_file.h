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

    /// Answers the time of day at which the recording began; 0 when the file doesn't tell. Goes on from the
    /// end of the header, so it must be called directly behind ReadHeader.
    FbxTimeValue ReadTimeCode();

private:
    /// Moves to the first record of parameters.
    void SeekParameters();
    int FindPointGroup();
    void ReadPointParameter(const FbxC3dParameterRecord& record, Vector<FbxUtf8String>& names);
    void ReadLabels(const FbxC3dParameterRecord& record, Vector<FbxUtf8String>& names) const;
    void SetScreenAxis(int screenAxis, std::string_view text);
    void SetSigns();

    FbxC3dStream stream;
    FbxC3dStream::Header header = {};
    double unitScale = 0.1;  // centimetres in the file's unit

    /// The file's axes that become the scene's X, Y and Z: 1, 2 or 3, negative when the screen's axis points
    /// the other way.
    int axes[3] = {1, 3, 2};
    double signs[3] = {-1, 1, 1};
};

}  // namespace fbxkit
