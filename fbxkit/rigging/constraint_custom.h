#pragma once

#include "fbxkit/rigging/constraint.h"

namespace fbxkit {

/// A constraint that another program has defined. What it does is in the properties that its file gives it.
class FbxConstraintCustom : public FbxConstraint {
    FBX_OBJECT_CLASS(FbxConstraintCustom, FbxConstraint)
public:
    FbxConstraintType GetConstraintType() const override { return FbxConstraintType::kCustom; }
};

}  // namespace fbxkit
