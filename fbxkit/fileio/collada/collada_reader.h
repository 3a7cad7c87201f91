#pragma once

#include "fbxkit/fileio/format_reader.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/foundation/xml.h"

namespace fbxkit {

class FbxScene;

/// Reads Collada 1.4 documents: the visual scene with meshes, lines, materials, skins, morphs, cameras,
/// lights and their animation.
class FbxColladaReader final : public FbxFormatReader {
public:
    using FbxFormatReader::FbxFormatReader;

    bool OpenPath(std::string_view newPath) override;
    bool ReadDocument(FbxDocument& document) override;

private:
    void ReadAsset(const _xmlNode* asset);
    void ReadTakes();
    void CheckVersion() const;
    void StoreSettings(FbxScene& scene) const;

    FbxUtf8String path;
    FbxXmlTree root;
};

}  // namespace fbxkit
