#pragma once

#include "fbxkit/fileio/fbx/field_file_reader.h"

namespace fbxkit {

/// Reads FBX files of version 7, binary and text.
class FbxV7FormatReader final : public FbxFieldFileReader {
public:
    using FbxFieldFileReader::FbxFieldFileReader;

private:
    Owned<FbxReadEngine> CreateEngine(FbxFieldFile& file, FbxDocument& document) const override;
};

}  // namespace fbxkit
