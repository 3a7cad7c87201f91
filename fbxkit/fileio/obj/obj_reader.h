#pragma once

#include "fbxkit/fileio/format_reader.h"
#include "fbxkit/foundation/file.h"

namespace fbxkit {

/// Reads OBJ files, with the materials of the MTL files that they name: a node with a mesh for each group,
/// and one for each rational B-spline surface.
class FbxObjReader : public FbxFormatReader {
public:
    using FbxFormatReader::FbxFormatReader;

    bool OpenPath(std::string_view path) override;
    bool ReadDocument(FbxDocument& document) override;

private:
    FbxFile file;
};

}  // namespace fbxkit
