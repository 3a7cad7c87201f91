#pragma once

#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

/// The largest size that counts as zero where quaternions and affine inverses divide.
inline constexpr double kDegenerateThreshold = 0x1p-52;

/// A rotation as a quaternion; w is the scalar part. Arithmetic is component by component and never
/// normalises by itself.
struct FbxQuat {
    double x = 0, y = 0, z = 0, w = 1;

    constexpr FbxQuat() = default;
    constexpr FbxQuat(double newX, double newY, double newZ, double newW)
        : x(newX), y(newY), z(newZ), w(newW) {}
    /// The rotation about an axis. The axis must have length 1.
    FbxQuat(const FbxVec4& axis, double degrees);
    constexpr void Set(double newX, double newY, double newZ, double newW) {
        *this = {newX, newY, newZ, newW};
    }

    double* AsDoubles() { return reinterpret_cast<double*>(this); }
    const double* AsDoubles() const { return reinterpret_cast<const double*>(this); }
    double* ComponentPointer(int component) { return AsDoubles() + component; }
    const double* ComponentPointer(int component) const { return AsDoubles() + component; }

    constexpr FbxQuat Sum(const FbxQuat& q) const { return {x + q.x, y + q.y, z + q.z, w + q.w}; }
    constexpr FbxQuat Scaled(double factor) const { return {x * factor, y * factor, z * factor, w * factor}; }
    constexpr FbxQuat Divided(double divisor) const { return Scaled(1 / divisor); }
    constexpr FbxQuat Negated() const { return {-x, -y, -z, -w}; }

    constexpr void AddInPlace(const FbxQuat& other) { *this = Sum(other); }
    constexpr void SubtractInPlace(const FbxQuat& q) { *this = {x - q.x, y - q.y, z - q.z, w - q.w}; }
    constexpr void ScaleInPlace(double factor) { *this = Scaled(factor); }
    constexpr void DivideInPlace(double divisor) { *this = Divided(divisor); }
    constexpr void ConjugateInPlace() { *this = {-x, -y, -z, w}; }

    /// The Hamilton product with this quaternion on the left.
    constexpr FbxQuat Product(const FbxQuat& q) const {
        return {w * q.x + x * q.w + y * q.z - z * q.y, w * q.y - x * q.z + y * q.w + z * q.x,
                w * q.z + x * q.y - y * q.x + z * q.w, w * q.w - x * q.x - y * q.y - z * q.z};
    }

    constexpr double Dot(const FbxQuat& q) const { return x * q.x + y * q.y + z * q.z + w * q.w; }
    double Length() const { return std::sqrt(Dot(*this)); }
    /// Gives the quaternion length 1. One without a usable length becomes all zeros, not the identity.
    void Normalize();

    /// The spherical interpolation along the shorter arc, from this quaternion (fraction 0) to the target
    /// (1).
    FbxQuat Slerp(const FbxQuat& target, double fraction) const;

    /// The rotation that turns vector a towards vector b. The result isn't normalised.
    static FbxQuat FromTwoVectors(const FbxVec4& a, const FbxVec4& b);
};

}  // namespace fbxkit
