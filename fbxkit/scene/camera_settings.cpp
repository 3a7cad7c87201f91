#include "fbxkit/scene/camera_settings.h"

#include "fbxkit/foundation/result_status.h"
#include "fbxkit/scene/camera.h"
#include "fbxkit/scene/camera_switcher.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

using Projection = FbxCamera::Projection;

struct ProducerCameraRow {
    const char* name;
    Projection projection;
    FbxVec3 position;
    FbxVec3 up;
};

/// In the order of FbxGlobalCameraSettings::ProducerCamera.
constexpr ProducerCameraRow kProducerCameras[] = {
    {"Producer Perspective", Projection::kPerspective, {0, 75, 300}, {0, 1, 0}},
    {"Producer Front", Projection::kOrthogonal, {0, 0, 10000}, {0, 1, 0}},
    {"Producer Back", Projection::kOrthogonal, {0, 0, -10000}, {0, 1, 0}},
    {"Producer Left", Projection::kOrthogonal, {-10000, 0, 0}, {0, 1, 0}},
    {"Producer Right", Projection::kOrthogonal, {10000, 0, 0}, {0, 1, 0}},
    {"Producer Top", Projection::kOrthogonal, {0, 10000, 0}, {0, 0, -1}},
    {"Producer Bottom", Projection::kOrthogonal, {0, -10000, 0}, {0, 0, -1}},
};

/// The number of producer cameras when none has that name.
std::size_t FindProducerCamera(std::string_view name) {
    const auto found = std::find_if(std::begin(kProducerCameras), std::end(kProducerCameras),
                                    [name](const ProducerCameraRow& row) { return row.name == name; });
    return static_cast<std::size_t>(found - std::begin(kProducerCameras));
}

void SetupProducerCamera(FbxCamera& camera, const ProducerCameraRow& row) {
    constexpr double kFieldOfView = 40.0;
    camera.Reset();
    camera.FieldOfView().Set(kFieldOfView);
    camera.FocalLength().Set(camera.ComputeFocalLength(kFieldOfView));
    camera.NearPlane().Set(0.1);
    camera.FarPlane().Set(10000.0);
    camera.SetProjection(row.projection);
    camera.UpVector().Set(row.up);
    camera.Position().Set(row.position);
    if (FbxNode* node = camera.GetNode()) {
        node->SetVisibility(false);
        node->Show().Set(false);
        node->LclTranslation().Set(row.position);
    }
}

void DestroyNodeOf(const FbxNodeAttribute* attribute) {
    FbxNode* node = attribute ? attribute->GetNode() : nullptr;
    if (node) node->Destroy();
}

}  // namespace

FbxGlobalCameraSettings::FbxGlobalCameraSettings(FbxScene& scene) : scene(scene) {
    RestoreDefaultSettings();
}

void FbxGlobalCameraSettings::DestroyCameras() {
    for (FbxCamera*& camera : producerCameras) DestroyNodeOf(std::exchange(camera, nullptr));
    SetCameraSwitcher(nullptr);
}

void FbxGlobalCameraSettings::RestoreDefaultSettings() {
    defaultCamera = kProducerCameras[kPerspective].name;
    viewingMode = 0;
    for (std::size_t i = 0; i < std::size(producerCameras); ++i) {
        if (producerCameras[i]) SetupProducerCamera(*producerCameras[i], kProducerCameras[i]);
    }
}

FbxGlobalCameraSettings& FbxGlobalCameraSettings::operator=(const FbxGlobalCameraSettings& other) {
    defaultCamera = other.defaultCamera;
    viewingMode = other.viewingMode;
    for (int i = 0; i < kProducerCameraCount; ++i) {
        // Cameras that were never asked for are all alike.
        if (!producerCameras[i] && !other.producerCameras[i]) continue;
        const auto which = static_cast<ProducerCamera>(i);
        GetProducerCamera(which)->Copy(*other.GetProducerCamera(which));
    }
    return *this;
}

// The default camera

bool FbxGlobalCameraSettings::SetDefaultCamera(std::string_view name, FbxResultStatus* status) {
    if (status) status->SetCode(name.empty() ? kStatusInvalidParameter : kStatusSuccess);
    if (name.empty()) return false;
    if (FindProducerCamera(name) == kProducerCameraCount && name != "Camera Switcher" &&
        !scene.FindSrcObject<FbxNode>(name)) {
        if (status) status->SetCodeFormatted(kStatusFailure, "Unable to find specified camera");
        return false;
    }
    defaultCamera = name;
    return true;
}

// Producer cameras

FbxCamera* FbxGlobalCameraSettings::GetProducerCamera(ProducerCamera which) const {
    FbxCamera*& camera = producerCameras[which];
    if (!camera) {
        FbxObjectContext* context = &scene.GetContext();
        camera = FbxCamera::Create(context, "");
        FbxNode::Create(context, kProducerCameras[which].name)->SetNodeAttribute(camera);
        SetupProducerCamera(*camera, kProducerCameras[which]);
    }
    return camera;
}

bool FbxGlobalCameraSettings::IsProducerCamera(const FbxCamera* camera) const {
    return camera && std::find(std::begin(producerCameras), std::end(producerCameras), camera) !=
                         std::end(producerCameras);
}

bool FbxGlobalCameraSettings::CopyProducerCamera(std::string_view name, FbxCamera* camera, bool keepSources) {
    const std::size_t index = FindProducerCamera(name);
    if (!camera || index == kProducerCameraCount) return false;
    FbxCamera* producer = GetProducerCamera(static_cast<ProducerCamera>(index));
    producer->Copy(*camera);
    const FbxNode* node = keepSources ? camera->GetNode() : nullptr;
    if (!node) return true;
    for (FbxObject* source : node->GetSrcObjects()) {
        if (source != camera) producer->GetNode()->ConnectSrcObject(source);
    }
    return true;
}

// The camera switcher

void FbxGlobalCameraSettings::SetCameraSwitcher(FbxCameraSwitcher* switcher) {
    if (switcher == cameraSwitcher) return;
    DestroyNodeOf(std::exchange(cameraSwitcher, switcher));
}

void FbxGlobalCameraSettings::Forget(const FbxObject* object) {
    if (object == cameraSwitcher) cameraSwitcher = nullptr;
}

}  // namespace fbxkit
