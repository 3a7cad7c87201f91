// Node attributes. They stand in a block of their own or, mostly, in that of the model.

#include <algorithm>

#include "fbxkit/attributes/camera_stereo.h"
#include "fbxkit/attributes/camera_switcher.h"
#include "fbxkit/attributes/light.h"
#include "fbxkit/attributes/lod_group.h"
#include "fbxkit/attributes/marker.h"
#include "fbxkit/attributes/null.h"
#include "fbxkit/attributes/optical_reference.h"
#include "fbxkit/attributes/skeleton.h"
#include "fbxkit/fileio/fbx/legacy/engine.h"
#include "fbxkit/fileio/fbx/legacy/object_readers.h"
#include "fbxkit/fileio/fbx/object_class.h"
#include "fbxkit/fileio/fbx/objects/model_fields.h"
#include "fbxkit/fileio/fbx/objects/object_readers.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/nurbs.h"
#include "fbxkit/geometry/patch.h"

namespace fbxkit {
namespace {

using Engine = FbxLegacyReadEngine;
using Entry = FbxLegacyObjectEntry;

void ReadLightFields(FbxFieldFile& file, FbxLight& light) {
    constexpr int kFirstVersionWithValues = 202;
    if (file.ReadIntField("LightTypeVersion") >= kFirstVersionWithValues) {
        FbxVec3 color;
        if (file.ReadDouble3Field("Color", color)) light.Color().Set(color);
        light.Intensity().Set(file.ReadDoubleField("Intensity"));
        light.OuterAngle().Set(file.ReadDoubleField("ConeAngle"));
        light.Fog().Set(file.ReadDoubleField("Fog"));
    }
    light.LightType().Set(static_cast<FbxLight::Type>(file.ReadIntField("LightType")));
    light.CastLightOnObject().Set(file.ReadBoolField("CastLight", true));
}

/// Makes an attribute of class T and lets the reader fill it from the current block. Readers take the engine
/// and may answer false, which destroys the attribute; or they take the file, and the subtype if they want
/// it.
template <class T, auto Reader = nullptr>
FbxNodeAttribute* ReadAttributeAs(Engine& engine, const Entry& entry) {
    T* const attribute = engine.CreateObject<T>(entry, kPluginClass<T>);
    if constexpr (!std::is_null_pointer_v<decltype(Reader)>) {
        if (!attribute) return nullptr;
        if constexpr (std::is_invocable_v<decltype(Reader), Engine&, T&>) {
            if (!Reader(engine, *attribute)) {
                engine.Discard(*attribute);
                return nullptr;
            }
        } else if constexpr (std::is_invocable_v<decltype(Reader), FbxFieldFile&, T&, std::string_view>) {
            Reader(engine.file, *attribute, entry.subType);
        } else {
            Reader(engine.file, *attribute);
        }
    }
    return attribute;
}

struct Row {
    std::string_view subType;
    FbxNodeAttribute* (*read)(Engine& engine, const Entry& entry);
};
constexpr Row kRows[] = {
    {"Mesh", ReadAttributeAs<FbxMesh, ReadMeshFields>},
    {"Null", ReadAttributeAs<FbxNull, ReadNullFields>},
    {"LimbNode", ReadAttributeAs<FbxSkeleton, ReadSkeletonFields>},
    {"Limb", ReadAttributeAs<FbxSkeleton, ReadSkeletonFields>},
    {"Root", ReadAttributeAs<FbxSkeleton, ReadSkeletonFields>},
    {"Effector", ReadAttributeAs<FbxSkeleton, ReadSkeletonFields>},
    {"Light", ReadAttributeAs<FbxLight, ReadLightFields>},
    {"Camera", ReadAttributeAs<FbxCamera, ReadCameraFields>},
    {"CameraStereo", ReadAttributeAs<FbxCameraStereo>},
    {"CameraSwitcher", ReadAttributeAs<FbxCameraSwitcher, ReadCameraSwitcherFields>},
    {"Marker", ReadAttributeAs<FbxMarker, ReadMarkerFields>},
    {"OpticalMarker", ReadAttributeAs<FbxMarker, ReadMarkerFields>},
    {"FKEffector", ReadAttributeAs<FbxMarker, ReadMarkerFields>},
    {"IKEffector", ReadAttributeAs<FbxMarker, ReadMarkerFields>},
    {"Optical", ReadAttributeAs<FbxOpticalReference>},
    {"LodGroup", ReadAttributeAs<FbxLODGroup>},
    {"Nurb", ReadAttributeAs<FbxNurbs, ReadNurbsFields>},
    {"Patch", ReadAttributeAs<FbxPatch, ReadPatchFields>},
};

}  // namespace

FbxNodeAttribute* ReadNodeAttribute(FbxLegacyReadEngine& engine, const FbxLegacyObjectEntry& entry) {
    const Row* const row = std::ranges::find(kRows, entry.subType, &Row::subType);
    FbxNodeAttribute* const attribute = row == std::end(kRows) ? nullptr : row->read(engine, entry);
    if (attribute && !entry.fullName.empty()) engine.RegisterObject(entry.fullName, *attribute);
    return attribute;
}

}  // namespace fbxkit
