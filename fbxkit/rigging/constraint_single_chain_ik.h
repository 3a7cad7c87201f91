#pragma once

#include "fbxkit/rigging/constraint.h"

namespace fbxkit {

/// Bends a chain of joints so that its end reaches a place. The chain bends towards pole objects, or in the
/// direction of a vector.
class FbxConstraintSingleChainIK : public FbxConstraint {
    FBX_OBJECT_CLASS(FbxConstraintSingleChainIK, FbxConstraint)
public:
    FbxConstraintType GetConstraintType() const override { return FbxConstraintType::kSingleChainIK; }

    // The chain. Setting takes the place of the object before.

    bool SetFirstJoint(FbxObject* joint) { return FirstJoint().SetReferredObject(joint); }
    FbxObject* GetFirstJoint() const { return FirstJoint().GetReferredObject(); }
    bool SetEndJoint(FbxObject* joint) { return EndJoint().SetReferredObject(joint); }
    FbxObject* GetEndJoint() const { return EndJoint().GetReferredObject(); }
    /// Sets the object that the end of the chain has to reach.
    bool SetEffector(FbxObject* effector) { return Effector().SetReferredObject(effector); }
    FbxObject* GetEffector() const { return Effector().GetReferredObject(); }

    // The pole objects. They are no sources for code that knows only FbxConstraint: the chain doesn't follow
    // them.

    void AddConstraintSource(FbxObject* pole, double weight) { AddSource(PoleVectorObject(), pole, weight); }
    int GetConstraintSourceCount() const { return PoleVectorObject().GetSrcObjectCount(); }
    FbxObject* GetConstraintSource(int index) const { return PoleVectorObject().GetSrcObject(index); }
    double GetConstraintSourceWeight(const FbxObject* pole) const { return GetSourceWeight(pole); }

    enum PropertyId {
        kFirstJoint = FbxConstraint::kPropertyEnd,
        kEndJoint,
        kEffector,
        kPoleVectorObject,
        kSolverType,
        kPoleVectorType,
        kEvaluateTSAnim,
        kPoleVector,
        kTwist,
        kPropertyEnd
    };
    FbxPropertyRef FirstJoint() const { return Property(kFirstJoint); }
    FbxPropertyRef EndJoint() const { return Property(kEndJoint); }
    FbxPropertyRef Effector() const { return Property(kEffector); }
    FbxPropertyRef PoleVectorObject() const { return Property(kPoleVectorObject); }
    FbxPropertyT<FbxVec3> PoleVector() const { return Property<FbxVec3>(kPoleVector); }
    FbxPropertyT<double> Twist() const { return Property<double>(kTwist); }

    // Settings of solvers; only stored.

    FbxPropertyT<std::int32_t> SolverType() const { return Property<std::int32_t>(kSolverType); }
    FbxPropertyT<std::int32_t> PoleVectorType() const { return Property<std::int32_t>(kPoleVectorType); }
    FbxPropertyT<std::int32_t> EvaluateTSAnim() const { return Property<std::int32_t>(kEvaluateTSAnim); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

}  // namespace fbxkit
