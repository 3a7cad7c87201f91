#pragma once

#include "fbxkit/fileio/fbx/field_file_reader.h"

namespace fbxkit {

/// Reads FBX files of version 6, binary and text.
class FbxV6FormatReader final : public FbxFieldFileReader {
public:
    using FbxFieldFileReader::FbxFieldFileReader;

private:
    Owned<FbxReadEngine> CreateEngine(FbxFieldFile& file, FbxDocument& document) const override;
};

}  // namespace fbxkit
