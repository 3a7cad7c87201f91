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
#include "fbxkit/fileio/fbx/objects/geometry_readers.h"
#include "fbxkit/fileio/fbx/objects/model_fields.h"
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

/// Makes a T and lets the reader fill it from the current block.
template <class T, auto Reader = nullptr>
FbxNodeAttribute* ReadAs(Engine& engine, const Entry& entry) {
    T* const attribute = engine.CreateObject<T>(entry, kPluginClass<T>);
    if constexpr (!std::is_null_pointer_v<decltype(Reader)>) {
        if (!attribute) return nullptr;
        if constexpr (std::is_invocable_v<decltype(Reader), Engine&, T&>) {
            if (!Reader(engine, *attribute)) {
                attribute->Destroy();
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
    {"Mesh", ReadAs<FbxMesh, ReadMeshFields>},
    {"Null", ReadAs<FbxNull, ReadNullFields>},
    {"LimbNode", ReadAs<FbxSkeleton, ReadSkeletonFields>},
    {"Limb", ReadAs<FbxSkeleton, ReadSkeletonFields>},
    {"Root", ReadAs<FbxSkeleton, ReadSkeletonFields>},
    {"Effector", ReadAs<FbxSkeleton, ReadSkeletonFields>},
    {"Light", ReadAs<FbxLight, ReadLightFields>},
    {"Camera", ReadAs<FbxCamera, ReadCameraFields>},
    {"CameraStereo", ReadAs<FbxCameraStereo>},
    {"CameraSwitcher", ReadAs<FbxCameraSwitcher, ReadCameraSwitcherFields>},
    {"Marker", ReadAs<FbxMarker, ReadMarkerFields>},
    {"OpticalMarker", ReadAs<FbxMarker, ReadMarkerFields>},
    {"FKEffector", ReadAs<FbxMarker, ReadMarkerFields>},
    {"IKEffector", ReadAs<FbxMarker, ReadMarkerFields>},
    {"Optical", ReadAs<FbxOpticalReference>},
    {"LodGroup", ReadAs<FbxLODGroup>},
    {"Nurb", ReadAs<FbxNurbs, ReadNurbsFields>},
    {"Patch", ReadAs<FbxPatch, ReadPatchFields>},
};

}  // namespace

FbxNodeAttribute* ReadNodeAttribute(FbxLegacyReadEngine& engine, const FbxLegacyObjectEntry& entry) {
    const Row* const row = std::ranges::find(kRows, entry.subType, &Row::subType);
    FbxNodeAttribute* const attribute = row == std::end(kRows) ? nullptr : row->read(engine, entry);
    if (attribute && !entry.fullName.empty()) engine.RegisterObject(entry.fullName, *attribute);
    return attribute;
}

}  // namespace fbxkit
