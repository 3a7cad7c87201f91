#pragma once

#include "fbxkit/fileio/format_reader.h"
#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// Reads 3D Studio files: meshes, materials, lights and cameras, and how they move.
class Fbx3dsReader final : public FbxFormatReader {
public:
    using FbxFormatReader::FbxFormatReader;

    void OpenPath(std::string_view newPath) override;

private:
    void ReadScene(FbxScene& scene) override;

    FbxUtf8String path;
    Vector<char> content;
};

}  // namespace fbxkit
