#pragma once

#include "fbxkit/fileio/motion/markers/c3d_file.h"
#include "fbxkit/fileio/motion/markers/optical_marker_reader.h"

namespace fbxkit {

/// Reads C3D files, the format of markers that most systems write.
class FbxC3dReader final : public FbxOpticalMarkerReader {
public:
    explicit FbxC3dReader(FbxImporter& importer) : FbxOpticalMarkerReader(importer, c3dFile, "C3D") {}

    void PrepareReadOptions() override;

private:
    FbxC3dFile c3dFile;
};

}  // namespace fbxkit
