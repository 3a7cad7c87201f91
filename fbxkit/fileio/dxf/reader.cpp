#include "fbxkit/fileio/dxf/reader.h"

#include "fbxkit/fileio/dxf/scene_builder.h"
#include "fbxkit/fileio/importer.h"
#include "fbxkit/foundation/file_content.h"

namespace fbxkit {

void FbxDxfReader::OpenPath(std::string_view path) {
    if (!FbxReadFileContent(path, text)) throw FbxReadError("File not opened");
    if (std::string_view(text.data(), text.size()).starts_with("AutoCAD Binary DXF"))
        throw FbxReadError("Binary DXF files can't be read. Save the drawing as a text DXF file.");
}

void FbxDxfReader::ReadScene(FbxScene& scene) {
    FbxDxfSceneBuilder builder(scene, {text.data(), text.size()}, GetSettings(), status);
    builder.BuildScene();
    importer.ReportMissingContent(builder.GetMissingContent());
    if (!status.IsSuccess())
        importer.ReportMissingContent("Meshes whose faces have corners that don't exist were left out");
}

}  // namespace fbxkit
