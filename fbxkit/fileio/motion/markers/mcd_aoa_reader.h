#pragma once

#include "fbxkit/fileio/motion/markers/marker_file.h"
#include "fbxkit/fileio/motion/markers/optical_marker_reader.h"

namespace fbxkit {

/// Two formats of markers without names, which only differ in their own: Adaptive Optics' and Superfluo's.
class FbxMcdAoaReader : public FbxOpticalMarkerReader {
public:
    bool PrepareReadOptions() override;

protected:
    FbxMcdAoaReader(FbxImporter& importer, bool isMcd)
        : FbxOpticalMarkerReader(importer, markerFile, isMcd ? "MCD" : "AOA") {}

private:
    FbxMarkerFile markerFile;
};

class FbxAoaReader final : public FbxMcdAoaReader {
public:
    explicit FbxAoaReader(FbxImporter& importer) : FbxMcdAoaReader(importer, false) {}
};

class FbxMcdReader final : public FbxMcdAoaReader {
public:
    explicit FbxMcdReader(FbxImporter& importer) : FbxMcdAoaReader(importer, true) {}
};

}  // namespace fbxkit
