#pragma once

#include <cstdint>

#include "fbxkit/mathematics/transform_matrix.h"

namespace fbxkit {

/// The numbers of "RotationOrder": which axis turns first, second and third.
enum FbxRotationOrder : std::int32_t {
    kEulerXYZ = 0,
    kEulerXZY = 1,
    kEulerYZX = 2,
    kEulerYXZ = 3,
    kEulerZXY = 4,
    kEulerZYX = 5,
    kSphericXYZ = 6,  // y and z swing the x axis, x twists about it
};

/// Converts angles of one rotation order: to matrices, from matrices, and to angles close to others. Angles
/// are in degrees, and x is always the angle about the X axis, whatever the order. An order that is no
/// FbxRotationOrder counts as XYZ.
class FbxRotationOrderValue {
public:
    constexpr FbxRotationOrderValue() = default;
    explicit constexpr FbxRotationOrderValue(std::int32_t order) : order(order) {}

    constexpr std::int32_t GetOrder() const { return order; }
    constexpr void SetOrder(std::int32_t newOrder) { order = newOrder; }
    /// Everything but the six Euler orders becomes XYZ.
    constexpr void SetEulerOrder(std::int32_t newOrder) {
        order = newOrder >= kEulerXYZ && newOrder <= kEulerZYX ? newOrder : kEulerXYZ;
    }

    /// The rotation that the angles stand for, without translation or scaling.
    FbxTransformMatrix AnglesToMatrix(const FbxVec4& angles) const;
    /// The angles of a rotation matrix, which must be free of scaling.
    FbxVec4 MatrixToAngles(const FbxTransformMatrix& matrix) const;

    /// Replaces the angles by those of the same rotation that lie closest to the previous ones, so that a
    /// curve through them doesn't jump. Answers whether that turned the middle axis the other way round.
    /// Spheric angles stay as they are.
    bool UnrollToPrevious(FbxVec4& angles, const FbxVec4& previous) const;

private:
    std::int32_t order = kEulerXYZ;
};

/// Does what FbxRotationOrderValue::UnrollToPrevious does, for axes that turn in any sequence.
bool FbxUnrollEulerToPrevious(FbxVec4& angles, const FbxVec4& previous, const int (&axes)[3]);
/// Does what FbxRotationOrderValue::UnrollToPrevious does, for the order XYZ.
bool FbxUnrollEulerXYZ(FbxVec4& angles, const FbxVec4& previous);

/// The angle plus the whole turns that bring it closest to the other one. Degrees.
double FbxClosestEquivalentAngle(double angle, double other);
/// The angle without whole turns, in degrees: from 0 up to, but not including, 360.
double FbxWrapAngle360(double angle);

}  // namespace fbxkit
