#include "fbxkit/shading/file_texture.h"

#include "fbxkit/shading/video.h"

namespace fbxkit {
namespace {

constexpr FbxPropertyDefinition kProperties[] = {
    {.id = FbxFileTexture::kUseMaterial, .name = "UseMaterial", .type = kBoolType},
};

std::string_view WithoutTrailingNumber(std::string_view name) {
    return name.substr(0, name.find_last_not_of("0123456789 ") + 1);
}

}  // namespace

void FbxFileTexture::Construct(FbxObject* prototype) {
    FbxTexture::Construct(prototype);
    if (const FbxFileTexture* texture = prototype ? prototype->As<FbxFileTexture>() : nullptr) {
        names = texture->names;
    }
}

void FbxFileTexture::ConstructProperties(FbxPropertyTable& table) {
    FbxTexture::ConstructProperties(table);
    table.DefineProperties<FbxFileTexture>(kProperties);
}

FbxObject& FbxFileTexture::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    FbxTexture::Copy(other);
    names = static_cast<const FbxFileTexture&>(other).names;
    return *this;
}

bool FbxFileTexture::SetFileName(FbxTextView name) {
    if (name.empty()) return false;
    names.file = name;
    FbxVideo* video = GetSrcObject<FbxVideo>();
    if (video && video->GetPath() != names.file) video->SetPath(names.file);
    return true;
}

bool FbxFileTexture::SetRelativeFileName(FbxTextView name) {
    if (name.empty()) return false;
    names.relativeFile = name;
    FbxVideo* video = GetSrcObject<FbxVideo>();
    if (video && video->GetRelativePath() != names.relativeFile) video->SetRelativePath(names.relativeFile);
    return true;
}

bool FbxFileTexture::IsEqualTo(const FbxFileTexture& other) const {
    if (&other == this) return true;
    // Files differ for nearly all pairs of textures.
    return names.file == other.names.file && names.media == other.names.media &&
           WithoutTrailingNumber(GetName()) == WithoutTrailingNumber(other.GetName()) &&
           UseMaterial().Get() == other.UseMaterial().Get() && HasSameSettings(other);
}

}  // namespace fbxkit
