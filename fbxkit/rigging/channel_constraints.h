#pragma once

#include "fbxkit/rigging/constraint.h"

namespace fbxkit {

/// The common part of the three constraints below: the object gets the mean of one transform channel of its
/// sources. This is no class of objects.
class FbxChannelConstraint : public FbxConstraint {
public:
    using ParentClass = FbxConstraint;
    static FbxClassHandle ClassId() = delete;  // this isn't a class of objects

    /// Adds a source with its weight in percent. One that is there already gets the new weight.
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
    /// The offset from the mean of the sources, 0 in new constraints. Files call it "Translation", "Rotation"
    /// or "Scaling".
    FbxPropertyT<FbxVec3> Offset() const { return Property<FbxVec3>(kOffset); }

protected:
    using FbxConstraint::FbxConstraint;
};

class FbxConstraintPosition : public FbxChannelConstraint {
    FBX_OBJECT_CLASS(FbxConstraintPosition, FbxChannelConstraint)
public:
    FbxConstraintType GetConstraintType() const override { return FbxConstraintType::kPosition; }
    /// Removes a source; its weight stays as a property. False only for null.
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
