#include "fbxkit/fileio/collada/scene_builder.h"

#include "fbxkit/conversion/scene_unit_conversion.h"
#include "fbxkit/documents/document_info.h"
#include "fbxkit/fileio/collada/elements.h"
#include "fbxkit/fileio/collada/nodes.h"
#include "fbxkit/fileio/collada/restored_name.h"
#include "fbxkit/fileio/collada/text_cursor.h"
#include "fbxkit/fileio/format_reader.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

const _xmlNode* FindVisualScene(FbxColladaContext& context) {
    const _xmlNode* const scene = FbxXmlFindChild(context.root, "scene");
    if (!scene) {
        context.ReportMissingByError("There is no <scene> element in this COLLADA file.");
        return nullptr;
    }
    const _xmlNode* const instance = FbxXmlFindChild(scene, "instance_visual_scene");
    if (!instance) {
        context.ReportMissingByError("There is no <instance_visual_scene> element in the <scene> element.");
        return nullptr;
    }
    if (!FbxXmlFindChild(context.root, "library_visual_scenes")) {
        context.ReportMissingByError("There is no <library_visual_scene> element in this COLLADA file.");
        return nullptr;
    }
    const FbxUtf8String id = FbxColladaGetUrl(instance).id;
    for (const _xmlNode* library : FbxColladaChildren(context.root, "library_visual_scenes")) {
        if (const _xmlNode* visualScene = FbxColladaFindChildByAttribute(library, "id", id))
            return visualScene;
    }
    context.ReportMissingByError("There is no <visual_scene> element with ID \"", id, "\".");
    return nullptr;
}

void SetFrameRate(FbxGlobalSettings& settings, double rate) {
    if (!(rate > 0)) return;
    FbxTimeMode mode = FbxTimeModeFromFrameRate(rate, 1e-8);
    if (mode == FbxTimeMode::kDefault || mode == FbxTimeMode::kCustom) {
        mode = FbxTimeMode::kCustom;
        settings.SetCustomFrameRate(rate);
    }
    settings.SetTimeMode(mode);
}

/// What applications add: the time line and display layers.
void ImportExtra(const FbxColladaContext& context, const _xmlNode* extra, const FbxUtf8String& sceneId,
                 FbxColladaNodeImport& nodes) {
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
            } else if (profile == "MAYA" && name == "layer") {
                nodes.AddLayer(child);
            } else {
                context.ReportWarning("The unsupported element in visual_scene ", profile, " extension: \"",
                                      name, '"');
            }
        }
    }
}

FbxDocumentInfo* ReadDocumentInfo(FbxKitManager& manager, const _xmlNode* asset) {
    auto* const info = FbxDocumentInfo::Create(&manager, "");
    const _xmlNode* const contributor = FbxXmlFindChild(asset, "contributor");
    info->author = FbxColladaReadText(FbxXmlFindChild(contributor, "author"));
    info->comment = FbxColladaReadText(FbxXmlFindChild(contributor, "comments"));
    info->title = FbxColladaReadText(FbxXmlFindChild(asset, "title"));
    info->subject = FbxColladaReadText(FbxXmlFindChild(asset, "subject"));
    info->keywords = FbxColladaReadText(FbxXmlFindChild(asset, "keywords"));
    info->revision = FbxColladaReadText(FbxXmlFindChild(asset, "revision"));
    return info;
}

void RestoreNames(const FbxScene& scene) {
    for (FbxObject* object : scene.GetSrcObjects<FbxObject>())
        object->SetName(FbxColladaRestoreName(object->GetName()));
}

}  // namespace

FbxColladaSceneBuilder::FbxColladaSceneBuilder(FbxScene& scene, _xmlNode* root, std::string_view path,
                                               const FbxFileFacts& facts, bool onlyStill)
    : context(scene, root, path, facts.unit, onlyStill), facts(facts) {}

void FbxColladaSceneBuilder::BuildScene() {
    if (!FbxXmlNameIs(context.root, "COLLADA")) throw FbxReadError("Unable to parse xml/dae file");
    CheckVersion();
    StoreSettings();
    context.animations.IndexDocument();
    ImportVisualScene();
    RestoreNames(context.scene);
}

/// Tells the user of versions that can differ; they are read all the same.
void FbxColladaSceneBuilder::CheckVersion() const {
    const FbxUtf8String version = FbxXmlGetAttributeText(context.root, "version");
    if (version < "1.4") {
        context.ReportWarning("Old Collada format (", version,
                              "). This format is weakly supported and could cause read errors. There is "
                              "strong support for Collada format 1.4.*.");
    } else if (version >= "1.5") {
        context.ReportWarning("Collada format (", version,
                              ")  newer than supported format 1.4.*. Might be weakly supported.");
    }
}

void FbxColladaSceneBuilder::StoreSettings() const {
    FbxScene& scene = context.scene;
    FbxGlobalSettings& settings = *scene.GetGlobalSettings();
    settings.SetAmbientColor({0, 0, 0, 1});
    settings.SetUnitScale(facts.unit);
    settings.SetAxisConvention(facts.axis);
    if (const _xmlNode* const asset = FbxXmlFindChild(context.root, "asset"))
        scene.SetDocumentInfo(ReadDocumentInfo(context.manager, asset));
}

/// Imports the visual scene that the document chooses. Tells the user when there is none.
void FbxColladaSceneBuilder::ImportVisualScene() {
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
            ImportExtra(context, child, id, nodes);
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
