#pragma once

#include "fbxkit/fileio/fbx/scene_info.h"
#include "fbxkit/fileio/format_reader.h"

namespace fbxkit {

class FbxReadEngine;

/// An importer's FBX file with what its header says. The file is opened before its reader exists, since the
/// version decides which reader that is. A failure to open leaves its reason in the importer's status.
class FbxOpenedFile {
public:
    explicit FbxOpenedFile(FbxImporter& importer);

    bool Open(std::string_view path);
    bool Open(FbxFile& fileObject);
    bool Open(FbxStreamBase* stream, void* streamData);

    Owned<FbxFieldFile> file;
    FbxSceneInfoHeaderRecord header;
};

/// What the readers of all versions of FBX have in common: opening a file and the course of a read. What the
/// sections of the file hold is a matter of the engine that each version makes.
class FbxFieldFileReader : public FbxFormatReader {
public:
    explicit FbxFieldFileReader(FbxImporter& importer);
    ~FbxFieldFileReader() override;

    /// Makes the next call that opens a file use this one, which is open already.
    void UseOpenedFile(Owned<FbxOpenedFile> file);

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
    template <class... Source>
    void OpenFrom(Source&&... source);
    void ReadSections(FbxReadEngine& engine);
    void SetDocumentInfo(FbxDocument& document);

    Owned<FbxOpenedFile> openedFile;
};

}  // namespace fbxkit
