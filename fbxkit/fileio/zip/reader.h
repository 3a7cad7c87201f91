#pragma once

#include <functional>

#include "fbxkit/fileio/format_reader.h"
#include "fbxkit/fileio/zip/extraction.h"
#include "fbxkit/object/object_handle.h"

namespace fbxkit {

/// Reads a scene that comes in a zip archive with its textures and other files. It unpacks them all and hands
/// the first file of a known format to an importer of its own.
///
/// The files go to the importer's folder for embedded media. Without such a folder they go to a temporary
/// one, which the reader removes at its end unless the scene refers to files in it. All loads of a package
/// then use the same folder.
class FbxZipPackageReader final : public FbxFormatReader {
public:
    using FbxFormatReader::FbxFormatReader;
    ~FbxZipPackageReader() override { CloseChosenFile(); }

    void OpenPath(std::string_view path) override;
    void ReadDocument(FbxDocument& document) override;

private:
    FbxUtf8String ChooseFile() const;
    /// Opens the chosen file with an importer of its own, which the next read uses up.
    void OpenChosenFile();
    void CloseChosenFile();
    /// Runs a step of that importer within what the package may take. Throws FbxReadError when it fails.
    void RunStep(const std::function<bool()>& step);
    bool RefersToUnpackedFiles(const FbxDocument& document) const;
    void PlaceTexturesBesidePackage(const FbxDocument& document) const;

    Owned<FbxZipExtraction> extraction;
    FbxUtf8String chosenFile;
    FbxObjectHandle openImporter;  // null between reads
};

}  // namespace fbxkit
