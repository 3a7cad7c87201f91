#pragma once

#include "fbxkit/fileio/format_reader.h"

namespace fbxkit {

class FbxReadEngine;

/// What the readers of all versions of FBX have in common: opening a file and the course of a read. What the
/// sections of the file hold is a matter of the engine that each version makes.
class FbxFieldFileReader : public FbxFormatReader {
public:
    explicit FbxFieldFileReader(FbxImporter& importer);
    ~FbxFieldFileReader() override;

    bool OpenPath(std::string_view path) override;
    bool OpenFileObject(FbxFile& file) override;
    bool OpenStream(FbxStreamBase* stream, void* streamData) override;

    bool PrepareReadOptions() override;
    bool ReadDocument(FbxDocument& document) override;
    bool PrepareReadOptionsFromFile(FbxFieldFile& file) override;
    bool ReadDocumentFromFile(FbxDocument& document, FbxFieldFile& file) override;

protected:
    virtual Owned<FbxReadEngine> CreateEngine(FbxFieldFile& file, FbxDocument& document) const = 0;
    /// Adds to the content counts of the facts.
    virtual void CountContent(FbxFieldFile& file);
    bool SelectSection();

    Owned<FbxFieldFile> fieldFile;

private:
    template <class Open>
    bool OpenWith(const Open& open);
    void SetDocumentInfo(FbxDocument& document);
};

}  // namespace fbxkit
