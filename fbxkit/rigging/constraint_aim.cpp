#include "fbxkit/rigging/constraint_aim.h"

namespace fbxkit {
namespace {

constexpr auto kAnimatable = FbxPropertyFlag::kAnimatable;
constexpr int kDefaultWorldUpType = 4;

using Aim = FbxConstraintAim;

constexpr FbxPropertyDefinition kProperties[] = {
    {Aim::kConstrainedObject, "Constrained Object", kObjectType},
    {Aim::kAimAtObject, "Aim At Object", kObjectType},
    {Aim::kWorldUpObject, "World Up Object", kObjectType},
    {Aim::kWorldUpType, "WorldUpType", kEnumType, kDefaultWorldUpType},
    {Aim::kRotationOffset, "RotationOffset", kVectorType, {}, kAnimatable},
    {Aim::kWorldUpVector, "WorldUpVector", kVectorType, {0, 1, 0}, kAnimatable},
    {Aim::kUpVector, "UpVector", kVectorType, {0, 1, 0}, kAnimatable},
    {Aim::kAimVector, "AimVector", kVectorType, {1, 0, 0}, kAnimatable},
    {Aim::kAffectX, "AffectX", kBoolType, true},
    {Aim::kAffectY, "AffectY", kBoolType, true},
    {Aim::kAffectZ, "AffectZ", kBoolType, true},
};

}  // namespace

void FbxConstraintAim::ConstructProperties(FbxPropertyTable& table) {
    FbxConstraint::ConstructProperties(table);
    table.DefineProperties<FbxConstraintAim>(kProperties);
}

}  // namespace fbxkit
