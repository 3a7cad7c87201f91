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

/// How applications view a scene: through one of its own cameras, or through the
/// seven producer cameras that every scene has from the start.
///
/// Each producer camera has a node of its own, hidden and outside the scene. They
/// are made when first asked for: hardly any load needs them.
class FbxGlobalCameraSettings {
public:
    explicit FbxGlobalCameraSettings(FbxScene& scene);
    ~FbxGlobalCameraSettings() { DestroyCameras(); }
    FbxGlobalCameraSettings(const FbxGlobalCameraSettings&) = delete;
    /// Copies everything but the camera switcher.
    FbxGlobalCameraSettings& operator=(const FbxGlobalCameraSettings& other);

    /// Takes the name of a producer camera, of the camera switcher or of a node of the scene.
    bool SetDefaultCamera(std::string_view name, FbxResultStatus* status = nullptr);
    const FbxUtf8String& GetDefaultCamera() const { return defaultCamera; }
    /// A number as files state it.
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
    bool IsProducerCamera(const FbxCamera* camera) const;
    /// Makes the producer camera of that name ("Producer Top") like the given one. With `keepSources`
    /// its node also gets what is connected to the other's node. False for other names.
    bool CopyProducerCamera(std::string_view name, FbxCamera* camera, bool keepSources);

    /// Chooses among cameras by index. Setting another one destroys the node of the one before.
    void SetCameraSwitcher(FbxCameraSwitcher* switcher);
    FbxCameraSwitcher* GetCameraSwitcher() const { return cameraSwitcher; }

    /// Everything but the camera switcher.
    void RestoreDefaultSettings();

private:
    friend class FbxScene;
    /// Called for objects that leave the scene.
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
