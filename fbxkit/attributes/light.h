#pragma once

#include "fbxkit/scene/node_attribute.h"

namespace fbxkit {

class FbxTexture;

/// A source of light: its kind, colour and strength, and how far it reaches.
///
///     FbxLight* light = node->GetLight();
///     if (light->LightType().Get() == FbxLight::Type::kSpot) cone = light->OuterAngle().Get();
///     FbxVec3 colour = light->Color().Get();
///     double strength = light->Intensity().Get() / 100;
///
/// A light shines from where its node is along the node's negative Y axis. Angles are in degrees, distances
/// in the unit of the scene. Everything is a property.
class FbxLight : public FbxNodeAttribute {
    FBX_OBJECT_CLASS(FbxLight, FbxNodeAttribute)
public:
    /// Connects an image that the light projects. False when it can't be connected.
    bool ConnectTexture(FbxObject* texture) { return ConnectSrcObject(texture); }
    /// The image that the light projects; null when there is none.
    FbxTexture* GetTexture() const;

    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kLight; }
    FbxStringListT GetTypeFlags() const override { return {"Light"}; }

    /// The kind of light. An infinite light comes from one direction, like that of the sun.
    enum class Type : std::int32_t { kPoint, kInfinite, kSpot, kArea, kVolume };
    /// How the light gets weaker: not at all, or with the distance, its square or its cube.
    enum class Decay : std::int32_t { kNone, kLinear, kQuadratic, kCubic };
    /// The shape of the surface that an area light shines from.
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
    /// Whether the light falls on objects at all.
    FbxPropertyT<bool> CastLightOnObject() const { return Property<bool>(kCastLightOnObject); }
    /// The strength in percent.
    FbxPropertyT<double> Intensity() const { return Property<double>(kIntensity); }
    FbxPropertyT<bool> CastShadows() const { return Property<bool>(kCastShadows); }
    FbxPropertyT<FbxVec3> ShadowColor() const { return Property<FbxVec3>(kShadowColor); }
    FbxPropertyT<AreaShape> AreaLightShape() const { return Property<AreaShape>(kAreaLightShape); }

    // The cone of a spot light: fully lit up to the inner angle, dark from the outer angle on. Barn doors cut
    // it off at four sides, at angles of their own.

    FbxPropertyT<double> InnerAngle() const { return Property<double>(kInnerAngle); }
    FbxPropertyT<double> OuterAngle() const { return Property<double>(kOuterAngle); }
    FbxPropertyT<bool> EnableBarnDoor() const { return Property<bool>(kEnableBarnDoor); }
    FbxPropertyT<float> LeftBarnDoor() const { return Property<float>(kLeftBarnDoor); }
    FbxPropertyT<float> RightBarnDoor() const { return Property<float>(kRightBarnDoor); }
    FbxPropertyT<float> TopBarnDoor() const { return Property<float>(kTopBarnDoor); }
    FbxPropertyT<float> BottomBarnDoor() const { return Property<float>(kBottomBarnDoor); }

    // How the light gets weaker with the distance. It grows from the start to the end of the near
    // attenuation, and fades from the start to the end of the far one.

    FbxPropertyT<Decay> DecayType() const { return Property<Decay>(kDecayType); }
    /// The distance at which the decay begins.
    FbxPropertyT<double> DecayStart() const { return Property<double>(kDecayStart); }
    FbxPropertyT<bool> EnableNearAttenuation() const { return Property<bool>(kEnableNearAttenuation); }
    FbxPropertyT<double> NearAttenuationStart() const { return Property<double>(kNearAttenuationStart); }
    FbxPropertyT<double> NearAttenuationEnd() const { return Property<double>(kNearAttenuationEnd); }
    FbxPropertyT<bool> EnableFarAttenuation() const { return Property<bool>(kEnableFarAttenuation); }
    FbxPropertyT<double> FarAttenuationStart() const { return Property<double>(kFarAttenuationStart); }
    FbxPropertyT<double> FarAttenuationEnd() const { return Property<double>(kFarAttenuationEnd); }

    // What a viewer shows of the light itself.

    /// The density of the visible light cone, in percent.
    FbxPropertyT<double> Fog() const { return Property<double>(kFog); }
    /// The path of the image that the light projects.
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
