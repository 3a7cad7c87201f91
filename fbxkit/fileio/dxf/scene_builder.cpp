#include "fbxkit/fileio/dxf/scene_builder.h"

#include "fbxkit/fileio/dxf/options.h"
#include "fbxkit/fileio/read_error.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/manager/notification_log.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {

FbxDxfSceneBuilder::FbxDxfSceneBuilder(FbxScene& scene, std::string_view text, const FbxIOSettings& settings,
                                       FbxResultStatus& status)
    : scene(scene),
      parent(scene.GetRootNode()),
      hasReferenceNode(settings.ReadBool(dxf_options::kReferenceNode, true)),
      derivation(settings.ReadEnum(dxf_options::kObjectDerivation, kByLayer)),
      weldsVertices(settings.ReadBool(dxf_options::kWeldVertices, true)),
      pairs(text),
      entities(pairs, layerColors, weldsVertices, FbxDxfEntityReader::kInDrawing),
      blockEntities(pairs, layerColors, weldsVertices, FbxDxfEntityReader::kInBlock),
      meshes(scene, status),
      blocks(scene, names, pairs, blockEntities, meshes) {}

void FbxDxfSceneBuilder::BuildScene() {
    if (hasReferenceNode) CreateReferenceNode();
    const bool isWhole = ReadSections();
    if (blocks.HasLeftOut()) FbxNotifyUser(*scene.GetManager(), GetMissingContent());
    if (isWhole) return;
    scene.Clear();  // a part would look like the whole drawing
    throw FbxReadError("The file ends before the drawing does");
}

FbxUtf8String FbxDxfSceneBuilder::GetMissingContent() const {
    if (blocks.HasLeftOut()) return "Blocks inside themselves or inside too many others were left out";
    if (!blocks.GetOtherFile().empty())
        return FbxUtf8StringConcat("The drawing shows another file, which isn't read: ",
                                   blocks.GetOtherFile());
    std::string_view kind = entities.GetUnreadSurface();
    if (kind.empty()) kind = blockEntities.GetUnreadSurface();
    if (kind.empty()) return {};
    return FbxUtf8StringConcat("The drawing has surfaces of a kind that can't be read: ", kind);
}

/// Stands the drawing up as it is in the file. The scene's Z then points up as well.
void FbxDxfSceneBuilder::CreateReferenceNode() {
    FbxNode* const root = FbxNode::CreateInContainer(&scene, "Fbx_Root");
    root->LclRotation().Set({90, 0, 0});
    parent->AddChildNode(root);
    parent = root;
    scene.GetGlobalSettings()->SetAxisConvention(kZUpAxes);
}

/// Ends with the entities; what comes behind them isn't drawn.
bool FbxDxfSceneBuilder::ReadSections() {
    while (pairs.NextEntity()) {
        if (pairs.GetValue() == "EOF") return true;
        if (pairs.GetValue() != "SECTION" || !pairs.NextInEntity() || pairs.GetCode() != 2) continue;
        if (pairs.GetValue() == "TABLES" && !ReadTables()) return false;
        if (pairs.GetValue() == "BLOCKS") blocks.SetSection(pairs.GetRest());
        if (pairs.GetValue() == "ENTITIES") return ReadEntitySection();
    }
    return false;
}

bool FbxDxfSceneBuilder::ReadEntitySection() {
    switch (derivation) {
        case kByLayer:
            return ReadEntitiesByLayer();
        case kByEntity:
            return ReadEntities();
        case kByBlock:
            return ReadBlockEntities();
        default:
            throw FbxReadError("The option ObjectDerivation has an unknown value");
    }
}

bool FbxDxfSceneBuilder::ReadTables() {
    while (pairs.NextEntity()) {
        if (pairs.GetValue() == "ENDSEC") return true;
        if (pairs.GetValue() == "TABLE" && pairs.NextInEntity() && pairs.Is(2, "LAYER")) ReadLayers();
    }
    return false;
}

/// A layer without a colour has that of the layer before it.
void FbxDxfSceneBuilder::ReadLayers() {
    std::string_view name;
    std::int32_t color = 0;
    while (pairs.NextEntity() && pairs.GetValue() != "ENDTAB") {
        if (pairs.GetValue() != "LAYER") continue;
        while (pairs.NextInEntity()) {
            if (pairs.GetCode() == 2) name = pairs.GetValue();
            if (pairs.GetCode() == 62) color = pairs.GetInteger();
        }
        if (!name.empty()) layerColors.Add(name, color);
    }
}

FbxNode* FbxDxfSceneBuilder::AddMeshNode(std::string_view name, const FbxDxfGeometry& geometry) {
    const FbxDxfMesh mesh = meshes.BuildMesh(geometry);
    if (!mesh.mesh) return nullptr;
    FbxNode* const node = FbxNode::CreateInContainer(&scene, names.MakeUnique(name));
    meshes.Show(mesh, *node);
    parent->AddChildNode(node);
    return node;
}

bool FbxDxfSceneBuilder::ReadEntities() {
    std::string_view name;  // of the entity that the geometry belongs to
    FbxDxfGeometry geometry;
    const auto finish = [&] {
        if (!name.empty()) AddMeshNode(name, geometry);
        name = {};
        geometry = {};
    };
    const bool isWhole = entities.ReadAll(
        [&](std::string_view entity, std::string_view) -> FbxDxfGeometry& {
            finish();
            name = entity;
            return geometry;
        },
        [&](const FbxDxfInsert& insert) {
            finish();
            blocks.Insert(insert, *parent);
        });
    finish();
    return isWhole;
}

bool FbxDxfSceneBuilder::ReadEntitiesByLayer() {
    FbxStringMap<Owned<FbxDxfGeometry>> layers;
    const auto geometryOf = [&](std::string_view, std::string_view layer) -> FbxDxfGeometry& {
        if (const auto* known = layers.FindSlot(layer)) return **known;
        layers.Add(layer, MakeOwned<FbxDxfGeometry>());
        return **layers.FindSlot(layer);
    };
    if (!entities.ReadAll(geometryOf, InsertBlock())) return false;
    for (const auto& [layer, geometry] : layers) {
        FbxNode* const node = AddMeshNode(layer, *geometry);
        if (!node || layerColors.Find(layer) >= 0) continue;
        node->SetVisibility(false);
        node->Show().Set(false);
    }
    return true;
}

bool FbxDxfSceneBuilder::ReadBlockEntities() {
    FbxDxfGeometry geometry;
    bool hasGeometry = false;
    const auto geometryOf = [&](std::string_view, std::string_view) -> FbxDxfGeometry& {
        hasGeometry = true;
        return geometry;
    };
    if (!entities.ReadAll(geometryOf, InsertBlock())) return false;
    if (hasGeometry) AddMeshNode("ENTITIES", geometry);
    return true;
}

}  // namespace fbxkit
