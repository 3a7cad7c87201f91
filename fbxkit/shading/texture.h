#pragma once

#include "fbxkit/object/object.h"

namespace fbxkit {

/// How a texture is mixed with what lies below it. The numbers between kNormal and kOverlay are those of the
/// names that the property "CurrentTextureBlendMode" lists.
struct FbxBlendMode {
    enum : std::int32_t { kTranslucent, kAdd, kModulate, kModulate2, kOver, kNormal, kOverlay = 30 };
};

/// What all textures share: how they lie on a surface and how they are mixed. Objects of exactly this class
/// stand for "no texture".
class FbxTexture : public FbxObject {
    FBX_OBJECT_CLASS(FbxTexture, FbxObject)
public:
    // Setters of properties. The values are read from the properties below.

    /// How opaque the texture is, from 0 to 1. Other values are moved to the nearer end.
    void SetDefaultAlpha(double alpha);
    /// An FbxBlendMode.
    void SetBlendMode(std::int32_t mode) { CurrentTextureBlendMode().Set(mode); }
    /// Whether U and V change places.
    void SetSwapUV(bool on) { UVSwap().Set(on); }
    /// What lies beyond the edges of the texture: the texture again, or the colour of its edge.
    enum class WrapMode : std::int32_t { kRepeat, kClamp };
    void SetWrapMode(WrapMode u, WrapMode v) {
        WrapModeU().Set(u);
        WrapModeV().Set(v);
    }

    // How the texture is projected onto the surface; kUV uses the texture coordinates of the geometry. The
    // property "CurrentMappingType" holds both as one number.

    enum class Mapping : std::int32_t {
        kNone,
        kPlanar,
        kSpherical,
        kCylindrical,
        kBox,
        kFace,
        kUV,
        kEnvironment
    };
    void SetMappingType(Mapping mapping);
    Mapping GetMappingType() const;
    enum class Axis : std::int32_t { kX, kY, kZ };
    void SetPlanarMappingNormal(Axis axis);
    /// The axis along which a planar mapping looks. Other mappings keep the one that was set last.
    Axis GetPlanarMappingNormal() const;

    // Settings that are kept for other programs; nothing here applies them.

    void SetUVTranslation(double u, double v) { settings.uvTranslation = {u, v}; }
    FbxVec2 GetUVTranslation() const { return settings.uvTranslation; }
    void SetUVScaling(double u, double v) { settings.uvScaling = {u, v}; }
    FbxVec2 GetUVScaling() const { return settings.uvScaling; }
    enum class AlphaSource : std::int32_t { kNone, kRgbIntensity, kBlack };
    void SetAlphaSource(AlphaSource source) { settings.alphaSource = source; }
    AlphaSource GetAlphaSource() const { return settings.alphaSource; }
    struct Cropping {
        std::int32_t left = 0, right = 0, top = 0, bottom = 0;
        friend bool operator==(const Cropping&, const Cropping&) = default;
    };
    /// Sets the pixels to cut off at each side. The arguments are in another order than the fields of
    /// Cropping.
    void SetCropping(std::int32_t left, std::int32_t top, std::int32_t right, std::int32_t bottom) {
        settings.cropping = {left, right, top, bottom};
    }
    const Cropping& GetCropping() const { return settings.cropping; }
    enum class Use : std::int32_t {
        kStandard,
        kShadowMap,
        kLightMap,
        kSphericalReflectionMap,
        kSphereReflectionMap,
        kBumpNormalMap
    };
    void SetTextureUse(Use use) { settings.use = use; }
    Use GetTextureUse() const { return settings.use; }

    FbxObject& Copy(const FbxObject& other) override;

    // clang-format off
    enum PropertyId {
        kTextureAlpha = FbxObject::kPropertyEnd, kCurrentMappingType, kWrapModeU, kWrapModeV, kUVSwap,
        kCurrentTextureBlendMode, kTranslation, kRotation, kScaling, kPropertyEnd
    };
    // clang-format on
    /// From 0 to 1, but files may state any number.
    FbxPropertyT<double> TextureAlpha() const { return Property<double>(kTextureAlpha); }
    FbxPropertyT<std::int32_t> CurrentMappingType() const {
        return Property<std::int32_t>(kCurrentMappingType);
    }
    FbxPropertyT<WrapMode> WrapModeU() const { return Property<WrapMode>(kWrapModeU); }
    FbxPropertyT<WrapMode> WrapModeV() const { return Property<WrapMode>(kWrapModeV); }
    FbxPropertyT<bool> UVSwap() const { return Property<bool>(kUVSwap); }
    FbxPropertyT<std::int32_t> CurrentTextureBlendMode() const {
        return Property<std::int32_t>(kCurrentTextureBlendMode);
    }
    /// The shift of the texture on the surface: (u, v, 0).
    FbxPropertyT<FbxVec3> Translation() const { return Property<FbxVec3>(kTranslation); }
    /// The rotation of the texture on the surface, in degrees.
    FbxPropertyT<FbxVec3> Rotation() const { return Property<FbxVec3>(kRotation); }
    /// The scaling of the texture on the surface: (u, v, 1).
    FbxPropertyT<FbxVec3> Scaling() const { return Property<FbxVec3>(kScaling); }

protected:
    void Construct(FbxObject* prototype) override;
    void ConstructProperties(FbxPropertyTable& table) override;
    /// Whether all settings and properties but the blend mode are equal.
    bool HasSameSettings(const FbxTexture& other) const;

private:
    struct Settings {
        FbxVec2 uvTranslation{0, 0};
        FbxVec2 uvScaling{1, 1};
        AlphaSource alphaSource = AlphaSource::kNone;
        Cropping cropping;
        Axis planarNormal = Axis::kX;
        Use use = Use::kStandard;
        friend bool operator==(const Settings&, const Settings&) = default;
    };
    Settings settings;
};

}  // namespace fbxkit
