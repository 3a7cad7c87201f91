#include "fbxkit/fileio/obj/reader.h"

#include "fbxkit/fileio/importer.h"
#include "fbxkit/fileio/obj/options.h"
#include "fbxkit/fileio/obj/scene_builder.h"
#include "fbxkit/foundation/file_content.h"
#include "fbxkit/manager/io_settings.h"

namespace fbxkit {

void FbxObjReader::OpenPath(std::string_view newPath) {
    path = newPath;
    if (!FbxReadFileContent(path, text)) throw FbxReadError("File not opened");
}

void FbxObjReader::ReadScene(FbxScene& scene) {
    FbxObjSceneBuilder builder(scene, path, {text.data(), text.size()});
    builder.BuildScene(GetSettings().ReadBool(obj_options::kReferenceNode, true));
    importer.ReportMissingContent(text.empty() ? "The file is empty" : builder.GetMissingContent());
}

}  // namespace fbxkit
