#include "fbxkit/shading/texture.h"

#include <algorithm>

namespace fbxkit {
namespace {

constexpr auto kAnimatable = FbxPropertyFlag::kAnimatable;

constexpr const char* kWrapModes[] = {"Repeat", "Clamp"};
constexpr const char* kBlendModes[] = {
    "Translucent", "Add",          "Modulate",   "Modulate2",   "Over",       "Normal",      "Dissolve",
    "Darken",      "Colorburn",    "Linearburn", "Darkercolor", "Lighten",    "Screen",      "Colordodge",
    "Lineardodge", "Lightercolor", "Softlight",  "Hardlight",   "Vividlight", "Linearlight", "Pinlight",
    "Hardmix",     "Difference",   "Exclusion",  "Subtract",    "Divide",     "Hue",         "Saturation",
    "Color",       "Luminosity",   "Overlay",
};
static_assert(std::size(kBlendModes) == FbxBlendMode::kOverlay + 1);

/// The values of the property "CurrentMappingType". A planar mapping has one for each axis.
enum MappingValue : std::int32_t {
    kUVMapping,
    kPlanarMappingX,
    kSphericalMapping = 4,
    kCylindricalMapping,
    kBoxMapping,
    kFaceMapping,
    kEnvironmentMapping,
    kNoMapping
};
constexpr const char* kMappings[] = {"UV",          "Planar X", "Planar Y", "Planar Z",    "Spherical",
                                     "Cylindrical", "Box",      "Face",     "Environment", "None"};
static_assert(std::size(kMappings) == kNoMapping + 1);

/// The value of "CurrentMappingType" for each FbxTexture::Mapping.
constexpr MappingValue kMappingValues[] = {kNoMapping,          kPlanarMappingX,    kSphericalMapping,
                                           kCylindricalMapping, kBoxMapping,        kFaceMapping,
                                           kUVMapping,          kEnvironmentMapping};

using Texture = FbxTexture;
// clang-format off
constexpr FbxPropertyDefinition kProperties[] = {
    {.id = Texture::kTextureAlpha, .name = "Texture alpha", .type = kNumberType, .value = 1.0, .flags = kAnimatable},
    {.id = Texture::kCurrentMappingType, .name = "CurrentMappingType", .type = kEnumType, .value = kUVMapping, .enumNames = kMappings},
    {.id = Texture::kWrapModeU, .name = "WrapModeU", .type = kEnumType, .value = Texture::WrapMode::kRepeat, .enumNames = kWrapModes},
    {.id = Texture::kWrapModeV, .name = "WrapModeV", .type = kEnumType, .value = Texture::WrapMode::kRepeat, .enumNames = kWrapModes},
    {.id = Texture::kUVSwap, .name = "UVSwap", .type = kBoolType},
    {.id = Texture::kCurrentTextureBlendMode, .name = "CurrentTextureBlendMode", .type = kEnumType, .value = FbxBlendMode::kAdd, .enumNames = kBlendModes},
    {.id = Texture::kTranslation, .name = "Translation", .type = kVectorType, .flags = kAnimatable},
    {.id = Texture::kRotation, .name = "Rotation", .type = kVectorType, .flags = kAnimatable},
    {.id = Texture::kScaling, .name = "Scaling", .type = kVectorType, .value = {1.0, 1.0, 1.0}, .flags = kAnimatable},
};
// clang-format on

}  // namespace

void FbxTexture::Construct(FbxObject* prototype) {
    FbxObject::Construct(prototype);
    if (const FbxTexture* texture = prototype ? prototype->As<FbxTexture>() : nullptr) {
        settings = texture->settings;
    }
}

void FbxTexture::ConstructProperties(FbxPropertyTable& table) {
    FbxObject::ConstructProperties(table);
    table.DefineProperties<FbxTexture>(kProperties);
}

FbxObject& FbxTexture::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    FbxObject::Copy(other);
    settings = static_cast<const FbxTexture&>(other).settings;
    return *this;
}

void FbxTexture::SetDefaultAlpha(double alpha) {
    TextureAlpha().Set(alpha > 0 ? std::min(alpha, 1.0) : 0);
}

void FbxTexture::SetMappingType(Mapping mapping) {
    std::int32_t value = kMappingValues[static_cast<int>(mapping)];
    if (mapping == Mapping::kPlanar) value += static_cast<std::int32_t>(GetPlanarMappingNormal());
    CurrentMappingType().Set(value);
}

FbxTexture::Mapping FbxTexture::GetMappingType() const {
    const std::int32_t value = CurrentMappingType().Get();
    if (value >= kPlanarMappingX && value < kSphericalMapping) return Mapping::kPlanar;
    const auto* const found = std::ranges::find(kMappingValues, value);
    return found == std::end(kMappingValues) ? Mapping::kUV : static_cast<Mapping>(found - kMappingValues);
}

void FbxTexture::SetPlanarMappingNormal(Axis axis) {
    settings.planarNormal = axis;
    if (GetMappingType() == Mapping::kPlanar) {
        CurrentMappingType().Set(kPlanarMappingX + static_cast<std::int32_t>(axis));
    }
}

FbxTexture::Axis FbxTexture::GetPlanarMappingNormal() const {
    if (GetMappingType() != Mapping::kPlanar) return settings.planarNormal;
    return static_cast<Axis>(CurrentMappingType().Get() - kPlanarMappingX);
}

bool FbxTexture::HasSameSettings(const FbxTexture& other) const {
    constexpr int kCompared[] = {kTranslation,        kRotation, kScaling,   kTextureAlpha,
                                 kCurrentMappingType, kUVSwap,   kWrapModeU, kWrapModeV};
    return settings == other.settings && std::ranges::all_of(kCompared, [&](int id) {
               return Property(id).CompareValue(other.Property(id));
           });
}

}  // namespace fbxkit
