#pragma once

#include "fbxkit/rigging/constraint.h"

namespace fbxkit {

/// Moves an object as if it were a child of others.
class FbxConstraintParent : public FbxConstraint {
    FBX_OBJECT_CLASS(FbxConstraintParent, FbxConstraint)
public:
    FbxConstraintType GetConstraintType() const override { return FbxConstraintType::kParent; }

    /// Adds a parent with its weight in percent and sets both of its offsets to 0, also when the parent was
    /// there before.
    void AddConstraintSource(FbxObject* parent, double weight);

    // Where the object is from each of its parents; rotations in degrees. Like weights, offsets go by the
    // name of the parent. Setting does nothing for an object that was never added, and the getters then
    // answer zeros. The fourth number is 1.

    void SetTranslationOffset(const FbxObject* parent, const FbxVec4& offset);
    void SetRotationOffset(const FbxObject* parent, const FbxVec4& offset);
    FbxVec4 GetTranslationOffset(const FbxObject* parent) const;
    FbxVec4 GetRotationOffset(const FbxObject* parent) const;
    /// The property that holds the offset for a parent; invalid when there is none.
    FbxPropertyT<FbxVec3> GetTranslationOffsetProperty(const FbxObject& parent) const;
    FbxPropertyT<FbxVec3> GetRotationOffsetProperty(const FbxObject& parent) const;

    // clang-format off
    enum PropertyId {
        kChild = FbxConstraint::kPropertyEnd, kParent,
        kAffectTranslationX, kAffectTranslationY, kAffectTranslationZ,
        kAffectRotationX, kAffectRotationY, kAffectRotationZ,
        kAffectScalingX, kAffectScalingY, kAffectScalingZ, kPropertyEnd
    };
    // clang-format on
    FbxPropertyRef ConstrainedObject() const override { return Property(kChild); }
    FbxPropertyRef Source() const override { return Property(kParent); }
    FbxPropertyT<bool> AffectTranslation(int axis) const {
        return Property<bool>(kAffectTranslationX + axis);
    }
    FbxPropertyT<bool> AffectRotation(int axis) const { return Property<bool>(kAffectRotationX + axis); }
    FbxPropertyT<bool> AffectScaling(int axis) const { return Property<bool>(kAffectScalingX + axis); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

}  // namespace fbxkit
