#pragma once

#include "fbxkit/scene/node_attribute.h"

namespace fbxkit {

/// Shows the scene through one of several cameras, which it knows by the names of their nodes.
class FbxCameraSwitcher : public FbxNodeAttribute {
    FBX_OBJECT_CLASS(FbxCameraSwitcher, FbxNodeAttribute)
public:
    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kCameraSwitcher; }

    /// The number of the camera that is shown at first; 1 for a new switcher. Files may give any number.
    void SetDefaultCameraIndex(std::int32_t index) { CameraIndex().Set(index); }
    std::int32_t GetDefaultCameraIndex() const { return CameraIndex().Get(); }

    /// Adds a name behind the present ones and answers its index.
    int AddCameraName(std::string_view name);
    /// Null when there is no name of that index.
    const char* GetCameraName(int index) const;
    int GetCameraNameCount() const { return static_cast<int>(cameraNames.size()); }
    void ClearCameraNames() { cameraNames.clear(); }

    FbxObject& Copy(const FbxObject& other) override;

    enum PropertyId { kCameraIndex = FbxNodeAttribute::kPropertyEnd, kPropertyEnd };
    FbxPropertyT<std::int32_t> CameraIndex() const { return Property<std::int32_t>(kCameraIndex); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;

private:
    Vector<FbxUtf8String> cameraNames;
};

}  // namespace fbxkit
