// Node attributes other than geometry. Their properties say everything; the fields before these are what
// older files have.

#include <algorithm>

#include "fbxkit/fileio/fbx/fbx7_engine.h"
#include "fbxkit/fileio/fbx/fbx7_object_readers.h"
#include "fbxkit/scene/camera_stereo.h"
#include "fbxkit/scene/camera_switcher.h"
#include "fbxkit/scene/marker.h"
#include "fbxkit/scene/null.h"
#include "fbxkit/scene/skeleton.h"

namespace fbxkit {
namespace {

/// The type of an attribute whose subtypes stand in the order of the types.
template <class Type, std::size_t count>
Type FindType(const std::string_view (&subTypes)[count], const FbxV7ObjectEntry& entry) {
    return static_cast<Type>(std::ranges::find(subTypes, entry.subType) - subTypes);
}

// Each sets the property when the field is there.

void ReadDoubleInto(FbxFieldFile& file, std::string_view field, FbxPropertyT<double> property) {
    if (!file.OpenField(field)) return;
    property.Set(file.NextDouble());
    file.CloseField();
}

void ReadBoolInto(FbxFieldFile& file, std::string_view field, FbxPropertyT<bool> property) {
    if (!file.OpenField(field)) return;
    property.Set(file.NextBool());
    file.CloseField();
}

void ReadVectorInto(FbxFieldFile& file, std::string_view field, FbxPropertyT<FbxVec3> property) {
    FbxVec3 vector;
    if (file.ReadDouble3Field(field, vector)) property.Set(vector);
}

void ReadCameraFields(FbxFieldFile& file, const FbxCamera& camera) {
    ReadVectorInto(file, "Position", camera.Position());
    ReadVectorInto(file, "Up", camera.UpVector());
    ReadVectorInto(file, "LookAt", camera.InterestPosition());
    ReadBoolInto(file, "ShowInfoOnMoving", camera.ShowInfoOnMoving());
    ReadBoolInto(file, "ShowAudio", camera.ShowAudio());
    ReadVectorInto(file, "AudioColor", camera.AudioColor());
    ReadDoubleInto(file, "CameraOrthoZoom", camera.OrthoZoom());
}

// Skeletons

constexpr std::string_view kSkeletonSubTypes[] = {"Root", "Limb", "LimbNode", "Effector"};

void ReadSkeletonFields(FbxFieldFile& file, FbxSkeleton& skeleton) {
    constexpr double kCentimetresPerUnit = 100.0;
    if (skeleton.GetSkeletonType() == FbxSkeletonType::kEffector) return;
    if (skeleton.GetSkeletonType() == FbxSkeletonType::kLimb) {
        ReadDoubleInto(file, "LimbLength", skeleton.LimbLength());
    }
    if (const FbxFieldBlock block(file, "Properties"); block) {
        ReadDoubleInto(file, "Size", skeleton.Size());
        FbxVec3 color;
        if (file.ReadDouble3Field("Color", color)) skeleton.SetLimbNodeColor(FbxColorValue(color));
    } else if (skeleton.GetSkeletonType() == FbxSkeletonType::kLimbNode && file.OpenField("Size")) {
        skeleton.Size().Set(file.NextDouble() * kCentimetresPerUnit);
        file.CloseField();
    }
}

// Markers

constexpr std::string_view kMarkerSubTypes[] = {"Marker", "OpticalMarker", "FKEffector", "IKEffector"};

/// The oldest form: a channel of the colour with further ones for its parts, as animation has them.
void ReadMarkerColorChannel(FbxFieldFile& file, const FbxMarker& marker) {
    struct ColorPart {
        std::string_view channel;
        double FbxVec3::*value;
    };
    constexpr ColorPart kParts[] = {{"X", &FbxVec3::x}, {"Y", &FbxVec3::y}, {"Z", &FbxVec3::z}};

    file.ForEachField("Channel", [&] {
        if (FbxObject::StripTypePrefix(file.NextString()) != "Color") return true;
        const FbxFieldBlock colorBlock(file);
        if (!colorBlock) return false;
        FbxVec3 color = marker.Color().Get();
        file.ForEachField("Channel", [&] {
            const auto part =
                std::ranges::find(kParts, FbxObject::StripTypePrefix(file.NextString()), &ColorPart::channel);
            const FbxFieldBlock partBlock(file);
            if (partBlock && part != std::end(kParts)) color.*part->value = file.ReadDoubleField("Default");
        });
        marker.Color().Set(color);
        return false;
    });
}

void ReadMarkerFields(FbxFieldFile& file, FbxMarker& marker) {
    if (const FbxFieldBlock block(file, "Properties"); block) {
        const auto look = static_cast<std::int32_t>(marker.Look().Get());
        marker.Look().Set(static_cast<FbxMarker::Shape>(file.ReadIntField("Look", look)));
        ReadDoubleInto(file, "Size", marker.Size());
        ReadVectorInto(file, "Color", marker.Color());
        ReadVectorInto(file, "IKPivot", marker.IKPivot());
        ReadBoolInto(file, "ShowLabel", marker.ShowLabel());
    } else {
        ReadMarkerColorChannel(file, marker);
    }
    if (marker.GetType() != FbxMarkerType::kIKEffector) return;
    marker.SetIKReachTranslationValue(file.ReadDoubleField("IKReachTranslation"));
    marker.SetIKReachRotationValue(file.ReadDoubleField("IKReachRotation"));
    marker.SetIKPullValue(file.ReadDoubleField("IKPull"));
    marker.SetIKPullHipsValue(file.ReadDoubleField("IKPullHips"));
}

}  // namespace

bool ReadNull(FbxV7ReadEngine& engine, FbxNull& null) {
    if (const FbxFieldBlock block(engine.file, "Properties"); block) {
        ReadDoubleInto(engine.file, "Size", null.Size());
    }
    engine.ReadObjectProperties(null);
    return true;
}

bool ReadCamera(FbxV7ReadEngine& engine, FbxCamera& camera) {
    ReadCameraFields(engine.file, camera);
    engine.ReadObjectProperties(camera);
    return true;
}

bool ReadCameraStereo(FbxV7ReadEngine& engine, FbxCameraStereo& camera) {
    engine.ReadObjectProperties(camera);
    FbxUtf8String path = camera.PrecompFileName().Get();
    FbxUtf8String relativePath = camera.RelativePrecompFileName().Get();
    if (path.IsEmpty() || relativePath.IsEmpty()) return true;
    if (engine.ExtractEmbeddedFile("PrecompFileContent", path, relativePath, camera.GetClassId())) {
        camera.PrecompFileName().Set(path);
        camera.RelativePrecompFileName().Set(relativePath);
    }
    return true;
}

bool ReadCameraSwitcher(FbxV7ReadEngine& engine, FbxCameraSwitcher& switcher) {
    FbxFieldFile& file = engine.file;
    switcher.SetDefaultCameraIndex(file.ReadIntField("CameraId"));
    switcher.ClearCameraNames();
    if (file.OpenField("CameraIndexName")) {
        for (int i = file.ValueCount(); i > 0; --i) {
            switcher.AddCameraName(FbxObject::StripTypePrefix(file.NextString()));
        }
        file.CloseField();
    }
    engine.ReadObjectProperties(switcher);
    return true;
}

bool ReadMarker(FbxV7ReadEngine& engine, FbxMarker& marker, const FbxV7ObjectEntry& entry) {
    marker.SetType(FindType<FbxMarkerType>(kMarkerSubTypes, entry));
    ReadMarkerFields(engine.file, marker);
    engine.ReadObjectProperties(marker);
    return true;
}

bool ReadSkeleton(FbxV7ReadEngine& engine, FbxSkeleton& skeleton, const FbxV7ObjectEntry& entry) {
    skeleton.SetSkeletonType(FindType<FbxSkeletonType>(kSkeletonSubTypes, entry));
    ReadSkeletonFields(engine.file, skeleton);
    engine.ReadObjectProperties(skeleton);
    return true;
}

}  // namespace fbxkit
