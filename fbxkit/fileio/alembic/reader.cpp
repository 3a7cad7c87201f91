#include "fbxkit/fileio/alembic/reader.h"

#include "fbxkit/fileio/alembic/scene_builder.h"
#include "fbxkit/fileio/importer.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/manager/manager.h"

namespace fbxkit {

FbxAlembicReader::FbxAlembicReader(FbxImporter& importer) : FbxFormatReader(importer) {}
FbxAlembicReader::~FbxAlembicReader() = default;

void FbxAlembicReader::OpenPath(std::string_view newPath) {
    path = newPath;
    archive = MakeOwned<FbxOgawaArchive>(importer.GetManager()->GetService<FbxLoadBudget>());
    FbxOgawaArchive::Format format{};
    bool isOpen = false;
    try {
        isOpen = archive->Open(path, format);
    } catch (const FbxReadError&) {
        // Whatever is damaged, the format is what helps the user.
    }
    constexpr const char* kFormats[] = {"HDF5", "Ogawa", "Unknown"};
    if (!isOpen) {
        throw FbxReadError(FbxUtf8StringConcat("Invalid or unsupported Alembic archive (",
                                               kFormats[static_cast<int>(format)], ')'));
    }
}

void FbxAlembicReader::ReadScene(FbxScene& scene) {
    const bool onlyStill = importer.GetIOSettings().ReadBool(kImportOnlyStillOption, false);
    FbxAlembicSceneBuilder builder(*archive, path, scene, importer.GetProgress(), {.animation = !onlyStill});
    builder.BuildScene();
    importer.ReportMissingContent(builder.GetMissingContent());
}

}  // namespace fbxkit
