#include "fbxkit/fileio/alembic/alembic_reader.h"

#include "fbxkit/fileio/alembic/scene_import.h"
#include "fbxkit/fileio/importer.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/manager/notification_log.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

/// Throws when it can't be read.
Owned<FbxOgawaArchive> OpenArchive(std::string_view path, FbxOgawaArchive::Format& format) {
    Owned<FbxOgawaArchive> archive = MakeOwned<FbxOgawaArchive>();
    if (!archive->Open(path, format)) throw FbxOgawaError("Not an archive");
    return archive;
}

}  // namespace

FbxAlembicReader::FbxAlembicReader(FbxImporter& importer) : FbxFormatReader(importer) {}
FbxAlembicReader::~FbxAlembicReader() = default;

bool FbxAlembicReader::OpenPath(std::string_view newPath) {
    FbxOgawaArchive::Format format{};
    try {
        archive = OpenArchive(newPath, format);
    } catch (const FbxOgawaError&) {
        constexpr const char* kFormats[] = {"HDF5", "Ogawa", "Unknown"};
        status.SetCodeFormatted(kStatusFailure, "Invalid or unsupported Alembic archive (%s)",
                                kFormats[static_cast<int>(format)]);
        return false;
    }
    path = newPath;
    return true;
}

bool FbxAlembicReader::ReadDocument(FbxDocument& document) {
    FbxScene* const scene = document.As<FbxScene>();
    if (!scene || !archive) return false;
    FbxAlembicImporter import(*archive, path, *scene, importer.GetProgress());
    const bool isRead = import.ImportScene();
    if (import.HasLeftOut())
        FbxNotifyUser(manager,
                      "Parts of the Alembic archive are damaged or repeat too often. They were left out.");
    return isRead;
}

}  // namespace fbxkit
