#pragma once

#include "fbxkit/fileio/fbx/legacy/reader.h"

namespace fbxkit {

/// Reads FBX files of version 6, binary and text.
class FbxV6FormatReader final : public FbxLegacyFormatReader {
public:
    using FbxLegacyFormatReader::FbxLegacyFormatReader;

private:
    Owned<FbxReadEngine> CreateEngine(FbxFieldFile& file, FbxDocument& document) const override;
};

}  // namespace fbxkit
