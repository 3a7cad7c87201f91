// The "Objects" section. The table in the middle says what becomes of each kind of object.

#include "fbxkit/fileio/fbx/legacy/dispatcher.h"

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/deformation/cache.h"
#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/deformer.h"
#include "fbxkit/deformation/pose.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/deformation/vertex_cache_deformer.h"
#include "fbxkit/documents/container.h"
#include "fbxkit/documents/document.h"
#include "fbxkit/documents/document_info.h"
#include "fbxkit/documents/object_metadata.h"
#include "fbxkit/documents/selection_set.h"
#include "fbxkit/documents/thumbnail.h"
#include "fbxkit/fileio/fbx/legacy/engine.h"
#include "fbxkit/fileio/fbx/legacy/object_readers.h"
#include "fbxkit/fileio/fbx/object_rows.h"
#include "fbxkit/fileio/fbx/objects/object_readers.h"
#include "fbxkit/fileio/fbx/scene_info.h"
#include "fbxkit/geometry/geometry.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/nurbs.h"
#include "fbxkit/geometry/patch.h"
#include "fbxkit/geometry/sub_div.h"
#include "fbxkit/geometry/trim_nurbs_surface.h"
#include "fbxkit/object/collection.h"
#include "fbxkit/object/selection_node.h"
#include "fbxkit/rigging/character.h"
#include "fbxkit/rigging/constraint_parent.h"
#include "fbxkit/rigging/control_set_plug.h"
#include "fbxkit/scene/generic_node.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/node_attribute.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/binding_table.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/implementation.h"
#include "fbxkit/shading/layered_texture.h"
#include "fbxkit/shading/video.h"

namespace fbxkit {
namespace {

using Engine = FbxLegacyReadEngine;
using Entry = FbxLegacyObjectEntry;
using Row = FbxObjectRow<Engine, Entry>;

void ReadPluginParameters(Engine& engine, const Entry& entry) {
    engine.ReadPluginParameters(entry);
}

void ReadDocumentInfo(Engine& engine, const Entry& entry) {
    FbxDocumentInfo* info = ReadSceneInfoContent(engine.file, engine.manager, engine.status, entry.subType);
    if (info) engine.document.SetDocumentInfo(info);
}

void ReadGlobalSettings(Engine& engine, const Entry&) {
    if (FbxGlobalSettings* settings = engine.scene->GetGlobalSettings())
        engine.ReadObjectProperties(*settings);
}

/// Reads a node attribute with an entry of its own. Most stand in the block of their model instead.
void ReadLoneAttribute(Engine& engine, const Entry& entry) {
    FbxNodeAttribute* attribute = ReadNodeAttribute(engine, entry);
    if (!attribute) return;
    engine.ReadObjectProperties(*attribute);
    engine.AddObject(entry, *attribute);
}

bool IsInScene(const Engine& engine, const Entry&) {
    return engine.scene;
}
bool IsOutsideScene(const Engine& engine, const Entry&) {
    return !engine.scene;
}
bool IsKnown(const Engine& engine, const Entry& entry) {
    return engine.FindObject(entry.fullName);
}

// The first row that matches an entry decides what becomes of it.
// clang-format off
constexpr Row kRows[] = {
    {"PluginParameters", "", ReadPluginParameters},
    {"SceneInfo", "", ReadDocumentInfo},
    {"GlobalSettings", "", ReadGlobalSettings, IsInScene},

    {"Model", "", ReadAs<FbxNode, ReadModel>},
    {"NodeAttribute", "", ReadLoneAttribute},
    {"GenericNode", "", ReadAs<FbxGenericNode>, IsInScene},

    {"Geometry", "Mesh", ReadAs<FbxMesh, ReadMesh>},
    {"Geometry", "Subdiv", ReadAs<FbxSubDiv, ReadSubDiv>},
    {"Geometry", "Nurb", ReadAs<FbxNurbs, ReadNurbs>},
    {"Geometry", "NurbsSurface", ReadAs<FbxNurbsSurface, ReadNurbsSurface>},
    {"Geometry", "Patch", ReadAs<FbxPatch, ReadPatch>},
    {"Geometry", "NurbsCurve", ReadAs<FbxNurbsCurve, ReadNurbsCurve>},
    {"Geometry", "TrimNurbsSurface", ReadAs<FbxTrimNurbsSurface, ReadTrimNurbsSurface>},
    {"Geometry", "Boundary", ReadAs<FbxBoundary>},
    {"Geometry", "", ReadUnknown<FbxGeometry>},

    {"Material", "", Skip, IsUnwanted<&FbxReadOptions::materials>},
    {"Material", "", Skip, IsKnown},
    {"Material", "", ReadWith<ReadMaterial>},
    {"Texture", "", Skip, IsUnwanted<&FbxReadOptions::textures>},
    {"Texture", "", ReadAs<FbxFileTexture, ReadTexture>},
    {"LayeredTexture", "", Skip, IsUnwanted<&FbxReadOptions::textures>},
    {"LayeredTexture", "", ReadAs<FbxLayeredTexture, ReadLayeredTexture>},
    {"Video", "", ReadAs<FbxVideo, ReadVideoClip>},
    {"Thumbnail", "", ReadAs<FbxThumbnail, ReadThumbnail>},
    {"Implementation", "", ReadAs<FbxImplementation>},
    {"BindingTable", "", ReadAs<FbxBindingTable, ReadBindingTableWithFiles>},
    {"BindingOperator", "", ReadAs<FbxBindingOperator, ReadBindingTable>},

    {"Deformer", "", Skip, IsOutsideScene},
    {"Deformer", "Skin", ReadAs<FbxSkin, ReadSkin>},
    {"Deformer", "Cluster", ReadAs<FbxCluster, ReadCluster>},
    {"Deformer", "VertexCacheDeformer", ReadAs<FbxVertexCacheDeformer>},
    {"Deformer", "", ReadUnknown<FbxDeformer>},
    {"Pose", "", Skip, IsOutsideScene},
    {"Pose", "BindPose", ReadAs<FbxPose, ReadPose>},
    {"Pose", "RestPose", ReadAs<FbxPose, ReadPose>},
    {"Pose", "CharacterPose", ReadWith<ReadCharacterPose>},
    {"Pose", "", Skip},

    {"Constraint", "Character", Skip, IsUnwanted<&FbxReadOptions::characters>},
    {"Constraint", "Character", ReadAs<FbxCharacter, ReadCharacter>, IsInScene},
    {"Constraint", "", Skip, IsUnwanted<&FbxReadOptions::constraints>},
    {"Constraint", "Parent-Child", ReadAs<FbxConstraintParent, ReadParentConstraint>, IsInScene},
    {"Constraint", "", ReadUnknown<FbxConstraint>, IsInScene},
    {"ControlSetPlug", "ControlSetPlug", ReadAs<FbxControlSetPlug>, IsInScene},
    {"ControlSetPlug", "", Skip, IsInScene},

    {"Container", "", ReadAs<FbxContainer, ReadContainer>, IsInScene},
    {"Cache", "", ReadAs<FbxCache, ReadCache>, IsInScene},

    {"SelectionNode", "", ReadAs<FbxSelectionNode, ReadSelectionNode>},
    {"Collection", "SelectionSet", ReadAs<FbxSelectionSet>},
    {"Collection", "", ReadAs<FbxCollection>},
    {"Document", "", ReadAs<FbxDocument>},
    {"ObjectMetaData", "", ReadAs<FbxObjectMetaData>},
    {"AnimationStack", "", ReadAs<FbxAnimStack>},
    {"AnimationLayer", "", ReadAs<FbxAnimLayer>},

    {"", "", ReadUnknown<FbxObject>},
};
// clang-format on

/// Makes an object of the open field and answers its name.
std::string_view ReadEntry(Engine& engine, std::string_view typeName) {
    FbxFieldFile& file = engine.file;
    Entry entry;
    entry.typeName = typeName;
    entry.fullName = file.NextString();
    entry.name = FbxObject::StripTypePrefix(entry.fullName);
    entry.subType = file.NextString();
    if (file.NextString() == "ReferenceTo") entry.reference = engine.FindReference(file.NextString());
    if (const FbxFieldBlock block(file); block) ReadObject(engine, entry);
    return entry.name;
}

}  // namespace

std::vector<FbxObjectKind> FbxGetLegacyKinds() {
    return FbxKindsOf(kRows);
}

bool ReadObjects(FbxLegacyReadEngine& engine, Vector<FbxUtf8String> types) {
    const FbxFieldBlock section(engine.file, "Objects");
    if (!section) return true;
    AddTypesOfObjects(engine.file, types);
    return ReadEntries(engine, types, [&](std::string_view typeName) { return ReadEntry(engine, typeName); });
}

void ReadObject(FbxLegacyReadEngine& engine, const FbxLegacyObjectEntry& entry) {
    for (const Row& row : kRows) {
        if (row.Matches(engine, entry)) return row.read(engine, entry);
    }
}

}  // namespace fbxkit
