#include "fbxkit/rigging/constraint_single_chain_ik.h"

namespace fbxkit {
namespace {

using Chain = FbxConstraintSingleChainIK;

constexpr FbxPropertyDefinition kProperties[] = {
    {Chain::kFirstJoint, "First Joint", kObjectType},
    {Chain::kEndJoint, "End Joint", kObjectType},
    {Chain::kEffector, "Effector", kObjectType},
    {Chain::kPoleVectorObject, "Pole Vector Object", kObjectType},
    {Chain::kSolverType, "SolverType", kEnumType},
    {Chain::kPoleVectorType, "PoleVectorType", kEnumType},
    {Chain::kEvaluateTSAnim, "EvaluateTSAnim", kEnumType},
    {Chain::kPoleVector, "PoleVector", kVectorType, {0, 1, 0}, FbxPropertyFlag::kAnimatable},
    {Chain::kTwist, "Twist", kNumberType, {}, FbxPropertyFlag::kAnimatable},
};

}  // namespace

void FbxConstraintSingleChainIK::ConstructProperties(FbxPropertyTable& table) {
    FbxConstraint::ConstructProperties(table);
    table.DefineProperties<FbxConstraintSingleChainIK>(kProperties);
}

}  // namespace fbxkit
