#pragma once

#include "fbxkit/fileio/format_reader.h"
#include "fbxkit/foundation/file.h"

namespace fbxkit {

/// Reads 3D Studio files: meshes, materials, lights and cameras, and how they move.
class Fbx3dsReader final : public FbxFormatReader {
public:
    using FbxFormatReader::FbxFormatReader;

    bool OpenPath(std::string_view path) override;
    bool ReadDocument(FbxDocument& document) override;

private:
    FbxFile file;
};

}  // namespace fbxkit
