#include "fbxkit/fileio/fbx/objects/model_fields.h"

#include <algorithm>

#include "fbxkit/attributes/camera_stereo.h"
#include "fbxkit/attributes/camera_switcher.h"
#include "fbxkit/attributes/marker.h"
#include "fbxkit/attributes/null.h"
#include "fbxkit/attributes/skeleton.h"
#include "fbxkit/fileio/fbx/read_engine.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

/// The first version of models with the present rules for skeletons. FbxFixSkeletonInheritTypes mends older
/// ones.
constexpr int kFirstModernVersion = 232;

/// The letters of the shading modes from 1 on. Any other letter is mode 0.
constexpr std::string_view kShadingLetters = "WFYTU";

constexpr std::string_view kCullingNames[] = {"CullingOff", "CullingOnCCW", "CullingOnCW"};

FbxNodeCullingMode ParseCulling(std::string_view name) {
    const auto found = std::find(std::begin(kCullingNames), std::end(kCullingNames), name);
    return found == std::end(kCullingNames)
               ? FbxNodeCullingMode::kOff
               : static_cast<FbxNodeCullingMode>(found - std::begin(kCullingNames));
}

FbxVec4 ReadRotation(FbxFieldFile& file, std::string_view name) {
    FbxVec3 angles;
    file.ReadDouble3Field(name, angles);
    return {angles.x, angles.y, angles.z, 0};
}

/// The type that a subtype of the file names. The subtypes must stand in the order of the types.
template <class Type, std::size_t count>
Type FindType(const std::string_view (&subTypes)[count], std::string_view subType) {
    return static_cast<Type>(std::ranges::find(subTypes, subType) - subTypes);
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

/// Reads the colour of a marker from the channel "Color", where the oldest files have it, with a channel for
/// each of its parts.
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
            if (!partBlock || part == std::end(kParts)) return;
            double& value = color.*part->value;
            value = file.ReadDoubleField("Default", value);
        });
        marker.Color().Set(color);
        return false;
    });
    file.RewindScope();  // the animation reads the channels too
}

constexpr std::string_view kMarkerSubTypes[] = {"Marker", "OpticalMarker", "FKEffector", "IKEffector"};
constexpr std::string_view kSkeletonSubTypes[] = {"Root", "Limb", "LimbNode", "Effector"};

}  // namespace

void ReadModelFields(FbxFieldFile& file, FbxNode& node) {
    if (file.ReadIntField("Version", 100) < kFirstModernVersion) node.SetLegacyModel(true);
    node.SetShadingMode(
        static_cast<FbxNodeShadingMode>(kShadingLetters.find(file.ReadCharField("Shading")) + 1));
    node.SetCullingMode(ParseCulling(file.ReadStringField("Culling")));
    node.SetPostTargetRotation(ReadRotation(file, "PostTargetRotation"));
    node.SetTargetUpRotation(ReadRotation(file, "UpTargetRotation"));
}

void ReadNullFields(FbxFieldFile& file, FbxNull& null) {
    if (const FbxFieldBlock block(file, "Properties"); block) ReadDoubleInto(file, "Size", null.Size());
}

void ReadCameraPlace(FbxFieldFile& file, const FbxCamera& camera) {
    ReadVectorInto(file, "Position", camera.Position());
    ReadVectorInto(file, "Up", camera.UpVector());
    ReadVectorInto(file, "LookAt", camera.InterestPosition());
}

void ReadCameraFields(FbxFieldFile& file, FbxCamera& camera) {
    ReadCameraPlace(file, camera);
    ReadBoolInto(file, "ShowInfoOnMoving", camera.ShowInfoOnMoving());
    ReadBoolInto(file, "ShowAudio", camera.ShowAudio());
    ReadVectorInto(file, "AudioColor", camera.AudioColor());
    ReadDoubleInto(file, "CameraOrthoZoom", camera.OrthoZoom());
}

void ReadCameraSwitcherFields(FbxFieldFile& file, FbxCameraSwitcher& switcher) {
    switcher.SetDefaultCameraIndex(file.ReadIntField("CameraId"));
    switcher.ClearCameraNames();
    if (!file.OpenField("CameraIndexName")) return;
    for (int i = file.ValueCount(); i > 0; --i) {
        switcher.AddCameraName(FbxObject::StripTypePrefix(file.NextString()));
    }
    file.CloseField();
}

void ReadMarkerFields(FbxFieldFile& file, FbxMarker& marker, std::string_view subType) {
    marker.SetType(FindType<FbxMarkerType>(kMarkerSubTypes, subType));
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

void ReadSkeletonFields(FbxFieldFile& file, FbxSkeleton& skeleton, std::string_view subType) {
    skeleton.SetSkeletonType(FindType<FbxSkeletonType>(kSkeletonSubTypes, subType));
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

void ExtractStereoFile(FbxReadEngine& engine, FbxCameraStereo& camera) {
    FbxUtf8String path = camera.PrecompFileName().Get();
    FbxUtf8String relativePath = camera.RelativePrecompFileName().Get();
    if (path.IsEmpty() || relativePath.IsEmpty()) return;
    if (engine.ExtractEmbeddedFile("PrecompFileContent", path, relativePath, camera.GetClassId())) {
        camera.PrecompFileName().Set(path);
        camera.RelativePrecompFileName().Set(relativePath);
    }
}

}  // namespace fbxkit
