#include "fbxkit/scene/media_clip.h"

namespace fbxkit {
namespace {

constexpr const char* kAccessModes[] = {"Disk", "Memory", "DiskAsync"};

using Clip = FbxMediaClip;
constexpr FbxPropertyDefinition kProperties[] = {
    {.id = Clip::kPath, .name = "Path", .type = kXRefUrlType},
    {.id = Clip::kRelPath, .name = "RelPath", .type = kXRefUrlType},
    {.id = Clip::kColor, .name = "Color", .type = kColorType, .value = {0.8, 0.8, 0.8}},
    {.id = Clip::kClipIn, .name = "ClipIn", .type = kTimeType},
    {.id = Clip::kClipOut, .name = "ClipOut", .type = kTimeType},
    {.id = Clip::kOffset, .name = "Offset", .type = kTimeType},
    {.id = Clip::kPlaySpeed, .name = "PlaySpeed", .type = kNumberType},
    {.id = Clip::kFreeRunning, .name = "FreeRunning", .type = kBoolType},
    {.id = Clip::kLoop, .name = "Loop", .type = kBoolType},
    {.id = Clip::kMute, .name = "Mute", .type = kBoolType},
    {.id = Clip::kAccessMode, .name = "AccessMode", .type = kEnumType, .enumNames = kAccessModes},
};

}  // namespace

void FbxMediaClip::ConstructProperties(FbxPropertyTable& table) {
    FbxObject::ConstructProperties(table);
    table.DefineProperties<FbxMediaClip>(kProperties);
}

/// Writes a path unless it is there already: writing makes textures and videos tell each other.
bool FbxMediaClip::ChangeFile(FbxPropertyT<FbxUtf8String> property, FbxTextView path) {
    if (path.empty()) return false;
    if (property.Get() != path) property.Set(path);
    return true;
}

void FbxMediaClip::Reset() {
    originalFormat = true;
    originalFilename.Clear();
}

FbxObject& FbxMediaClip::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    FbxObject::Copy(other);
    const auto& clip = static_cast<const FbxMediaClip&>(other);
    originalFormat = clip.originalFormat;
    originalFilename = clip.originalFilename;
    return *this;
}

FbxStringListT FbxMediaClip::GetTypeFlags() const {
    return {"Clip"};
}

}  // namespace fbxkit
