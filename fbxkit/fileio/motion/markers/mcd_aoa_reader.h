#pragma once

#include "fbxkit/fileio/motion/markers/marker_file.h"
#include "fbxkit/fileio/motion/markers/optical_marker_reader.h"

namespace fbxkit {

/// Reads AOA and MCD files. The two formats differ in nothing but the name; their markers have none.
class FbxMcdAoaReader : public FbxOpticalMarkerReader {
public:
    void PrepareReadOptions() override;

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
