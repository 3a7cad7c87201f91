#pragma once

#include "fbxkit/fileio/format_reader.h"

namespace fbxkit {

/// Reads the surfaces of AutoCAD drawings in text form: 3DFACE, polyface meshes, and blocks of these. Colour
/// numbers become materials.
class FbxDxfReader final : public FbxFormatReader {
public:
    using FbxFormatReader::FbxFormatReader;

    void OpenPath(std::string_view path) override;

private:
    void ReadScene(FbxScene& scene) override;

    Vector<char> text;
};

}  // namespace fbxkit
