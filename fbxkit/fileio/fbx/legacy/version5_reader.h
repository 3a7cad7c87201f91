#pragma once

#include "fbxkit/fileio/fbx/legacy/reader.h"

namespace fbxkit {

/// Reads FBX files up to version 5, binary and text.
class FbxV5FormatReader final : public FbxLegacyFormatReader {
public:
    using FbxLegacyFormatReader::FbxLegacyFormatReader;

    void PrepareReadOptionsFromFile(FbxFieldFile& file) override;
    /// The kind of the open file: 0 for text, 1 for binary, 2 for an encrypted file of either form.
    int GetFileKind() const;

private:
    Owned<FbxReadEngine> CreateEngine(FbxFieldFile& file, FbxDocument& document) const override;
};

}  // namespace fbxkit
