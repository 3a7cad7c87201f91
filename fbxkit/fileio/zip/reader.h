#pragma once

#include <functional>

#include "fbxkit/fileio/format_reader.h"
#include "fbxkit/fileio/zip/extraction.h"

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

    void OpenPath(std::string_view path) override;
    void ReadDocument(FbxDocument& document) override;

private:
    FbxUtf8String ChooseFile() const;
    /// Opens the chosen file with an importer of its own and lets the next step use that importer.
    void OpenChosenFile(const std::function<bool(FbxImporter& inner)>& next);
    bool RefersToUnpackedFiles(const FbxDocument& document) const;
    void PlaceTexturesBesidePackage(const FbxDocument& document) const;

    Owned<FbxZipExtraction> extraction;
    FbxUtf8String chosenFile;
};

}  // namespace fbxkit
