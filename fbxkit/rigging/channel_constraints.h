#pragma once

#include "fbxkit/rigging/constraint.h"

namespace fbxkit {

/// What the three below have in common: the object gets the mean of one transform channel of its sources.
class FbxChannelConstraint : public FbxConstraint {
public:
    static FbxClassHandle ClassId() = delete;  // this isn't a class of objects

    void AddConstraintSource(FbxObject* source, double weight) { AddSource(Source(), source, weight); }

    enum PropertyId {
        kConstrainedObject = FbxConstraint::kPropertyEnd,
        kSource,
        kAffectX,
        kAffectY,
        kAffectZ,
        kOffset,
        kPropertyEnd
    };
    FbxPropertyRef ConstrainedObject() const override { return Property(kConstrainedObject); }
    FbxPropertyRef Source() const override { return Property(kSource); }
    FbxPropertyT<bool> Affect(int axis) const { return Property<bool>(kAffectX + axis); }
    /// Is called "Translation", "Rotation" or "Scaling" in files. Zeros in new constraints of all kinds.
    FbxPropertyT<FbxVec3> Offset() const { return Property<FbxVec3>(kOffset); }

protected:
    using FbxConstraint::FbxConstraint;
};

class FbxConstraintPosition : public FbxChannelConstraint {
    FBX_OBJECT_CLASS(FbxConstraintPosition, FbxChannelConstraint)
public:
    FbxConstraintType GetConstraintType() const override { return FbxConstraintType::kPosition; }
    /// The source's weight stays. False only for null.
    bool RemoveConstraintSource(FbxObject* source);

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

class FbxConstraintRotation : public FbxChannelConstraint {
    FBX_OBJECT_CLASS(FbxConstraintRotation, FbxChannelConstraint)
public:
    FbxConstraintType GetConstraintType() const override { return FbxConstraintType::kRotation; }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

class FbxConstraintScale : public FbxChannelConstraint {
    FBX_OBJECT_CLASS(FbxConstraintScale, FbxChannelConstraint)
public:
    FbxConstraintType GetConstraintType() const override { return FbxConstraintType::kScale; }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

}  // namespace fbxkit
