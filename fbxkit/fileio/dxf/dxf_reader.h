#pragma once

#include "fbxkit/fileio/dxf/dxf_entities.h"
#include "fbxkit/fileio/format_reader.h"

namespace fbxkit {

class FbxScene;

/// Reads the surfaces of AutoCAD drawings in text form: 3DFACE, polyface meshes, and blocks of these. Colour
/// numbers become materials.
class FbxDxfReader final : public FbxFormatReader {
public:
    using FbxFormatReader::FbxFormatReader;

    bool OpenPath(std::string_view path) override;
    bool ReadDocument(FbxDocument& document) override;

private:
    /// How entities become nodes: the values of the option.
    enum ObjectDerivation { kByLayer, kByEntity, kByBlock };
    class SceneReader;

    bool isOpen = false;
    Vector<char> text;
};

}  // namespace fbxkit
