#pragma once

#include <cstdint>

#include "fbxkit/mathematics/rotation_order.h"
#include "fbxkit/mathematics/transform_matrix.h"

namespace fbxkit {

/// The two pivot sets of a node. Transforms are computed with the source set, unless a query asks for the
/// other one. Some files state in the destination set what the pivots should be in another program.
enum FbxNodePivotSetId : std::int32_t { kSourcePivotSet = 0, kDestinationPivotSet = 1 };

/// Whether a program asked for a pivot set. Both sets are disabled at first.
enum class FbxNodePivotSetState : std::int32_t { kEnabled = 0, kDisabled = 1 };

/// The vectors of a pivot set. Offsets and pivots are lengths, rotations are Euler XYZ in degrees.
enum class FbxPivotVector {
    kRotationOffset,
    kRotationPivot,
    kPreRotation,
    kPostRotation,
    kScalingOffset,
    kScalingPivot,
    kGeometricTranslation,  // the last three place the node's geometry, not its children
    kGeometricRotation,
    kGeometricScaling,
    kCount
};

/// What shapes a node's transform besides its translation, rotation and scaling. Rotations are Euler XYZ in
/// degrees.
class FbxNodePivotSet {
public:
    const FbxVec4& GetVector(FbxPivotVector which) const { return vectors[static_cast<int>(which)]; }
    void SetVector(FbxPivotVector which, const FbxVec4& value);
    /// Whether x, y or z of a vector differs from 0. Evaluation skips vectors that are zero.
    bool IsNonZero(FbxPivotVector which) const { return nonZero >> static_cast<int>(which) & 1; }

    /// Whether any pivot or offset differs from 0.
    bool MovesNode() const {
        using enum FbxPivotVector;
        return IsNonZero(kRotationOffset) || IsNonZero(kRotationPivot) || IsNonZero(kScalingOffset) ||
               IsNonZero(kScalingPivot);
    }

    const FbxTransformMatrix& GetPreRotationMatrix() const { return preRotationMatrix; }
    const FbxTransformMatrix& GetPostRotationMatrix() const { return postRotationMatrix; }

    std::int32_t rotationOrder = kEulerXYZ;
    std::int32_t quaternionInterpolation = 0;
    /// With it, pre-rotation, post-rotation and rotation order count only where rotation limits are applied.
    bool rotationSpaceForLimitOnly = false;

private:
    static constexpr FbxVec4 kZero{0, 0, 0, 1};
    static constexpr FbxVec4 kOne{1, 1, 1, 1};

    std::uint16_t nonZero = 1 << static_cast<int>(FbxPivotVector::kGeometricScaling);
    FbxVec4 vectors[static_cast<int>(FbxPivotVector::kCount)] = {kZero, kZero, kZero, kZero, kZero,
                                                                 kZero, kZero, kZero, kOne};
    FbxTransformMatrix preRotationMatrix;
    FbxTransformMatrix postRotationMatrix;
};

/// The pivot set of nodes that were given none: no pivots, no offsets, order XYZ.
inline constexpr FbxNodePivotSet kDefaultPivotSet;

}  // namespace fbxkit
