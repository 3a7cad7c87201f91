#pragma once

#include "fbxkit/foundation/value_kind.h"
#include "fbxkit/scene/node_attribute.h"

namespace fbxkit {

/// What a marker stands for: a captured point, or a handle that drives a character.
enum class FbxMarkerType : std::int32_t { kStandard, kOptical, kFKEffector, kIKEffector };

/// A point that was captured from an actor, or one that drives a character.
class FbxMarker : public FbxNodeAttribute {
    FBX_OBJECT_CLASS(FbxMarker, FbxNodeAttribute)
public:
    /// Changes the type. Properties that only the former type has are destroyed, those of the new type are
    /// added.
    void SetType(FbxMarkerType type);
    FbxMarkerType GetType() const { return type; }

    /// The colour in a viewer. Its alpha is dropped; reading answers 1.
    FbxColorValue GetColorValue() const { return FbxColorValue(Color().Get()); }
    void SetColorValue(const FbxColorValue& color) {
        Color().Set({color.GetRed(), color.GetGreen(), color.GetBlue()});
    }
    /// Makes the marker a red one of type kStandard with default properties. Those that only its former type
    /// has stay.
    void Reset();
    FbxObject& Copy(const FbxObject& other) override;

    // Only for optical markers. Others answer 0, ignore new values, and have no such property.

    /// How much the marker was hidden from the cameras that captured it.
    double GetOcclusionValue() const { return GetTypeValue(kOcclusion); }
    void SetOcclusionValue(double value) { SetTypeValue(kOcclusion, value); }
    FbxPropertyRef FindOcclusionProperty() const { return FindTypeProperty(kOcclusion); }

    // Only for IK effectors. Others answer 0, ignore new values, and have no such property.

    double GetIKReachTranslationValue() const { return GetTypeValue(kIKReachTranslation); }
    void SetIKReachTranslationValue(double value) { SetTypeValue(kIKReachTranslation, value); }
    FbxPropertyRef FindIKReachTranslationProperty() const { return FindTypeProperty(kIKReachTranslation); }
    double GetIKReachRotationValue() const { return GetTypeValue(kIKReachRotation); }
    void SetIKReachRotationValue(double value) { SetTypeValue(kIKReachRotation, value); }
    FbxPropertyRef FindIKReachRotationProperty() const { return FindTypeProperty(kIKReachRotation); }
    double GetIKPullValue() const { return GetTypeValue(kIKPull); }
    void SetIKPullValue(double value) { SetTypeValue(kIKPull, value); }
    FbxPropertyRef FindIKPullProperty() const { return FindTypeProperty(kIKPull); }
    double GetIKPullHipsValue() const { return GetTypeValue(kIKPullHips); }
    void SetIKPullHipsValue(double value) { SetTypeValue(kIKPullHips, value); }
    FbxPropertyRef FindIKPullHipsProperty() const { return FindTypeProperty(kIKPullHips); }

    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kMarker; }
    const char* GetTypeName() const override;
    FbxStringListT GetTypeFlags() const override { return {"Marker"}; }

    /// The shape that a viewer draws.
    enum class Shape : std::int32_t {
        kCube,
        kHardCross,
        kLightCross,
        kSphere,
        kCapsule,
        kBox,
        kBone,
        kCircle,
        kSquare,
        kStick
    };

    // clang-format off
    enum PropertyId {
        kLook = FbxNodeAttribute::kPropertyEnd, kDrawLink, kSize, kShowLabel, kIKPivot, kPropertyEnd
    };
    // clang-format on
    FbxPropertyT<Shape> Look() const { return Property<Shape>(kLook); }
    FbxPropertyT<bool> DrawLink() const { return Property<bool>(kDrawLink); }
    FbxPropertyT<double> Size() const { return Property<double>(kSize); }
    FbxPropertyT<bool> ShowLabel() const { return Property<bool>(kShowLabel); }
    FbxPropertyT<FbxVec3> IKPivot() const { return Property<FbxVec3>(kIKPivot); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;

private:
    enum TypeProperty { kOcclusion, kIKReachTranslation, kIKReachRotation, kIKPull, kIKPullHips };
    FbxPropertyRef FindTypeProperty(TypeProperty which) const;
    double GetTypeValue(TypeProperty which) const;
    void SetTypeValue(TypeProperty which, double value);

    FbxMarkerType type = FbxMarkerType::kStandard;
};

}  // namespace fbxkit
