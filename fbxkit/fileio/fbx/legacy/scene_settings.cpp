#include "fbxkit/fileio/fbx/legacy/scene_settings.h"

#include <algorithm>

#include "fbxkit/attributes/camera.h"
#include "fbxkit/fileio/fbx/fields/file.h"
#include "fbxkit/fileio/fbx/legacy/version5_cameras.h"
#include "fbxkit/fileio/fbx/read_engine.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

// Light

void ReadAmbientLight(FbxFieldFile& file, FbxScene& scene) {
    double color[4] = {};
    file.ReadDoublesField("AmbientLightColor", color);
    scene.GetLightSettings().SetAmbientColor({color[0], color[1], color[2], color[3]});
    scene.GetGlobalSettings()->AmbientColor().Set({color[0], color[1], color[2]});
}

void ReadFog(FbxFieldFile& file, FbxGlobalLightSettings& light) {
    light.SetFogEnable(file.ReadBoolField("FlogEnable"));
    light.SetFogMode(file.ReadIntField("FogMode"));
    light.SetFogDensity(file.ReadDoubleField("FogDensity"));
    const double start = file.ReadDoubleField("FogStart");
    light.SetFogStart(0);  // neither end may be cut by what was there before
    light.SetFogEnd(std::max(start, file.ReadDoubleField("FogEnd")));
    light.SetFogStart(start);
    FbxVec3 color;
    file.ReadDouble3Field("FogColor", color);
    light.SetFogColor(FbxColorValue(color));
}

void ReadShadows(FbxFieldFile& file, FbxGlobalLightSettings& light) {
    int planeCount = file.ReadIntField("Count");
    if (planeCount <= 0) return;
    file.ForEachField("Plane", [&] {
        FbxShadowPlane plane;
        const FbxVec3 origin = file.NextDouble3();
        const FbxVec3 normal = file.NextDouble3();
        plane.origin = {origin.x, origin.y, origin.z, 0};
        plane.normal = {normal.x, normal.y, normal.z, 0};
        plane.enable = file.NextBool();
        light.AddShadowPlane(plane);
        return --planeCount > 0;
    });
    light.SetShadowEnable(file.ReadBoolField("UseShadow"));
    light.SetShadowIntensity(file.ReadDoubleField("ShadowIntensity"));
}

// Time

void ReadTimeMode(FbxFieldFile& file, FbxGlobalSettings& settings) {
    const std::string_view frameRate = file.ReadStringField("FrameRate", "0.0");
    if (frameRate != "0.0") {
        const FbxFrameRate rate = FbxTimeModeFromName(frameRate);
        settings.SetTimeMode(rate.mode);
        if (rate.mode == FbxTimeMode::kCustom) settings.SetCustomFrameRate(rate.customRate);
    } else if (file.FieldCount("TimeMode") != 0) {
        settings.SetTimeMode(FbxTimeModeFromLegacyNumber(file.ReadIntField("TimeMode")));
    }
}

void ReadTimeMarkers(FbxFieldFile& file, FbxGlobalSettings& settings) {
    settings.RemoveAllTimeMarkers();
    file.ForEachField("TimeMarker", [&] {
        FbxTimeMarker marker;
        marker.name = FbxObject::StripTypePrefix(file.NextString());
        const FbxFieldBlock block(file);
        if (!block) return;
        marker.time = file.ReadTimeField("Time");
        marker.loop = file.ReadIntField("Loop") != 0;
        settings.AddTimeMarker(marker);
    });
    settings.SetCurrentTimeMarker(file.ReadIntField("ReferenceTimeIndex", -1));
}

void ReadTimeLine(FbxFieldFile& file, FbxGlobalSettings& settings) {
    FbxTimeRange span{FbxTimeValue(0), FbxTimeValue(kTicksPerSecond)};
    if (file.FieldCount("TimeLineStartTime") != 0) span.start = file.ReadTimeField("TimeLineStartTime");
    if (file.FieldCount("TimeLineStopTime") != 0) span.stop = file.ReadTimeField("TimeLineStopTime");
    settings.SetTimelineDefaultTimeSpan(span);
}

// Camera

void ReadDefaultCamera(FbxFieldFile& file, FbxScene& scene) {
    constexpr std::string_view kPrefix = "Model::";  // some names have it twice
    FbxGlobalCameraSettings& settings = scene.GetCameraSettings();
    const FbxUtf8String current = scene.GetGlobalSettings()->GetDefaultCamera();
    std::string_view name = FbxObject::StripTypePrefix(file.ReadStringField("DefaultCamera", current));
    if (name.starts_with(kPrefix)) name.remove_prefix(kPrefix.size());
    scene.GetGlobalSettings()->DefaultCamera().Set(name);
    settings.SetDefaultCamera(name);
    settings.SetDefaultViewingMode(file.ReadIntField("DefaultViewingMode", settings.GetDefaultViewingMode()));
}

// All

void ReadRenderSettings(FbxFieldFile& file, FbxScene& scene) {
    FbxGlobalLightSettings& light = scene.GetLightSettings();
    light.RestoreDefaultSettings();
    if (const FbxFieldBlock block(file, "AmbientRenderSettings"); block) ReadAmbientLight(file, scene);
    if (const FbxFieldBlock block(file, "FogOptions"); block) ReadFog(file, light);
    if (const FbxFieldBlock block(file, "ShadowPlanes"); block) ReadShadows(file, light);
}

void ReadTimeSettings(FbxFieldFile& file, FbxScene& scene) {
    FbxGlobalSettings& settings = *scene.GetGlobalSettings();
    ReadTimeMode(file, settings);
    settings.SetTimeProtocol(static_cast<FbxTimeProtocol>(
        file.ReadIntField("TimeFormat", static_cast<std::int32_t>(settings.TimeProtocol().Get()))));
    settings.SetSnapOnFrameMode(static_cast<FbxGlobalSettings::SnapMode>(
        file.ReadIntField("SnapOnFrames", static_cast<std::int32_t>(settings.GetSnapOnFrameMode()))));
    ReadTimeMarkers(file, settings);
}

/// Reads one of the cameras that every scene has, such as "Producer Top". The camera's field must be open.
void ReadProducerCamera(FbxReadEngine& engine) {
    const FbxUtf8String name = FbxObject::StripTypePrefix(engine.file.NextString());
    const FbxFieldBlock block(engine.file);
    if (!block) return;
    FbxGlobalCameraSettings& settings = engine.scene->GetCameraSettings();
    for (int i = 0; i < FbxGlobalCameraSettings::kProducerCameraCount; ++i) {
        const auto which = static_cast<FbxGlobalCameraSettings::ProducerCamera>(i);
        FbxCamera& camera = *settings.GetProducerCamera(which);
        FbxNode& node = *camera.GetNode();
        if (node.GetNameAsString() != name) continue;
        ReadFbx5CameraFields(engine.file, camera);
        node.LclTranslation().Set(camera.Position().Get());
    }
}

}  // namespace

void ReadSceneSettings(FbxReadEngine& engine) {
    FbxFieldFile& file = engine.file;
    FbxScene& scene = *engine.scene;
    ReadRenderSettings(file, scene);
    if (const FbxFieldBlock block(file, "Settings"); block) {
        ReadTimeSettings(file, scene);
        ReadTimeLine(file, *scene.GetGlobalSettings());
    }
    if (const FbxFieldBlock block(file, "RendererSetting"); block) ReadDefaultCamera(file, scene);
}

void ReadFbx5SceneSettings(FbxReadEngine& engine) {
    FbxFieldFile& file = engine.file;
    ReadRenderSettings(file, *engine.scene);
    if (const FbxFieldBlock block(file, "RendererSetting"); block) ReadDefaultCamera(file, *engine.scene);
    if (const FbxFieldBlock block(file, "Settings"); block) {
        file.ForEachField("Camera", [&] { ReadProducerCamera(engine); });
        ReadTimeSettings(file, *engine.scene);
    }
}

}  // namespace fbxkit
