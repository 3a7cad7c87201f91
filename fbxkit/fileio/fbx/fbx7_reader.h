#pragma once

#include "fbxkit/fileio/format_reader.h"

namespace fbxkit {

class FbxV7ReadEngine;

/// Reads FBX files of version 7, binary and text.
class FbxV7FormatReader final : public FbxFormatReader {
public:
    explicit FbxV7FormatReader(FbxImporter& importer);
    ~FbxV7FormatReader() override;

    bool OpenPath(std::string_view path) override;
    bool OpenFileObject(FbxFile& file) override;
    bool OpenStream(FbxStreamBase* stream, void* streamData) override;

    bool PrepareReadOptions() override;
    bool ReadDocument(FbxDocument& document) override;
    bool PrepareReadOptionsFromFile(FbxFieldFile& file) override;
    bool ReadDocumentFromFile(FbxDocument& document, FbxFieldFile& file) override;

private:
    template <class Open>
    bool OpenWith(const Open& open);
    bool SelectSection();
    void SetDocumentInfo(FbxDocument& document);
    bool ReadSections(FbxV7ReadEngine& engine) const;

    Owned<FbxFieldFile> fieldFile;
};

}  // namespace fbxkit
