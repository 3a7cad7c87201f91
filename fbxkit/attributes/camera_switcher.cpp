#include "fbxkit/attributes/camera_switcher.h"

namespace fbxkit {
namespace {

// clang-format off
constexpr FbxPropertyDefinition kProperties[] = {
    {.id = FbxCameraSwitcher::kCameraIndex, .name = "Camera Index", .type = kIntegerType, .value = 1, .flags = FbxPropertyFlag::kAnimatable},
};
// clang-format on

}  // namespace

void FbxCameraSwitcher::ConstructProperties(FbxPropertyTable& table) {
    FbxNodeAttribute::ConstructProperties(table);
    table.DefineProperties<FbxCameraSwitcher>(kProperties);
}

int FbxCameraSwitcher::AddCameraName(std::string_view name) {
    cameraNames.emplace_back(name);
    return GetCameraNameCount() - 1;
}

const char* FbxCameraSwitcher::GetCameraName(int index) const {
    return index >= 0 && index < GetCameraNameCount() ? cameraNames[index].GetText() : nullptr;
}

FbxObject& FbxCameraSwitcher::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    FbxNodeAttribute::Copy(other);
    cameraNames = static_cast<const FbxCameraSwitcher&>(other).cameraNames;
    return *this;
}

}  // namespace fbxkit
