#include "fbxkit/scene/camera_settings.h"

#include "fbxkit/attributes/camera.h"
#include "fbxkit/attributes/camera_switcher.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/object/quiet_end.h"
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

/// The producer cameras, in the order of FbxGlobalCameraSettings::ProducerCamera.
constexpr ProducerCameraRow kProducerCameras[] = {
    {"Producer Perspective", Projection::kPerspective, {0, 75, 300}, {0, 1, 0}},
    {"Producer Front", Projection::kOrthogonal, {0, 0, 10000}, {0, 1, 0}},
    {"Producer Back", Projection::kOrthogonal, {0, 0, -10000}, {0, 1, 0}},
    {"Producer Left", Projection::kOrthogonal, {-10000, 0, 0}, {0, 1, 0}},
    {"Producer Right", Projection::kOrthogonal, {10000, 0, 0}, {0, 1, 0}},
    {"Producer Top", Projection::kOrthogonal, {0, 10000, 0}, {0, 0, -1}},
    {"Producer Bottom", Projection::kOrthogonal, {0, -10000, 0}, {0, 0, -1}},
};

/// The index of the producer camera of that name; kProducerCameraCount when there is none.
std::size_t FindProducerCamera(std::string_view name) {
    const auto found = std::find_if(std::begin(kProducerCameras), std::end(kProducerCameras),
                                    [name](const ProducerCameraRow& row) { return row.name == name; });
    return found - std::begin(kProducerCameras);
}

void SetupProducerCamera(FbxNode& node, FbxCamera& camera, const ProducerCameraRow& row) {
    constexpr double kFieldOfView = 40.0;
    camera.Reset();
    camera.FieldOfView().Set(kFieldOfView);
    camera.FocalLength().Set(camera.ComputeFocalLength(kFieldOfView));
    camera.NearPlane().Set(0.1);
    camera.FarPlane().Set(10000.0);
    camera.SetProjection(row.projection);
    camera.UpVector().Set(row.up);
    camera.Position().Set(row.position);
    node.SetVisibility(false);
    node.Show().Set(false);
    node.LclTranslation().Set(row.position);
}

}  // namespace

FbxGlobalCameraSettings::FbxGlobalCameraSettings(FbxScene& scene) : scene(scene) {
    RestoreDefaultSettings();
}

void FbxGlobalCameraSettings::DestroyCameras() {
    for (Producer& producer : producers) {
        FbxDestroyQuietly(std::exchange(producer, {}).node);
    }
    SetCameraSwitcher(nullptr);
}

void FbxGlobalCameraSettings::RestoreDefaultSettings() {
    defaultCamera = kProducerCameras[kPerspective].name;
    viewingMode = 0;
    for (std::size_t i = 0; i < producers.size(); ++i) {
        const Producer& producer = producers[i];
        if (producer.node) SetupProducerCamera(*producer.node, *producer.camera, kProducerCameras[i]);
    }
}

FbxGlobalCameraSettings& FbxGlobalCameraSettings::operator=(const FbxGlobalCameraSettings& other) {
    defaultCamera = other.defaultCamera;
    viewingMode = other.viewingMode;
    for (std::size_t i = 0; i < producers.size(); ++i) {
        // Cameras that were never asked for are all alike.
        if (!producers[i].camera && !other.producers[i].camera) continue;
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
    if (!producers[which].camera) {
        FbxObjectContext* context = &scene.GetContext();
        FbxNode* node = FbxNode::Create(context, kProducerCameras[which].name);
        FbxCamera* camera = FbxCamera::Create(context, "");
        node->SetNodeAttribute(camera);
        SetupProducerCamera(*node, *camera, kProducerCameras[which]);
        producers[which] = {node, camera};
    }
    return producers[which].camera;
}

bool FbxGlobalCameraSettings::IsProducerCamera(const FbxCamera* camera) const {
    return camera && std::any_of(producers.begin(), producers.end(),
                                 [camera](const Producer& producer) { return producer.camera == camera; });
}

bool FbxGlobalCameraSettings::CopyProducerCamera(std::string_view name, FbxCamera* camera, bool keepSources) {
    const std::size_t index = FindProducerCamera(name);
    if (!camera || index == kProducerCameraCount) return false;
    FbxCamera* producer = GetProducerCamera(static_cast<ProducerCamera>(index));
    FbxNode* producerNode = producers[index].node;
    producer->Copy(*camera);
    producerNode->LclTranslation().Set(producer->Position().Get());
    const FbxNode* node = keepSources ? camera->GetNode() : nullptr;
    if (!node) return true;
    for (FbxObject* source : node->GetSrcObjects()) {
        if (source != camera) producerNode->ConnectSrcObject(source);
    }
    return true;
}

// The camera switcher

void FbxGlobalCameraSettings::SetCameraSwitcher(FbxCameraSwitcher* switcher) {
    if (switcher == cameraSwitcher) return;
    if (switcher) scene.ConnectSrcObject(switcher);  // which tells when it ends
    const FbxCameraSwitcher* former = std::exchange(cameraSwitcher, switcher);
    FbxNode* node = former ? former->GetNode() : nullptr;
    const bool isNeeded = node == scene.GetRootNode() || (switcher && node == switcher->GetNode());
    if (node && !isNeeded) node->Destroy();
}

void FbxGlobalCameraSettings::Forget(const FbxObject* object) {
    if (object == cameraSwitcher) cameraSwitcher = nullptr;
    // Somebody may have put a producer camera into the scene.
    for (Producer& producer : producers) {
        if (object == producer.node || object == producer.camera) producer = {};
    }
}

}  // namespace fbxkit
