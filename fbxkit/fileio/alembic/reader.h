#pragma once

#include "fbxkit/fileio/format_reader.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

class FbxOgawaArchive;

/// Reads Alembic archives in the Ogawa container.
class FbxAlembicReader final : public FbxFormatReader {
public:
    explicit FbxAlembicReader(FbxImporter& importer);
    ~FbxAlembicReader() override;

    void OpenPath(std::string_view newPath) override;

private:
    void ReadScene(FbxScene& scene) override;

    FbxUtf8String path;
    Owned<FbxOgawaArchive> archive;
};

}  // namespace fbxkit
