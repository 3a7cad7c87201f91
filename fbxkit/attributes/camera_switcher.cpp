#include "fbxkit/attributes/camera_switcher.h"

namespace fbxkit {
namespace {

constexpr FbxPropertyDefinition kProperties[] = {
    {.id = FbxCameraSwitcher::kCameraIndex,
     .name = "Camera Index",
     .type = kIntegerType,
     .value = 1,
     .flags = FbxPropertyFlag::kAnimatable},
};

}  // namespace

void FbxCameraSwitcher::ConstructProperties(FbxPropertyTable& table) {
    FbxNodeAttribute::ConstructProperties(table);
    table.DefineProperties(kProperties);
}

int FbxCameraSwitcher::AddCameraName(std::string_view name) {
    cameraNames.emplace_back(name);
    return GetCameraNameCount() - 1;
}

const char* FbxCameraSwitcher::GetCameraName(int index) const {
    return index >= 0 && index < GetCameraNameCount() ? cameraNames[static_cast<std::size_t>(index)].GetText()
                                                      : nullptr;
}

FbxObject& FbxCameraSwitcher::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    FbxNodeAttribute::Copy(other);
    cameraNames = static_cast<const FbxCameraSwitcher&>(other).cameraNames;
    return *this;
}

}  // namespace fbxkit
