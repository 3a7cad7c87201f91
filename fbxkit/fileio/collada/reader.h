#pragma once

#include "fbxkit/fileio/format_reader.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/foundation/xml.h"

namespace fbxkit {

/// Reads Collada 1.4 documents: the visual scene with meshes, lines, materials, skins, morphs, cameras,
/// lights and their animation.
class FbxColladaReader final : public FbxFormatReader {
public:
    using FbxFormatReader::FbxFormatReader;

    void OpenPath(std::string_view newPath) override;

private:
    void ReadScene(FbxScene& scene) override;
    void ReadAsset(const _xmlNode* asset);
    void ReadTakes();

    FbxUtf8String path;
    FbxXmlTree root;
};

}  // namespace fbxkit
