#include "fbxkit/fileio/collada/visual_scene.h"

#include "fbxkit/conversion/scene_unit_conversion.h"
#include "fbxkit/fileio/collada/context.h"
#include "fbxkit/fileio/collada/elements.h"
#include "fbxkit/fileio/collada/nodes.h"
#include "fbxkit/fileio/collada/text_cursor.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

const _xmlNode* FindVisualScene(const FbxColladaContext& context) {
    const _xmlNode* const scene = FbxXmlFindChild(context.root, "scene");
    if (!scene) {
        context.ReportError("There is no <scene> element in this COLLADA file.");
        return nullptr;
    }
    const _xmlNode* const instance = FbxXmlFindChild(scene, "instance_visual_scene");
    if (!instance) {
        context.ReportError("There is no <instance_visual_scene> element in the <scene> element.");
        return nullptr;
    }
    if (!FbxXmlFindChild(context.root, "library_visual_scenes")) {
        context.ReportError("There is no <library_visual_scene> element in this COLLADA file.");
        return nullptr;
    }
    const FbxUtf8String id = FbxColladaGetUrl(instance).id;
    for (const _xmlNode* library : FbxColladaChildren(context.root, "library_visual_scenes")) {
        if (const _xmlNode* visualScene = FbxColladaFindChildByAttribute(library, "id", id))
            return visualScene;
    }
    context.ReportError("There is no <visual_scene> element with ID \"", id, "\".");
    return nullptr;
}

void SetFrameRate(FbxGlobalSettings& settings, double rate) {
    if (!(rate > 0)) return;
    FbxTimeMode mode = FbxTimeModeFromFrameRate(rate, 1e-8);
    if (mode == FbxTimeMode::Default || mode == FbxTimeMode::Custom) {
        mode = FbxTimeMode::Custom;
        settings.SetCustomFrameRate(rate);
    }
    settings.SetTimeMode(mode);
}

/// What applications add about the time line.
void ImportExtra(const FbxColladaContext& context, const _xmlNode* extra, const FbxUtf8String& sceneId) {
    FbxGlobalSettings& settings = *context.scene.GetGlobalSettings();
    for (const _xmlNode* technique : FbxColladaChildren(extra, "technique")) {
        const FbxUtf8String profile = FbxXmlGetAttributeText(technique, "profile");
        if (profile != "MAX3D" && profile != "FCOLLADA" && profile != "MAYA") {
            context.ReportWarning("The unsupported technique element with profile \"", profile,
                                  "\" in visual_scene element \"", sceneId, '"');
            continue;
        }
        for (const _xmlNode* child : FbxColladaChildren(technique)) {
            const std::string_view name = FbxColladaGetName(child);
            const double value = FbxColladaReadDouble(child);
            if (profile == "MAX3D" && name == "frame_rate") {
                SetFrameRate(settings, value);
            } else if (profile == "FCOLLADA" && name == "start_time") {
                settings.TimeSpanStart().Set(FbxTimeValue::FromSeconds(value));
            } else if (profile == "FCOLLADA" && name == "end_time") {
                settings.TimeSpanStop().Set(FbxTimeValue::FromSeconds(value));
            } else {
                context.ReportWarning("The unsupported element in visual_scene ", profile, " extension: \"",
                                      name, '"');
            }
        }
    }
}

}  // namespace

void FbxColladaImportVisualScene(FbxColladaContext& context) {
    const _xmlNode* const visualScene = FindVisualScene(context);
    if (!visualScene) return;
    FbxScene& scene = context.scene;
    const FbxUtf8String id = FbxXmlGetAttributeText(visualScene, "id");
    FbxColladaSetNameAndId(scene, FbxXmlGetAttributeText(visualScene, "name"), id);

    FbxColladaNodeImport nodes(context);
    FbxUnitScale unit = context.unit;
    for (_xmlNode* child : FbxColladaChildren(visualScene)) {
        const std::string_view name = FbxColladaGetName(child);
        if (name == "node") {
            if (FbxNode* const node = nodes.ImportNode(child)) scene.GetRootNode()->AddChildNode(node);
        } else if (name == "extra") {
            ImportExtra(context, child, id);
        } else if (name == "asset") {
            if (const _xmlNode* const own = FbxXmlFindChild(child, "unit")) unit = FbxColladaReadUnit(own);
        } else {
            context.ReportError("Structure ", name, " unknown");
        }
    }
    nodes.ConnectNodes();
    if (unit.IsNotEqual(context.unit)) FbxConvertChildrenUnit(*scene.GetRootNode(), unit, context.unit);
}

}  // namespace fbxkit
