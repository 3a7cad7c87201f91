#pragma once

#include <cstdint>

#include "fbxkit/mathematics/transform_matrix.h"
#include "fbxkit/scene/rotation_order.h"

namespace fbxkit {

/// Every node has two pivot sets. Its transform is made with the source set;
/// the other one is what some files say it should have in another program.
enum FbxNodePivotSetId : std::int32_t { kSourcePivotSet = 0, kDestinationPivotSet = 1 };

enum class FbxNodePivotSetState : std::int32_t { kEnabled = 0, kDisabled = 1 };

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

/// What shapes a node's transform besides its translation, rotation and scaling.
/// Rotations are Euler XYZ in degrees.
class FbxNodePivotSet {
public:
    const FbxVec4& GetVector(FbxPivotVector which) const { return vectors[static_cast<int>(which)]; }
    void SetVector(FbxPivotVector which, const FbxVec4& value);
    /// Whether x, y or z of the vector is not 0. Transforms skip what is.
    bool IsNonZero(FbxPivotVector which) const { return nonZero >> static_cast<int>(which) & 1; }

    /// Whether there is any pivot or offset.
    bool MovesNode() const {
        using enum FbxPivotVector;
        return IsNonZero(kRotationOffset) || IsNonZero(kRotationPivot) || IsNonZero(kScalingOffset) ||
               IsNonZero(kScalingPivot);
    }

    const FbxTransformMatrix& GetPreRotationMatrix() const { return preRotationMatrix; }
    const FbxTransformMatrix& GetPostRotationMatrix() const { return postRotationMatrix; }

    std::int32_t rotationOrder = kEulerXYZ;
    std::int32_t quaternionInterpolation = 0;
    /// Pre-rotation, post-rotation and rotation order then only count where the rotation is limited.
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

/// What a node has that was given nothing else.
inline constexpr FbxNodePivotSet kDefaultPivotSet;

}  // namespace fbxkit
