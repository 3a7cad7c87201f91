#pragma once

#include "fbxkit/fileio/format_reader.h"
#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// Reads OBJ files, with the materials of the MTL files that they name: a node with a mesh for each group,
/// and one for each rational B-spline surface.
class FbxObjReader final : public FbxFormatReader {
public:
    using FbxFormatReader::FbxFormatReader;

    void OpenPath(std::string_view newPath) override;

private:
    void ReadScene(FbxScene& scene) override;

    FbxUtf8String path;
    Vector<char> text;
};

}  // namespace fbxkit
