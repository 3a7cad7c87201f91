// The "Objects" section. The table in the middle says what becomes of each kind of object.

#include "fbxkit/fileio/fbx/version7/dispatcher.h"

#include <algorithm>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/attributes/cached_effect.h"
#include "fbxkit/attributes/camera_stereo.h"
#include "fbxkit/attributes/camera_switcher.h"
#include "fbxkit/attributes/light.h"
#include "fbxkit/attributes/lod_group.h"
#include "fbxkit/attributes/marker.h"
#include "fbxkit/attributes/null.h"
#include "fbxkit/attributes/optical_reference.h"
#include "fbxkit/attributes/skeleton.h"
#include "fbxkit/deformation/blend_shape.h"
#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/deformation/cache.h"
#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/pose.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/deformation/vertex_cache_deformer.h"
#include "fbxkit/documents/container.h"
#include "fbxkit/documents/document.h"
#include "fbxkit/documents/object_metadata.h"
#include "fbxkit/documents/scene_reference.h"
#include "fbxkit/documents/selection_set.h"
#include "fbxkit/documents/thumbnail.h"
#include "fbxkit/fileio/fbx/object_rows.h"
#include "fbxkit/fileio/fbx/objects/object_readers.h"
#include "fbxkit/fileio/fbx/scene_info.h"
#include "fbxkit/fileio/fbx/version7/engine.h"
#include "fbxkit/fileio/fbx/version7/object_readers.h"
#include "fbxkit/geometry/geometry.h"
#include "fbxkit/geometry/line.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/nurbs.h"
#include "fbxkit/geometry/patch.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/geometry/trim_nurbs_surface.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/object/collection.h"
#include "fbxkit/object/selection_node.h"
#include "fbxkit/rigging/character.h"
#include "fbxkit/rigging/constraint_parent.h"
#include "fbxkit/rigging/control_set_plug.h"
#include "fbxkit/scene/audio.h"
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

using Engine = FbxV7ReadEngine;
using Entry = FbxV7ObjectEntry;
using Row = FbxObjectRow<Engine, Entry>;

void ReadPluginParameters(Engine& engine, const Entry& entry) {
    engine.ReadPluginParameters(entry);
    ReadUnknown<FbxObject>(engine, entry);
}

void ReadGlobalSettings(Engine& engine, const Entry& entry) {
    if (FbxGlobalSettings* settings = entry.document->As<FbxScene>()->GetGlobalSettings())
        engine.ReadObjectProperties(*settings);
}

/// Reads a record of another scene file, which the manager keeps. Nothing can be connected to it, so it gets
/// no id.
void ReadSceneReference(Engine& engine, const Entry& entry) {
    auto* reference = engine.CreateObject<FbxSceneReference>(entry);
    if (!reference) return;
    engine.ReadObjectProperties(*reference);
    engine.manager.AddReference(*reference);
    entry.document->ConnectSrcObject(reference);
}

// When rows apply.

bool IsInScene(const Engine&, const Entry& entry) {
    return entry.document->Is<FbxScene>();
}
bool IsOutsideScene(const Engine& engine, const Entry& entry) {
    return !IsInScene(engine, entry);
}
bool HasNoId(const Engine&, const Entry& entry) {
    return entry.id == 0;
}
bool IsKnown(const Engine& engine, const Entry& entry) {
    return engine.FindObject(entry.id) != nullptr;
}
bool AreTakesUnwanted(const Engine& engine, const Entry&) {
    return !engine.options.animation && !engine.options.audio;
}
bool AreCurvesUnwanted(const Engine& engine, const Entry&) {
    return !engine.options.animation || engine.options.onlyStill;
}

// The first row that matches an entry decides what becomes of it.
// clang-format off
constexpr Row kRows[] = {
    {"SceneInfo", "", Skip},
    {"Model", "", ReadAs<FbxNode, ReadModel>},

    {"NodeAttribute", "", Skip, HasNoId},
    {"NodeAttribute", "LimbNode", ReadAs<FbxSkeleton, ReadSkeleton>},
    {"NodeAttribute", "Limb", ReadAs<FbxSkeleton, ReadSkeleton>},
    {"NodeAttribute", "Root", ReadAs<FbxSkeleton, ReadSkeleton>},
    {"NodeAttribute", "Effector", ReadAs<FbxSkeleton, ReadSkeleton>},
    {"NodeAttribute", "Null", ReadAs<FbxNull, ReadNull>},
    {"NodeAttribute", "Light", ReadAs<FbxLight>},
    {"NodeAttribute", "Camera", ReadAs<FbxCamera, ReadCamera>},
    {"NodeAttribute", "CameraStereo", ReadAs<FbxCameraStereo, ReadCameraStereo>},
    {"NodeAttribute", "CameraSwitcher", ReadAs<FbxCameraSwitcher, ReadCameraSwitcher>},
    {"NodeAttribute", "LodGroup", ReadAs<FbxLODGroup>},
    {"NodeAttribute", "CachedEffect", ReadAs<FbxCachedEffect>},
    {"NodeAttribute", "Optical", ReadAs<FbxOpticalReference>},
    {"NodeAttribute", "Marker", ReadAs<FbxMarker, ReadMarker>},
    {"NodeAttribute", "OpticalMarker", ReadAs<FbxMarker, ReadMarker>},
    {"NodeAttribute", "FKEffector", ReadAs<FbxMarker, ReadMarker>},
    {"NodeAttribute", "IKEffector", ReadAs<FbxMarker, ReadMarker>},
    {"NodeAttribute", "", ReadUnknown<FbxNodeAttribute>},

    {"GenericNode", "", ReadAs<FbxGenericNode>},

    {"Geometry", "Mesh", ReadAs<FbxMesh, ReadMesh>},
    {"Geometry", "Nurb", ReadAs<FbxNurbs, ReadNurbs>},
    {"Geometry", "NurbsSurface", ReadAs<FbxNurbsSurface, ReadNurbsSurface>},
    {"Geometry", "Patch", ReadAs<FbxPatch, ReadPatch>},
    {"Geometry", "NurbsCurve", ReadAs<FbxNurbsCurve, ReadNurbsCurve>},
    {"Geometry", "TrimNurbsSurface", ReadAs<FbxTrimNurbsSurface, ReadTrimNurbsSurface>},
    {"Geometry", "Boundary", ReadAs<FbxBoundary>},
    {"Geometry", "Line", ReadAs<FbxLine, ReadLine>},
    {"Geometry", "Shape", ReadAs<FbxShape, ReadShape>, IsWanted<&FbxReadOptions::shapes>},
    {"Geometry", "", ReadUnknown<FbxGeometry>},

    {"Material", "", Skip, IsUnwanted<&FbxReadOptions::materials>},
    {"Material", "", Skip, IsKnown},
    {"Material", "", ReadWith<ReadMaterial>},
    {"Texture", "", Skip, IsUnwanted<&FbxReadOptions::textures>},
    {"Texture", "", ReadAs<FbxFileTexture, ReadTexture>},
    {"LayeredTexture", "", Skip, IsUnwanted<&FbxReadOptions::textures>},
    {"LayeredTexture", "", ReadAs<FbxLayeredTexture, ReadLayeredTexture>},
    {"ProceduralTexture", "", Skip, IsUnwanted<&FbxReadOptions::textures>},
    {"ProceduralTexture", "", ReadAs<FbxProceduralTexture>},
    {"Video", "", ReadAs<FbxVideo, ReadVideo>},
    {"Thumbnail", "", ReadAs<FbxThumbnail, ReadThumbnail>},
    {"Implementation", "", ReadAs<FbxImplementation>},
    {"BindingTable", "", ReadAs<FbxBindingTable, ReadBindingTable>},
    {"BindingOperator", "", ReadAs<FbxBindingOperator, ReadBindingTable>},

    {"Deformer", "", Skip, IsOutsideScene},
    {"Deformer", "Skin", ReadAs<FbxSkin, ReadSkin>},
    {"Deformer", "Cluster", ReadAs<FbxCluster, ReadCluster>},
    {"Deformer", "VertexCacheDeformer", ReadAs<FbxVertexCacheDeformer>},
    {"Deformer", "BlendShape", Skip, IsUnwanted<&FbxReadOptions::shapes>},
    {"Deformer", "BlendShape", ReadAs<FbxBlendShape>},
    {"Deformer", "BlendShapeChannel", Skip, IsUnwanted<&FbxReadOptions::shapes>},
    {"Deformer", "BlendShapeChannel", ReadAs<FbxBlendShapeChannel, ReadBlendShapeChannel>},
    {"Deformer", "", ReadUnknown<FbxDeformer>},
    {"Cache", "", ReadAs<FbxCache, ReadCache>, IsInScene},

    {"Pose", "", Skip, IsOutsideScene},
    {"Pose", "BindPose", ReadAs<FbxPose, ReadPose>},
    {"Pose", "RestPose", ReadAs<FbxPose, ReadPose>},
    {"Pose", "CharacterPose", ReadWith<ReadCharacterPose>},
    {"Pose", "", Skip},
    {"GlobalSettings", "", ReadGlobalSettings, IsInScene},

    {"Constraint", "Character", ReadAs<FbxCharacter, ReadCharacter>},
    {"Constraint", "", Skip, IsUnwanted<&FbxReadOptions::constraints>},
    {"Constraint", "Parent-Child", ReadAs<FbxConstraintParent, ReadParentConstraint>},
    {"Constraint", "", ReadUnknown<FbxConstraint>},
    {"ControlSetPlug", "ControlSetPlug", ReadAs<FbxControlSetPlug>, IsInScene},
    {"ControlSetPlug", "", Skip, IsInScene},

    {"SelectionNode", "", ReadAs<FbxSelectionNode, ReadSelectionNode>},
    {"Collection", "SelectionSet", ReadAs<FbxSelectionSet>},
    {"Collection", "", ReadAs<FbxCollection>},
    {"Document", "", ReadAs<FbxDocument>},

    {"AnimationStack", "", Skip, AreTakesUnwanted},
    {"AnimationStack", "", ReadAs<FbxAnimStack>},
    {"AnimationLayer", "", Skip, IsUnwanted<&FbxReadOptions::animation>},
    {"AnimationLayer", "", ReadAs<FbxAnimLayer>},
    {"AnimationCurveNode", "", Skip, AreCurvesUnwanted},
    {"AnimationCurveNode", "", ReadAs<FbxAnimCurveNode, ReadAnimCurveNode>},
    {"AnimationCurve", "", Skip, AreCurvesUnwanted},
    {"AnimationCurve", "", ReadAs<FbxAnimCurve, ReadAnimCurve>},
    {"AudioLayer", "", Skip, IsUnwanted<&FbxReadOptions::audio>},
    {"AudioLayer", "", ReadAs<FbxAudioLayer>},
    {"Audio", "", Skip, IsUnwanted<&FbxReadOptions::audio>},
    {"Audio", "", ReadAs<FbxAudio, ReadMediaClip>},

    {"Container", "", ReadAs<FbxContainer, ReadContainer>, IsInScene},
    {"ObjectMetaData", "", ReadAs<FbxObjectMetaData>},
    {"SceneReference", "", ReadSceneReference},
    {"PluginParameters", "", ReadPluginParameters},
    {"", "", ReadUnknown<FbxObject>},
};
// clang-format on

void ReadObject(Engine& engine, const Entry& entry) {
    for (const Row& row : kRows) {
        if (row.Matches(engine, entry)) return row.read(engine, entry);
    }
}

// Entries

// Readers of these types find what they refer to, or are themselves found by others.
constexpr std::string_view kFirstTypes[] = {"NodeAttribute",     "Model",   "Material",
                                            "ProceduralTexture", "Texture", "Video"};
constexpr std::string_view kLastTypes[] = {"Constraint", "TimelineX", "TimelineXTrack", "Clip", "Folder"};

/// The place of a type among all: negative for the first types, positive for the last ones, 0 for the rest.
int RankOf(std::string_view type) {
    const auto first = std::ranges::find(kFirstTypes, type);
    if (first != std::end(kFirstTypes)) return static_cast<int>(first - std::end(kFirstTypes));
    const auto last = std::ranges::find(kLastTypes, type);
    return last == std::end(kLastTypes) ? 0 : static_cast<int>(last - std::begin(kLastTypes)) + 1;
}

FbxObject* FindReference(const FbxV7ReadEngine& engine, const FbxReaderNameRecordList& references,
                         std::string_view name) {
    const FbxReaderNameRecord* record = references.Find(name);
    if (!record) return nullptr;
    return record->isExternal ? record->resolvedObject : engine.FindObject(record->objectId);
}

/// Makes an object of the open field and answers its name.
std::string_view ReadEntry(Engine& engine, std::string_view typeName,
                           const FbxReaderNameRecordList& references) {
    FbxFieldFile& file = engine.file;
    Entry entry;
    entry.typeName = typeName;
    entry.document = &engine.document;
    entry.id = file.NextInt64();
    entry.name = FbxObject::StripTypePrefix(file.NextString());
    entry.subType = file.NextString();
    std::string_view keyword = file.NextString();
    if (keyword == "ReferenceTo") entry.reference = FindReference(engine, references, file.NextString());
    if (!keyword.empty() && keyword != "Doc") keyword = file.NextString();
    if (keyword == "Doc") {
        if (auto* document = engine.FindObject<FbxDocument>(file.NextInt64())) entry.document = document;
    }
    if (const FbxFieldBlock block(file); block) ReadObject(engine, entry);
    return entry.name;
}

/// Reads the arrays of the large meshes in the current block on several threads, for ReadMesh to find.
void ReadMeshArraysAhead(Engine& engine) {
    constexpr std::int64_t kLeastSize = 1 << 16;
    FbxFieldFile& file = engine.file;
    file.ForEachField("Geometry", [&] {
        if (file.GetLoadedBlockSize() < kLeastSize) return;
        file.NextInt64();
        file.NextString();
        if (file.NextString() != "Mesh") return;
        if (const FbxFieldBlock block(file); block) PlanMeshArrays(engine);
    });
    file.RewindScope();
    file.ReadPlannedArrays();
}

/// Forgets the arrays that were read ahead, before their block is left.
struct ArrayDropper {
    FbxFieldFile& file;
    ~ArrayDropper() { file.DropPlannedArrays(); }
};

}  // namespace

std::vector<FbxObjectKind> FbxGetVersion7Kinds() {
    return FbxKindsOf(kRows);
}

bool ReadObjects(FbxV7ReadEngine& engine, Vector<FbxUtf8String> types,
                 const FbxReaderNameRecordList& references) {
    const FbxFieldBlock section(engine.file, "Objects");
    if (!section) return true;
    const ArrayDropper dropper{engine.file};
    ReadMeshArraysAhead(engine);
    AddTypesOfObjects(engine.file, types);
    std::ranges::stable_sort(types, {}, [](const FbxUtf8String& type) { return RankOf(type); });
    return ReadEntries(engine, types,
                       [&](std::string_view typeName) { return ReadEntry(engine, typeName, references); });
}

}  // namespace fbxkit
