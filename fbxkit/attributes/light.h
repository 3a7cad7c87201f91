#pragma once

#include "fbxkit/scene/node_attribute.h"

namespace fbxkit {

class FbxTexture;

/// A source of light: its kind, colour and strength, and how far it reaches.
/// Angles are in degrees.
class FbxLight : public FbxNodeAttribute {
    FBX_OBJECT_CLASS(FbxLight, FbxNodeAttribute)
public:
    bool ConnectTexture(FbxObject* texture) { return ConnectSrcObject(texture); }
    FbxTexture* GetTexture() const;

    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kLight; }
    FbxStringListT GetTypeFlags() const override { return {"Light"}; }

    enum class Type : std::int32_t { kPoint, kInfinite, kSpot, kArea, kVolume };
    /// The power of the distance by which the light gets weaker.
    enum class Decay : std::int32_t { kNone, kLinear, kQuadratic, kCubic };
    enum class AreaShape : std::int32_t { kRectangle, kSphere };

    // clang-format off
    enum PropertyId {
        kLightType = FbxNodeAttribute::kPropertyEnd, kCastLightOnObject, kDrawVolumetricLight,
        kDrawGroundProjection, kDrawFrontFacingVolumetricLight, kIntensity, kInnerAngle, kOuterAngle, kFog,
        kDecayType, kDecayStart, kFileName, kEnableNearAttenuation, kNearAttenuationStart,
        kNearAttenuationEnd, kEnableFarAttenuation, kFarAttenuationStart, kFarAttenuationEnd, kCastShadows,
        kShadowColor, kAreaLightShape, kLeftBarnDoor, kRightBarnDoor, kTopBarnDoor, kBottomBarnDoor,
        kEnableBarnDoor, kPropertyEnd
    };
    // clang-format on
    FbxPropertyT<Type> LightType() const { return Property<Type>(kLightType); }
    FbxPropertyT<bool> CastLightOnObject() const { return Property<bool>(kCastLightOnObject); }
    FbxPropertyT<double> Intensity() const { return Property<double>(kIntensity); }
    FbxPropertyT<bool> CastShadows() const { return Property<bool>(kCastShadows); }
    FbxPropertyT<FbxVec3> ShadowColor() const { return Property<FbxVec3>(kShadowColor); }
    FbxPropertyT<AreaShape> AreaLightShape() const { return Property<AreaShape>(kAreaLightShape); }

    // A spot's cone is bright within the inner angle and dark from the outer one on.

    FbxPropertyT<double> InnerAngle() const { return Property<double>(kInnerAngle); }
    FbxPropertyT<double> OuterAngle() const { return Property<double>(kOuterAngle); }
    FbxPropertyT<bool> EnableBarnDoor() const { return Property<bool>(kEnableBarnDoor); }
    FbxPropertyT<float> LeftBarnDoor() const { return Property<float>(kLeftBarnDoor); }
    FbxPropertyT<float> RightBarnDoor() const { return Property<float>(kRightBarnDoor); }
    FbxPropertyT<float> TopBarnDoor() const { return Property<float>(kTopBarnDoor); }
    FbxPropertyT<float> BottomBarnDoor() const { return Property<float>(kBottomBarnDoor); }

    // Distance.

    FbxPropertyT<Decay> DecayType() const { return Property<Decay>(kDecayType); }
    FbxPropertyT<double> DecayStart() const { return Property<double>(kDecayStart); }
    FbxPropertyT<bool> EnableNearAttenuation() const { return Property<bool>(kEnableNearAttenuation); }
    FbxPropertyT<double> NearAttenuationStart() const { return Property<double>(kNearAttenuationStart); }
    FbxPropertyT<double> NearAttenuationEnd() const { return Property<double>(kNearAttenuationEnd); }
    FbxPropertyT<bool> EnableFarAttenuation() const { return Property<bool>(kEnableFarAttenuation); }
    FbxPropertyT<double> FarAttenuationStart() const { return Property<double>(kFarAttenuationStart); }
    FbxPropertyT<double> FarAttenuationEnd() const { return Property<double>(kFarAttenuationEnd); }

    // What a viewer shows of the light itself.

    FbxPropertyT<double> Fog() const { return Property<double>(kFog); }
    FbxPropertyT<FbxUtf8String> FileName() const { return Property<FbxUtf8String>(kFileName); }
    FbxPropertyT<bool> DrawVolumetricLight() const { return Property<bool>(kDrawVolumetricLight); }
    FbxPropertyT<bool> DrawGroundProjection() const { return Property<bool>(kDrawGroundProjection); }
    FbxPropertyT<bool> DrawFrontFacingVolumetricLight() const {
        return Property<bool>(kDrawFrontFacingVolumetricLight);
    }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

}  // namespace fbxkit
