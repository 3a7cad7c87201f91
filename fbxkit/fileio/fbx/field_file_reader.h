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

    void OpenPath(std::string_view path) override;
    void OpenFileObject(FbxFile& file) override;
    void OpenStream(FbxStreamBase* stream, void* streamData) override;

    void PrepareReadOptions() override;
    void ReadDocument(FbxDocument& document) override;
    void PrepareReadOptionsFromFile(FbxFieldFile& file) override;
    void ReadDocumentFromFile(FbxDocument& document, FbxFieldFile& file) override;

protected:
    virtual Owned<FbxReadEngine> CreateEngine(FbxFieldFile& file, FbxDocument& document) const = 0;
    /// Adds to the content counts of the facts.
    virtual void CountContent(FbxFieldFile& file);
    /// Goes to the first field of the file.
    void SelectSection();

    Owned<FbxFieldFile> fieldFile;

private:
    template <class Open>
    void OpenWith(const Open& open);
    void ReadSections(FbxReadEngine& engine);
    void SetDocumentInfo(FbxDocument& document);
};

}  // namespace fbxkit
