#include "fbxkit/fileio/fbx/version7/engine.h"

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/conversion/legacy_scene.h"
#include "fbxkit/fileio/fbx/objects/legacy_shapes.h"
#include "fbxkit/fileio/fbx/post_read.h"
#include "fbxkit/fileio/fbx/version7/connections.h"
#include "fbxkit/fileio/fbx/version7/dispatcher.h"
#include "fbxkit/fileio/fbx/version7/documents.h"
#include "fbxkit/fileio/fbx/version7/embedded_files.h"
#include "fbxkit/fileio/fbx/version7/vertex_caches.h"
#include "fbxkit/fileio/format_reader.h"
#include "fbxkit/geometry/trim_nurbs_surface.h"
#include "fbxkit/rigging/character.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

/// Gives the document the records of those takes that the user selected and that the file has. The animation
/// itself is made of objects.
void ReadTakes(FbxV7ReadEngine& engine, std::span<const FbxTakeRecord> records) {
    const FbxFieldBlock section(engine.file, "Takes");
    if (!section) return;
    HashMap<FbxUtf8String, const FbxTakeRecord*> byName;
    for (const FbxTakeRecord& record : records) byName.emplace(record.name, &record);
    Vector<FbxTakeRecord> takes;
    engine.file.ForEachField("Take", [&] {
        const auto found = byName.find(engine.file.NextString());
        if (found != byName.end() && found->second->isSelected) takes.push_back(*found->second);
    });
    engine.document.StoreTakeRecords(takes);
    for (FbxAnimStack* stack : engine.scene->GetSrcObjects<FbxAnimStack>()) {
        const auto found = byName.find(stack->GetName());
        if (found != byName.end() && found->second->isSelected) MoveTake(*stack, *found->second);
    }
}

// Steps after the read

void ResolveAnimatedTransforms(FbxScene& scene) {
    for (FbxAnimCurveNode* curveNode : scene.GetSrcObjects<FbxAnimCurveNode>()) {
        if (curveNode->RootProperty().GetDstPropertyCount() != 1) continue;
        curveNode->SetTransformKindFromProperty(curveNode->RootProperty().GetDstProperty());
    }
}

void AddMissingLayers(FbxScene& scene) {
    for (FbxAnimStack* stack : scene.GetSrcObjects<FbxAnimStack>()) {
        if (stack->GetSrcObjectCount<FbxAnimLayer>() != 0) continue;
        stack->ConnectSrcObject(FbxAnimLayer::CreateInContainer(&scene, "Base Layer"));
    }
}

}  // namespace

FbxObject* FbxV7ReadEngine::FindObjectOfAnyClass(std::int64_t id) const {
    if (id == 0 && scene) return scene->GetRootNode();
    const auto found = objectsById.find(id);
    return found == objectsById.end() ? nullptr : found->second;
}

void FbxV7ReadEngine::AddObject(const FbxV7ObjectEntry& entry, FbxObject& object) {
    RegisterObject(entry.id, object);
    entry.document->ConnectSrcObject(&object);
}

bool FbxV7ReadEngine::ReadSections(const FbxFileFacts& facts) {
    if (scene)
        file.ForEachBlock("GlobalSettings", [&] { ReadObjectProperties(*scene->GetGlobalSettings()); });
    if (!ReadDocuments(*this)) return false;
    const FbxReaderNameRecordList references = ReadReferences(*this);
    if (!ReadObjects(*this, ReadDefinitions(*this), references)) return false;
    ReadConnections(*this);
    if (scene && options.animation && !facts.takeRecords.empty()) ReadTakes(*this, facts.takeRecords);
    ReadEmbeddedFiles(*this);
    return true;
}

void FbxV7ReadEngine::FinishScene() {
    ResolveAnimatedTransforms(*scene);
    AddMissingLayers(*scene);
    TakeOverViewers(*this);
    RenumberSwitchedCameras(*scene);
    FbxFixSkeletonInheritTypes(*scene);
    for (FbxTrimNurbsSurface* surface : scene->GetSrcObjects<FbxTrimNurbsSurface>()) {
        surface->RebuildTrimRegions();
    }
    if (options.shapes) ConvertLegacyShapes(*this);
    const int version = file.GetVersionNumber();
    if (version < 7200) MoveTextureAlphas(*scene);
    if (version <= 7200) {
        RenameLightAngles(*scene);
        for (FbxCharacter* character : scene->GetSrcObjects<FbxCharacter>()) character->UpgradeVersion();
    }
    if (version <= 7400) FbxTurnConstraintLinks(*scene);
    if (!options.onlyStill) FindCacheChannelTypes(*scene);
}

}  // namespace fbxkit
