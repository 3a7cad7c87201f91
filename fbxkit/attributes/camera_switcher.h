#pragma once

#include "fbxkit/scene/node_attribute.h"

namespace fbxkit {

/// Shows one of several cameras, which it knows by their names.
class FbxCameraSwitcher : public FbxNodeAttribute {
    FBX_OBJECT_CLASS(FbxCameraSwitcher, FbxNodeAttribute)
public:
    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kCameraSwitcher; }

    void SetDefaultCameraIndex(std::int32_t index) { CameraIndex().Set(index); }
    std::int32_t GetDefaultCameraIndex() const { return CameraIndex().Get(); }

    /// Answers its index.
    int AddCameraName(std::string_view name);
    /// Null when there is none.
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
