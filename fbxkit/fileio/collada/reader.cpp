#include "fbxkit/fileio/collada/reader.h"

#include <libxml/parser.h>

#include "fbxkit/fileio/collada/elements.h"
#include "fbxkit/fileio/collada/scene_builder.h"
#include "fbxkit/fileio/collada/text_cursor.h"
#include "fbxkit/fileio/importer.h"
#include "fbxkit/foundation/file_content.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/manager/notification_log.h"

namespace fbxkit {

void FbxColladaReader::OpenPath(std::string_view newPath) {
    path = newPath;
    Vector<char> text;
    if (!FbxReadFileContent(path, text)) throw FbxReadError("File not opened");
    root = FbxXmlLoadMemory({text.data(), text.size()}, XML_PARSE_HUGE);
    if (!root) throw FbxReadError("Unable to parse xml/dae file");
    ReadAsset(FbxXmlFindChild(root.get(), "asset"));
    ReadTakes();
}

void FbxColladaReader::ReadAsset(const _xmlNode* asset) {
    facts.unit = FbxColladaReadUnit(FbxXmlFindChild(asset, "unit"));
    const _xmlNode* const upAxis = FbxXmlFindChild(asset, "up_axis");
    if (!upAxis) return;
    const FbxUtf8String axis = FbxColladaReadToken(upAxis);
    if (axis == "X_UP") {
        facts.axis = kXUpAxes;
    } else if (axis == "Z_UP") {
        facts.axis = kZUpAxes;
    } else if (axis != "Y_UP") {
        FbxNotifyUser(manager, FbxUtf8StringConcat("Warning: Unrecognized up_axis value: ", axis));
    }
}

void FbxColladaReader::ReadTakes() {
    for (const _xmlNode* library : FbxColladaChildren(root.get(), "library_animation_clips")) {
        for (const _xmlNode* clip : FbxColladaChildren(library, "animation_clip")) {
            facts.takeRecords.emplace_back();
            facts.takeRecords.back().name = FbxXmlGetAttributeText(clip, "id");
        }
    }
}

void FbxColladaReader::ReadScene(FbxScene& scene) {
    const bool onlyStill = GetSettings().ReadBool(kImportOnlyStillOption, false);
    FbxColladaSceneBuilder builder(scene, root.get(), path, facts, onlyStill);
    builder.BuildScene();
    importer.ReportMissingContent(builder.GetMissingContent());
}

}  // namespace fbxkit
