#include "fbxkit/fileio/fbx/fbx7_dispatcher.h"

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/fileio/fbx/fbx7_engine.h"
#include "fbxkit/fileio/fbx/fbx7_object_readers.h"
#include "fbxkit/geometry/geometry.h"
#include "fbxkit/geometry/line.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/nurbs.h"
#include "fbxkit/geometry/patch.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/geometry/trim_nurbs_surface.h"
#include "fbxkit/object/collection.h"
#include "fbxkit/object/selection_node.h"
#include "fbxkit/scene/audio.h"
#include "fbxkit/scene/document.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/node_attribute.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/scene/thumbnail.h"

namespace fbxkit {
namespace {

using Engine = FbxV7ReadEngine;
using Entry = FbxV7ObjectEntry;

/// A plug-in can have a class of its own for these objects.
template <class T>
constexpr std::string_view kPluginClass = {};
template <>
constexpr std::string_view kPluginClass<FbxFileTexture> = "\101\104\123\113TextureDefinition";
template <>
constexpr std::string_view kPluginClass<FbxLight> = "\101\104\123\113LightDefinition";

// What rows can do with an entry.

void Skip(Engine&, const Entry&) {}

/// Makes a T and lets the reader fill it; without a reader it gets its properties.
template <class T, auto Reader = nullptr>
void ReadAs(Engine& engine, const Entry& entry) {
    T* object = engine.CreateObject<T>(entry, kPluginClass<T>);
    if (!object) return;
    bool isRead = true;
    if constexpr (std::is_null_pointer_v<decltype(Reader)>) {
        engine.ReadObjectProperties(*object);
    } else if constexpr (std::is_invocable_v<decltype(Reader), Engine&, T&, const Entry&>) {
        isRead = Reader(engine, *object, entry);
    } else {
        isRead = Reader(engine, *object);
    }
    if (isRead) {
        engine.AddObject(entry, *object);
    } else if (object != entry.reference) {
        object->Destroy();
    }
}

/// For types that the file may have invented, or taken from a plug-in.
template <class Parent>
void ReadUnknown(Engine& engine, const Entry& entry) {
    FbxObject* object = engine.CreateGenericObject(entry, Parent::ClassId());
    if (!object) return;
    engine.ReadObjectProperties(*object);
    engine.AddObject(entry, *object);
}

/// For readers that choose the class.
template <FbxObject* (*Reader)(Engine&, const Entry&)>
void ReadWith(Engine& engine, const Entry& entry) {
    if (FbxObject* object = Reader(engine, entry)) engine.AddObject(entry, *object);
}

void ReadSceneSettings(Engine& engine, const Entry&) {
    if (FbxGlobalSettings* settings = engine.scene->GetGlobalSettings())
        ReadGlobalSettings(engine, *settings);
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
template <bool FbxV7ReadOptions::*option>
bool IsWanted(const Engine& engine, const Entry&) {
    return engine.options.*option;
}
template <bool FbxV7ReadOptions::*option>
bool IsUnwanted(const Engine& engine, const Entry& entry) {
    return !IsWanted<option>(engine, entry);
}
bool AreTakesUnwanted(const Engine& engine, const Entry&) {
    return !engine.options.animation && !engine.options.audio;
}

struct Row {
    std::string_view typeName;  // empty for all
    std::string_view subType;   // empty for all
    void (*read)(Engine& engine, const Entry& entry);
    bool (*applies)(const Engine& engine, const Entry& entry) = nullptr;

    bool Matches(const Engine& engine, const Entry& entry) const {
        return (typeName.empty() || typeName == entry.typeName) &&
               (subType.empty() || subType == entry.subType) && (!applies || applies(engine, entry));
    }
};

// The first row that matches an entry decides what becomes of it.
// clang-format off
constexpr Row kRows[] = {
    {"SceneInfo", "", Skip},
    {"Model", "", ReadAs<FbxNode, ReadModel>},

    {"NodeAttribute", "", Skip, HasNoId},
    {"NodeAttribute", "", ReadUnknown<FbxNodeAttribute>},

    {"Geometry", "Mesh", ReadAs<FbxMesh>},
    {"Geometry", "Nurb", ReadAs<FbxNurbs>},
    {"Geometry", "NurbsSurface", ReadAs<FbxNurbsSurface>},
    {"Geometry", "Patch", ReadAs<FbxPatch>},
    {"Geometry", "NurbsCurve", ReadAs<FbxNurbsCurve>},
    {"Geometry", "TrimNurbsSurface", ReadAs<FbxTrimNurbsSurface>},
    {"Geometry", "Boundary", ReadAs<FbxBoundary>},
    {"Geometry", "Line", ReadAs<FbxLine>},
    {"Geometry", "Shape", ReadAs<FbxShape>, IsWanted<&FbxV7ReadOptions::shapes>},
    {"Geometry", "", ReadUnknown<FbxGeometry>},

    {"Material", "", Skip, IsKnown},

    {"Thumbnail", "", ReadAs<FbxThumbnail, ReadThumbnail>},
    {"Deformer", "", Skip, IsOutsideScene},
    {"Pose", "", Skip, IsOutsideScene},
    {"GlobalSettings", "", ReadSceneSettings, IsInScene},

    {"SelectionNode", "", ReadAs<FbxSelectionNode>},
    {"Collection", "", ReadAs<FbxCollection>},
    {"Document", "", ReadAs<FbxDocument>},

    {"AnimationStack", "", Skip, AreTakesUnwanted},
    {"AnimationStack", "", ReadAs<FbxAnimStack>},
    {"AnimationLayer", "", Skip, IsUnwanted<&FbxV7ReadOptions::animation>},
    {"AnimationLayer", "", ReadAs<FbxAnimLayer>},
    {"AnimationCurveNode", "", Skip, IsUnwanted<&FbxV7ReadOptions::animation>},
    {"AnimationCurveNode", "", ReadAs<FbxAnimCurveNode>},
    {"AnimationCurve", "", Skip, IsUnwanted<&FbxV7ReadOptions::animation>},
    {"AnimationCurve", "", ReadAs<FbxAnimCurve>},
    {"AudioLayer", "", Skip, IsUnwanted<&FbxV7ReadOptions::audio>},
    {"AudioLayer", "", ReadAs<FbxAudioLayer>},
    {"Audio", "", Skip, IsUnwanted<&FbxV7ReadOptions::audio>},
    {"Audio", "", ReadAs<FbxAudio>},

    {"", "", ReadUnknown<FbxObject>},
};
// clang-format on

}  // namespace

void ReadObject(FbxV7ReadEngine& engine, const FbxV7ObjectEntry& entry) {
    for (const Row& row : kRows) {
        if (row.Matches(engine, entry)) return row.read(engine, entry);
    }
}

}  // namespace fbxkit
