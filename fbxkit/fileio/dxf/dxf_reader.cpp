#include "fbxkit/fileio/dxf/dxf_reader.h"

#include "fbxkit/fileio/dxf/dxf_blocks.h"
#include "fbxkit/fileio/name_uniquifier.h"
#include "fbxkit/foundation/file_content.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/manager/notification_log.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

#define DXF_OPTION(name) "Import|AdvOptGrp|Dxf|" name

namespace fbxkit {

/// What one read of a file needs.
class FbxDxfReader::SceneReader {
public:
    SceneReader(FbxScene& scene, FbxNode& parent, std::string_view text, const FbxIOSettings& settings,
                FbxResultStatus& status)
        : scene(scene),
          parent(parent),
          derivation(settings.ReadEnum(DXF_OPTION("ObjectDerivation"), kByLayer)),
          pairs(text),
          entities(pairs, layerColors, settings.ReadBool(DXF_OPTION("WeldVertices"), true)),
          meshes(scene, status),
          blocks(scene, names, pairs, entities, meshes) {}

    /// Ends with the entities; what comes behind them isn't drawn.
    bool ReadSections();
    bool HasLeftOutBlocks() const { return blocks.HasLeftOut(); }

private:
    bool ReadTables();
    void ReadLayers();
    bool ReadEntities();
    bool ReadEntitiesByLayer();
    bool ReadBlockEntities();
    FbxNode* AddMeshNode(std::string_view name, const FbxDxfGeometry& geometry);
    FbxDxfEntityReader::OnInsert InsertBlock() {
        return [this](const FbxDxfInsert& insert) { blocks.Insert(insert, parent); };
    }

    FbxScene& scene;
    FbxNode& parent;
    int derivation;
    FbxDxfPairs pairs;
    FbxDxfLayerColors layerColors;
    FbxDxfEntityReader entities;
    FbxDxfMeshBuilder meshes;
    FbxNameUniquifier names;
    FbxDxfBlocks blocks;
};

bool FbxDxfReader::SceneReader::ReadSections() {
    while (pairs.NextEntity()) {
        if (pairs.GetValue() == "EOF") return true;
        if (pairs.GetValue() != "SECTION" || !pairs.NextInEntity() || pairs.GetCode() != 2) continue;
        if (pairs.GetValue() == "TABLES" && !ReadTables()) return false;
        if (pairs.GetValue() == "BLOCKS") blocks.SetSection(pairs.GetRest());
        if (pairs.GetValue() != "ENTITIES") continue;
        switch (derivation) {
            case kByLayer:
                return ReadEntitiesByLayer();
            case kByEntity:
                return ReadEntities();
            case kByBlock:
                return ReadBlockEntities();
            default:
                return false;
        }
    }
    return false;
}

bool FbxDxfReader::SceneReader::ReadTables() {
    while (pairs.NextEntity()) {
        if (pairs.GetValue() == "ENDSEC") return true;
        if (pairs.GetValue() == "TABLE" && pairs.NextInEntity() && pairs.Is(2, "LAYER")) ReadLayers();
    }
    return false;
}

/// A layer without a colour has that of the layer before it.
void FbxDxfReader::SceneReader::ReadLayers() {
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

FbxNode* FbxDxfReader::SceneReader::AddMeshNode(std::string_view name, const FbxDxfGeometry& geometry) {
    const FbxDxfMesh mesh = meshes.BuildMesh(geometry);
    if (!mesh.mesh) return nullptr;
    FbxObjectName uniqueName(name);
    names.MakeUnique(uniqueName);
    FbxNode* const node = FbxNode::CreateInContainer(&scene, uniqueName.GetName());
    mesh.GiveTo(*node);
    parent.AddChildNode(node);
    return node;
}

bool FbxDxfReader::SceneReader::ReadEntities() {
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
            blocks.Insert(insert, parent);
        });
    finish();
    return isWhole;
}

bool FbxDxfReader::SceneReader::ReadEntitiesByLayer() {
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

bool FbxDxfReader::SceneReader::ReadBlockEntities() {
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

// The reader

bool FbxDxfReader::OpenPath(std::string_view path) {
    isOpen = FbxReadFileContent(path, text);
    if (!isOpen) status.SetCodeFormatted(kStatusFailure, "File not opened");
    return isOpen;
}

bool FbxDxfReader::ReadDocument(FbxDocument& document) {
    FbxScene* const scene = document.As<FbxScene>();
    if (!scene || !isOpen) {
        status.SetCodeFormatted(kStatusFailure, scene ? "File not opened" : "Document not supported");
        return false;
    }
    FbxNode* parent = scene->GetRootNode();
    if (GetSettings().ReadBool(DXF_OPTION("ReferenceNode"), true)) {
        // It stands the drawing up as it is in the file, so the scene's Z points up as well.
        FbxNode* const root = FbxNode::CreateInContainer(scene, "Fbx_Root");
        root->LclRotation().Set({90, 0, 0});
        parent->AddChildNode(root);
        parent = root;
        scene->GetGlobalSettings()->SetAxisConvention(FbxAxisConvention(3, -2, 0));
    }
    SceneReader reader(*scene, *parent, {text.data(), text.size()}, GetSettings(), status);
    const bool isRead = reader.ReadSections();
    if (reader.HasLeftOutBlocks()) {
        FbxNotifyUser(
            manager,
            "The drawing has blocks that contain themselves or repeat too often. Some were left out.");
    }
    return isRead;
}

}  // namespace fbxkit
