#pragma once

#include "fbxkit/mathematics/transform_matrix.h"

namespace fbxkit {

/// Any 4x4 matrix, projections included: matrix properties, poses as files store them, camera views. Laid out
/// like FbxTransformMatrix, but products and inverse use all four columns.
struct FbxMatrix4 {
    FbxVec4 rows[4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};

    constexpr FbxMatrix4() = default;
    constexpr FbxMatrix4(const FbxTransformMatrix& m) : rows{m.rows[0], m.rows[1], m.rows[2], m.rows[3]} {}
    FbxMatrix4(const FbxVec4& translation, const FbxVec4& rotation, const FbxVec4& scaling)
        : FbxMatrix4(FbxTransformMatrix(translation, rotation, scaling)) {}
    constexpr FbxMatrix4(double m00, double m01, double m02, double m03,  //
                         double m10, double m11, double m12, double m13,  //
                         double m20, double m21, double m22, double m23,  //
                         double m30, double m31, double m32, double m33)
        : rows{{m00, m01, m02, m03}, {m10, m11, m12, m13}, {m20, m21, m22, m23}, {m30, m31, m32, m33}} {}

    constexpr void MakeIdentity() { *this = {}; }
    constexpr void AssignAffine(const FbxTransformMatrix& matrix) { *this = matrix; }
    /// The matrix as an affine transform with equal rows. Only right for a matrix that is known to be affine.
    constexpr FbxTransformMatrix ToTransform() const { return {rows[0], rows[1], rows[2], rows[3]}; }
    /// Sets the matrix to scale first, then rotate, then translate. The rotation is in degrees, Euler XYZ.
    void ComposeTRS(const FbxVec4& translation, const FbxVec4& rotation, const FbxVec4& scaling) {
        *this = {translation, rotation, scaling};
    }

    /// Sets the matrix to the view from an eye: the eye becomes the origin and the target lies on -Z.
    void SetLookAt(const FbxVec4& eye, const FbxVec4& target, const FbxVec4& up);
    /// Sets the matrix to the view from an eye along -`direction`, which becomes -Z: the direction is eye
    /// minus target.
    void SetLookAtDirection(const FbxVec4& eye, const FbxVec4& direction, const FbxVec4& up);

    double* AsDoubles() { return reinterpret_cast<double*>(this); }
    const double* AsDoubles() const { return reinterpret_cast<const double*>(this); }

    /// The place to which a point projects. The point's w counts as 1; the result is divided by its w.
    constexpr FbxVec4 TransformPointProjective(const FbxVec4& point) const {
        const FbxVec4 h = TimesRows({point.x, point.y, point.z, 1});
        return {h.x / h.w, h.y / h.w, h.z / h.w, 1};
    }

    /// The transform that applies `first`, then this matrix.
    constexpr FbxMatrix4 Product(const FbxMatrix4& first) const {
        FbxMatrix4 result;
        for (int row = 0; row < 4; ++row) result.rows[row] = TimesRows(first.rows[row]);
        return result;
    }
    constexpr void MultiplyInPlace(const FbxMatrix4& first) { *this = Product(first); }

    /// The inverse matrix; the identity when this one is singular.
    FbxMatrix4 Inverse() const;
    FbxMatrix4 Transposed() const;

    /// 0 when no element differs by more than the tolerance; see CompareDoublesWithin for the other answers.
    int CompareWithin(const FbxMatrix4& other, double tolerance) const;
    bool IsEqual(const FbxMatrix4& other) const { return CompareWithin(other, kComponentTolerance) == 0; }
    bool IsNotEqual(const FbxMatrix4& other) const { return !IsEqual(other); }

private:
    constexpr FbxVec4 TimesRows(const FbxVec4& v) const {
        return {v.x * rows[0].x + v.y * rows[1].x + v.z * rows[2].x + v.w * rows[3].x,
                v.x * rows[0].y + v.y * rows[1].y + v.z * rows[2].y + v.w * rows[3].y,
                v.x * rows[0].z + v.y * rows[1].z + v.z * rows[2].z + v.w * rows[3].z,
                v.x * rows[0].w + v.y * rows[1].w + v.z * rows[2].w + v.w * rows[3].w};
    }
};

}  // namespace fbxkit
