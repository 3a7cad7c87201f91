#include "fbxkit/registration/fbx_versions.h"

#include <optional>

#include "fbxkit/fileio/fbx/fields/file.h"
#include "fbxkit/fileio/fbx/legacy/version5_reader.h"
#include "fbxkit/fileio/fbx/legacy/version6_reader.h"
#include "fbxkit/fileio/fbx/version7/reader.h"
#include "fbxkit/fileio/format_registry.h"
#include "fbxkit/fileio/importer.h"
#include "fbxkit/foundation/file.h"

namespace fbxkit {
namespace {

struct FbxVersionRow {
    int lastMajor;
    FbxCreateReaderCallback create;
};

constexpr FbxVersionRow kReaders[] = {
    {5, &FbxCreateReader<FbxV5FormatReader>},
    {6, &FbxCreateReader<FbxV6FormatReader>},
    {7, &FbxCreateReader<FbxV7FormatReader>},
};

bool Open(FbxFieldFile& file, FbxImporter& importer) {
    if (FbxFile* object = importer.GetFileObject()) return file.OpenFileObject(*object);
    if (FbxStreamBase* stream = importer.GetStream())
        return file.OpenStream(stream, importer.GetStreamData());
    return file.OpenFileWithProject(importer.GetFileName());
}

/// The FBX version of the importer's file; nothing for a file that isn't FBX. A damaged or too new file has
/// one as well: its reader can say more about it.
std::optional<int> FindVersion(FbxImporter& importer) {
    for (const bool hasWideOffsets : {true, false}) {
        FbxResultStatus status;  // the importer's own is for the reader that reads the file
        FbxFieldFile file(hasWideOffsets, status);
        file.AllowVersion7(true);
        if (Open(file, importer)) return file.SectionVersionAt(0);
        if (status.GetCode() == kStatusInvalidFile || status.GetCode() == kStatusUnsupportedVersion) {
            return file.GetVersionNumber();
        }
    }
    return std::nullopt;
}

}  // namespace

Owned<FbxFormatReader> FbxCreateFbxReader(FbxImporter& importer) {
    FbxResultStatus& status = importer.GetStatus();
    const std::optional<int> version = FindVersion(importer);
    if (!version) {
        const FbxUtf8String path = importer.GetFileName();
        if (!path.IsEmpty() && !FbxFile().OpenPath(path, kFileRead)) {
            status.SetCodeFormatted(kStatusFailure, "Unable to open file %s", path.GetText());
        }
        return nullptr;
    }
    const int major = FbxSplitFileVersion(*version).major;
    for (const FbxVersionRow& row : kReaders) {
        if (major > row.lastMajor) continue;
        status.SetKeepHistory(true);
        return row.create(importer);
    }
    status.SetCodeFormatted(kStatusUnsupportedVersion, "FBX File version %d is not supported in this product",
                            major);
    return nullptr;
}

}  // namespace fbxkit
