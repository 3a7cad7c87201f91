#pragma once

#include "fbxkit/rigging/constraint.h"

namespace fbxkit {

/// Turns an object so that it looks at others.
class FbxConstraintAim : public FbxConstraint {
    FBX_OBJECT_CLASS(FbxConstraintAim, FbxConstraint)
public:
    FbxConstraintType GetConstraintType() const override { return FbxConstraintType::kAim; }

    void AddConstraintSource(FbxObject* target, double weight) { AddSource(Source(), target, weight); }
    /// Sets the object that defines what up is, in the place of the former one.
    bool SetWorldUpObject(FbxObject* object) { return WorldUpObject().SetReferredObject(object); }
    FbxObject* GetWorldUpObject() const { return WorldUpObject().GetReferredObject(); }

    enum PropertyId {
        kConstrainedObject = FbxConstraint::kPropertyEnd,
        kAimAtObject,
        kWorldUpObject,
        kWorldUpType,
        kRotationOffset,
        kWorldUpVector,
        kUpVector,
        kAimVector,
        kAffectX,
        kAffectY,
        kAffectZ,
        kPropertyEnd
    };
    FbxPropertyRef ConstrainedObject() const override { return Property(kConstrainedObject); }
    FbxPropertyRef Source() const override { return Property(kAimAtObject); }
    FbxPropertyRef WorldUpObject() const { return Property(kWorldUpObject); }
    /// How the constraint finds out what up is: a number for solvers.
    FbxPropertyT<std::int32_t> WorldUpType() const { return Property<std::int32_t>(kWorldUpType); }
    FbxPropertyT<FbxVec3> RotationOffset() const { return Property<FbxVec3>(kRotationOffset); }
    FbxPropertyT<FbxVec3> WorldUpVector() const { return Property<FbxVec3>(kWorldUpVector); }
    FbxPropertyT<FbxVec3> UpVector() const { return Property<FbxVec3>(kUpVector); }
    FbxPropertyT<FbxVec3> AimVector() const { return Property<FbxVec3>(kAimVector); }
    FbxPropertyT<bool> Affect(int axis) const { return Property<bool>(kAffectX + axis); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

}  // namespace fbxkit
