#include "fbxkit/scene/transform_data.h"

#include <algorithm>

namespace fbxkit {
namespace {

/// The inverse of a rotation: its transpose, since rotations have no scaling.
FbxTransformMatrix TransposedRotation(const FbxTransformMatrix& rotation) {
    return rotation.Transposed();
}

FbxRotationOrderValue EulerOrderOf(const FbxNodePivotSet& pivots) {
    FbxRotationOrderValue order;
    order.SetEulerOrder(pivots.rotationOrder);
    return order;
}

}  // namespace

FbxNodeTransformData& FbxNodeTransformData::operator=(const FbxNodeTransformData& other) {
    if (this == &other) return *this;
    std::copy(std::begin(other.isActive), std::end(other.isActive), isActive);
    limits = other.limits ? MakeOwned<std::array<FbxTransformLimits, 3>>(*other.limits) : nullptr;
    std::copy(std::begin(other.pivotSets), std::end(other.pivotSets), pivotSets);
    return *this;
}

void FbxNodeTransformData::SetLimits(FbxTransformKind kind, const FbxTransformLimits& newLimits) {
    if (!limits && newLimits.HasNoValues()) {
        isActive[kind] = newLimits.IsActive();
        return;
    }
    if (!limits) {
        limits = MakeOwned<std::array<FbxTransformLimits, 3>>();
        for (int i = 0; i < 3; ++i) (*limits)[i].SetActive(isActive[i]);
    }
    (*limits)[kind] = newLimits;
}

FbxNodePivotSet& FbxNodeTransformData::MakePivotSet(FbxNodePivotSetId set) {
    std::shared_ptr<FbxNodePivotSet>& pivots = pivotSets[set];
    if (pivots.use_count() != 1) {
        pivots = std::allocate_shared<FbxNodePivotSet>(Allocator<FbxNodePivotSet>(), GetPivotSet(set));
    }
    return *pivots;
}

FbxTransformMatrix FbxNodeTransformData::ComputeRotationMatrix(const FbxVec4& angles, bool force,
                                                               FbxNodePivotSetId set) const {
    const FbxNodePivotSet& pivots = GetPivotSet(set);
    if (!UsesRotationSpace(pivots, force)) {
        FbxTransformMatrix rotation;
        if (angles.SquaredLength3() != 0) rotation.SetRotationPartEuler(angles);
        return rotation;
    }
    FbxTransformMatrix rotation = EulerOrderOf(pivots).AnglesToMatrix(angles);
    if (pivots.IsNonZero(FbxPivotVector::kPreRotation)) {
        rotation = pivots.GetPreRotationMatrix().Product(rotation);
    }
    if (pivots.IsNonZero(FbxPivotVector::kPostRotation)) {
        rotation = rotation.Product(TransposedRotation(pivots.GetPostRotationMatrix()));
    }
    return rotation;
}

FbxVec4 FbxNodeTransformData::ComputeRotationAngles(const FbxTransformMatrix& rotation, bool force,
                                                    FbxNodePivotSetId set) const {
    const FbxNodePivotSet& pivots = GetPivotSet(set);
    if (!UsesRotationSpace(pivots, force)) return rotation.RotationPartToEuler();
    FbxTransformMatrix inner = rotation;
    if (pivots.IsNonZero(FbxPivotVector::kPreRotation)) {
        inner = TransposedRotation(pivots.GetPreRotationMatrix()).Product(inner);
    }
    if (pivots.IsNonZero(FbxPivotVector::kPostRotation)) {
        inner = inner.Product(pivots.GetPostRotationMatrix());
    }
    return EulerOrderOf(pivots).MatrixToAngles(inner);
}

FbxVec4 FbxNodeTransformData::ComputePivotOffset(const FbxTransformMatrix& rotation, const FbxVec4& scaling,
                                                 FbxNodePivotSetId set) const {
    using enum FbxPivotVector;
    FbxVec4 offset;
    const FbxNodePivotSet& pivots = GetPivotSet(set);
    if (!pivots.MovesNode()) return offset;
    const auto vector = [&](FbxPivotVector which) {
        const FbxVec4& v = pivots.GetVector(which);
        return FbxVec4(v.x, v.y, v.z, 0);
    };
    const bool isMovedByScaling = pivots.IsNonZero(kScalingPivot) || pivots.IsNonZero(kScalingOffset);
    if (isMovedByScaling) {
        const FbxVec4 pivot = vector(kScalingPivot);
        offset = pivot.Difference(pivot.ComponentProduct(scaling)).Sum(vector(kScalingOffset));
    }
    if (pivots.IsNonZero(kRotationPivot)) {
        const FbxVec4 pivot = vector(kRotationPivot);
        offset = pivot.Sum(rotation.TransformPoint(offset.Difference(pivot)));
    } else if (isMovedByScaling) {
        offset = rotation.TransformPoint(offset);
    }
    return offset.Sum(vector(kRotationOffset));
}

}  // namespace fbxkit
