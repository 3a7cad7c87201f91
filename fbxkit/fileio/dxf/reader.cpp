#include "fbxkit/fileio/dxf/reader.h"

#include "fbxkit/fileio/dxf/scene_builder.h"
#include "fbxkit/foundation/file_content.h"

namespace fbxkit {

void FbxDxfReader::OpenPath(std::string_view path) {
    if (!FbxReadFileContent(path, text)) throw FbxReadError("File not opened");
}

void FbxDxfReader::ReadScene(FbxScene& scene) {
    FbxDxfSceneBuilder(scene, {text.data(), text.size()}, GetSettings(), status).BuildScene();
}

}  // namespace fbxkit
