#pragma once

#include "fbxkit/mathematics/quaternion.h"
#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

/// The axes (0 X, 1 Y, 2 Z) that turn first, second and third in each of the six rotation orders: 0 XYZ, 1
/// XZY, 2 YZX, 3 YXZ, 4 ZXY, 5 ZYX.
inline constexpr int FbxEulerOrderAxes[6][3] = {{0, 1, 2}, {0, 2, 1}, {1, 2, 0},
                                                {1, 0, 2}, {2, 0, 1}, {2, 1, 0}};
/// Facts about each rotation order. Bit 0: the order repeats an axis (none of the six does). Bit 1: its axes
/// are an odd permutation.
inline constexpr int FbxEulerOrderFlags[6] = {0, 2, 4, 6, 8, 10};
constexpr bool FbxEulerOrderFlag(int order) {
    return FbxEulerOrderFlags[order] & 1;
}
constexpr bool FbxEulerOrderParity(int order) {
    return FbxEulerOrderFlags[order] & 2;
}

/// The determinant of the upper-left 3x3 block.
constexpr double FbxMatrix3Determinant(const FbxVec4 (&rows)[4]) {
    return rows[0].Cross3(rows[1]).Dot3(rows[2]);
}

/// An affine transform: node transforms, pivots, bind matrices.
///
/// Points are row vectors and stand on the left: p becomes x * row 0 + y * row 1 + z * row 2 + row 3. Rows 0
/// to 2 are the rotation's rows, each times its scaling; row 3 is the translation; column 3 is (0, 0, 0, 1)
/// and is never read. Angles are degrees; without an order they are Euler XYZ: about X first, then Y, then Z.
struct FbxTransformMatrix {
    FbxVec4 rows[4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};

    constexpr FbxTransformMatrix() = default;
    constexpr FbxTransformMatrix(const FbxVec4& row0, const FbxVec4& row1, const FbxVec4& row2,
                                 const FbxVec4& row3)
        : rows{row0, row1, row2, row3} {}
    FbxTransformMatrix(const FbxVec4& translation, const FbxVec4& rotation, const FbxVec4& scaling) {
        Compose(translation, rotation, scaling);
    }
    constexpr void MakeIdentity() { *this = {}; }

    constexpr FbxVec4 GetRow(int row) const { return rows[row]; }
    constexpr void SetRow(int row, const FbxVec4& values) { rows[row] = values; }
    double* AsDoubles() { return reinterpret_cast<double*>(this); }
    const double* AsDoubles() const { return reinterpret_cast<const double*>(this); }

    constexpr FbxVec4 TransformPoint(const FbxVec4& p) const {
        const FbxVec4 turned = TimesBlock(p, p.w);
        return {turned.x + rows[3].x, turned.y + rows[3].y, turned.z + rows[3].z, p.w};
    }

    /// The transform that applies `first`, then this matrix.
    constexpr FbxTransformMatrix Product(const FbxTransformMatrix& first) const {
        FbxVec4 translation = TransformPoint(first.rows[3]);
        translation.w = 1;
        return {TimesBlock(first.rows[0], 0), TimesBlock(first.rows[1], 0), TimesBlock(first.rows[2], 0),
                translation};
    }
    constexpr void MultiplyInPlace(const FbxTransformMatrix& first) { *this = Product(first); }

    /// The inverse transform; the identity when the determinant is at most 2^-52. A uniform scaling of 6e-6
    /// already reaches that: where scalings may be so small, use FbxInverseScaling or FbxMatrix4::Inverse.
    constexpr FbxTransformMatrix Inverted() const {
        const double determinant = FbxMatrix3Determinant(rows);
        if (!(determinant > kDegenerateThreshold || determinant < -kDegenerateThreshold)) return {};
        const FbxVec4 a = rows[1].Cross3(rows[2]).Divided(determinant);
        const FbxVec4 b = rows[2].Cross3(rows[0]).Divided(determinant);
        const FbxVec4 c = rows[0].Cross3(rows[1]).Divided(determinant);
        return {{a.x, b.x, c.x, 0},
                {a.y, b.y, c.y, 0},
                {a.z, b.z, c.z, 0},
                {-rows[3].Dot3(a), -rows[3].Dot3(b), -rows[3].Dot3(c), 1}};
    }
    FbxTransformMatrix Transposed() const;

    /// Taking apart. A mirrored matrix answers three negative scalings.
    constexpr FbxVec4 GetTranslation() const { return {rows[3].x, rows[3].y, rows[3].z, 0}; }
    FbxVec4 GetRotationEuler() const;
    FbxQuat GetRotationQuat() const;
    FbxVec4 GetScaling() const;
    constexpr bool HasNonNegativeDeterminant() const { return FbxMatrix3Determinant(rows) >= 0; }

    /// Sets the matrix to scale points first, then rotate, then translate them.
    void Compose(const FbxVec4& translation, const FbxVec4& rotation, const FbxVec4& scaling);
    void ComposeQuat(const FbxVec4& translation, const FbxQuat& rotation, const FbxVec4& scaling);

    /// Replaces one component of the transform and keeps the other two. The matrix is taken apart and
    /// composed anew, so shear is lost.
    void SetTranslationKeep(const FbxVec4& translation);
    void SetRotationEulerKeep(const FbxVec4& rotation);
    void SetRotationQuatKeep(const FbxQuat& rotation);
    void SetScalingKeep(const FbxVec4& scaling);

    constexpr void SetTranslationOnly(const FbxVec4& t) { rows[3] = {t.x, t.y, t.z, rows[3].w}; }

    /// Replaces the upper-left 3x3 block by a pure rotation; the scaling that was in it is gone.
    void SetRotationPartEuler(const FbxVec4& rotation);
    void SetRotationPartQuat(const FbxQuat& rotation);
    FbxVec4 RotationPartToEuler() const;
    FbxQuat RotationPartToQuat() const;

    /// Sets the matrix to a rotation in any rotation order (a number outside 0 to 5 means order 0), and all
    /// else to the identity. The angles stand in the order's sequence, not per axis: for YZX, x is the angle
    /// about Y.
    void SetRotationPartEulerOrdered(const FbxVec4& rotation, int order);
    /// The angles of the 3x3 block, which must be a pure rotation, in the sequence of the rotation order.
    FbxVec4 RotationPartToEulerOrdered(int order) const;

    /// A pure rotation between that of this matrix (fraction 0) and that of the target (1).
    FbxTransformMatrix InterpolateRotation(const FbxTransformMatrix& target, double fraction) const;

    /// 0 when no element differs by more than the tolerance; see CompareDoublesWithin for the other answers.
    int CompareWithin(const FbxTransformMatrix& other, double tolerance) const;
    bool IsEqual(const FbxTransformMatrix& other) const {
        return CompareWithin(other, kComponentTolerance) == 0;
    }
    bool IsNotEqual(const FbxTransformMatrix& other) const { return !IsEqual(other); }
    bool IsIdentity(double tolerance) const { return CompareWithin({}, tolerance) == 0; }

private:
    constexpr FbxVec4 TimesBlock(const FbxVec4& v, double w) const {
        return {v.x * rows[0].x + v.y * rows[1].x + v.z * rows[2].x,
                v.x * rows[0].y + v.y * rows[1].y + v.z * rows[2].y,
                v.x * rows[0].z + v.y * rows[1].z + v.z * rows[2].z, w};
    }
};

/// The transform that undoes a scaling, however small. A component of 0 counts as 1.
FbxTransformMatrix FbxInverseScaling(const FbxVec4& scaling);

/// The Euler XYZ angles of a quaternion.
FbxVec4 FbxQuatToEulerDegrees(const FbxQuat& rotation);

}  // namespace fbxkit
