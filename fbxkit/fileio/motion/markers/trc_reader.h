#pragma once

#include "fbxkit/fileio/motion/markers/optical_marker_reader.h"
#include "fbxkit/fileio/motion/markers/trc_file.h"

namespace fbxkit {

/// Reads Motion Analysis' files of markers.
class FbxTrcReader final : public FbxOpticalMarkerReader {
public:
    explicit FbxTrcReader(FbxImporter& importer) : FbxOpticalMarkerReader(importer, trcFile, "TRC") {}

private:
    FbxTrcFile trcFile;
};

}  // namespace fbxkit
