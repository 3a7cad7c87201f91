#include "fbxkit/registration/fbx_versions.h"

#include "fbxkit/fileio/fbx/fields/file.h"
#include "fbxkit/fileio/fbx/legacy/version5_reader.h"
#include "fbxkit/fileio/fbx/legacy/version6_reader.h"
#include "fbxkit/fileio/fbx/version7/reader.h"
#include "fbxkit/fileio/format_registry.h"
#include "fbxkit/fileio/importer.h"
#include "fbxkit/foundation/file.h"

namespace fbxkit {
namespace {

template <class Reader>
Owned<FbxFieldFileReader> Create(FbxImporter& importer) {
    return MakeOwned<Reader>(importer);
}

struct FbxVersionRow {
    int lastMajor;
    Owned<FbxFieldFileReader> (*create)(FbxImporter& importer);
};

constexpr FbxVersionRow kReaders[] = {
    {5, &Create<FbxV5FormatReader>},
    {6, &Create<FbxV6FormatReader>},
    {7, &Create<FbxV7FormatReader>},
};

bool Open(FbxOpenedFile& file, const FbxImporter& importer) {
    if (FbxFile* object = importer.GetFileObject()) return file.Open(*object);
    if (FbxStreamBase* stream = importer.GetStream()) return file.Open(stream, importer.GetStreamData());
    return file.Open(importer.GetFileName());
}

}  // namespace

Owned<FbxFormatReader> FbxCreateFbxReader(FbxImporter& importer) {
    FbxResultStatus& status = importer.GetStatus();
    Owned<FbxOpenedFile> file = MakeOwned<FbxOpenedFile>(importer);
    const bool isOpen = Open(*file, importer);
    const int code = status.GetCode();
    status.Clear();
    if (!isOpen && code != kStatusInvalidFile && code != kStatusUnsupportedVersion) {
        const FbxUtf8String path = importer.GetFileName();
        if (!path.IsEmpty() && !FbxFile().OpenPath(path, kFileRead)) {
            status.SetCodeFormatted(kStatusFailure, "Unable to open file %s", path.GetText());
        }
        return nullptr;
    }
    const int version = isOpen ? file->file->SectionVersionAt(0) : file->file->GetVersionNumber();
    const int major = FbxSplitFileVersion(version).major;
    for (const FbxVersionRow& row : kReaders) {
        if (major > row.lastMajor) continue;
        status.SetKeepHistory(true);
        Owned<FbxFieldFileReader> reader = row.create(importer);
        // A damaged file has a version as well. The reader fails to open it anew, and says why.
        if (isOpen) reader->UseOpenedFile(std::move(file));
        return reader;
    }
    status.SetCodeFormatted(kStatusUnsupportedVersion, "FBX File version %d is not supported in this product",
                            major);
    return nullptr;
}

}  // namespace fbxkit
