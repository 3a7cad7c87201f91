#pragma once

#include <array>
#include <string_view>

#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

class FbxCamera;
class FbxCameraSwitcher;
class FbxNode;
class FbxObject;
class FbxResultStatus;
class FbxScene;

/// How applications view a scene: through one of its own cameras, or through the seven producer cameras that
/// every scene has from the start.
///
/// Each producer camera has a node of its own, hidden and outside the scene. Both are made when the camera is
/// first asked for: hardly any load needs them.
class FbxGlobalCameraSettings {
public:
    explicit FbxGlobalCameraSettings(FbxScene& scene);
    ~FbxGlobalCameraSettings() { DestroyCameras(); }
    FbxGlobalCameraSettings(const FbxGlobalCameraSettings&) = delete;
    /// Copies everything but the camera switcher.
    FbxGlobalCameraSettings& operator=(const FbxGlobalCameraSettings& other);

    /// Chooses the camera that shows the scene at first, by name: a producer camera ("Producer Top"), the
    /// "Camera Switcher" or a node of the scene. False, and no change, when there is none of that name.
    bool SetDefaultCamera(std::string_view name, FbxResultStatus* status = nullptr);
    const FbxUtf8String& GetDefaultCamera() const { return defaultCamera; }
    /// How applications arrange their views: a number that only they understand, taken over from the file.
    void SetDefaultViewingMode(std::int32_t mode) { viewingMode = mode; }
    std::int32_t GetDefaultViewingMode() const { return viewingMode; }

    enum ProducerCamera { kPerspective, kFront, kBack, kLeft, kRight, kTop, kBottom, kProducerCameraCount };
    FbxCamera* GetProducerCamera(ProducerCamera which) const;
    FbxCamera* GetCameraProducerPerspective() const { return GetProducerCamera(kPerspective); }
    FbxCamera* GetCameraProducerFront() const { return GetProducerCamera(kFront); }
    FbxCamera* GetCameraProducerBack() const { return GetProducerCamera(kBack); }
    FbxCamera* GetCameraProducerLeft() const { return GetProducerCamera(kLeft); }
    FbxCamera* GetCameraProducerRight() const { return GetProducerCamera(kRight); }
    FbxCamera* GetCameraProducerTop() const { return GetProducerCamera(kTop); }
    FbxCamera* GetCameraProducerBottom() const { return GetProducerCamera(kBottom); }
    /// Whether a camera is one of the producer cameras. False for null.
    bool IsProducerCamera(const FbxCamera* camera) const;
    /// Makes the producer camera of that name ("Producer Top") like the given one. With `keepSources` its
    /// node also gets what is connected to the other's node. False for other names.
    bool CopyProducerCamera(std::string_view name, FbxCamera* camera, bool keepSources);

    /// Sets the switcher that chooses one of several cameras, and makes it a member of the scene. The node of
    /// the former switcher is destroyed, unless it is the root or has the new one. Null leaves the scene
    /// without one.
    void SetCameraSwitcher(FbxCameraSwitcher* switcher);
    FbxCameraSwitcher* GetCameraSwitcher() const { return cameraSwitcher; }

    /// Puts everything but the camera switcher back to what a new scene has.
    void RestoreDefaultSettings();

private:
    friend class FbxScene;
    /// Drops the pointers to an object that leaves the scene.
    void Forget(const FbxObject* object);
    void DestroyCameras();

    FbxScene& scene;
    FbxUtf8String defaultCamera;
    std::int32_t viewingMode = 0;
    struct Producer {
        FbxNode* node = nullptr;
        FbxCamera* camera = nullptr;
    };
    mutable std::array<Producer, kProducerCameraCount> producers;
    FbxCameraSwitcher* cameraSwitcher = nullptr;
};

}  // namespace fbxkit
