#pragma once

#include <functional>

#include "fbxkit/fileio/format_reader.h"
#include "fbxkit/fileio/zip/zip_extraction.h"

namespace fbxkit {

/// Reads a scene that comes in a zip archive with its textures and other files. It unpacks them all and hands
/// the first file of a known format to an importer of its own.
///
/// They go to the importer's folder for embedded media. Without one they go to a temporary folder, which ends
/// with the reader unless the scene refers to files in it.
class FbxZipPackageReader final : public FbxFormatReader {
public:
    using FbxFormatReader::FbxFormatReader;

    bool OpenPath(std::string_view path) override;
    bool ReadDocument(FbxDocument& document) override;

private:
    FbxUtf8String ChooseFile() const;
    bool OpenChosenFile(const std::function<bool(FbxImporter& inner)>& then);
    bool RefersToUnpackedFiles(const FbxDocument& document) const;

    Owned<FbxZipExtraction> extraction;
    FbxUtf8String chosenFile;
};

}  // namespace fbxkit
