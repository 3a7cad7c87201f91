#pragma once

#include <cmath>
#include <span>

namespace fbxkit {

inline constexpr double kRadiansPerDegree = 0.017453292519943295;
inline constexpr double kDegreesPerRadian = 57.29577951308232;

/// The difference that comparisons of vectors and matrices let pass in each component.
inline constexpr double kComponentTolerance = 1e-6;

/// Three doubles where no fourth component exists.
struct FbxVec3 {
    double x = 0, y = 0, z = 0;
};

/// Compares two vectors: see CompareDoublesWithin.
int FbxVec3CompareWithin(const FbxVec3& a, const FbxVec3& b, double tolerance);

/// 0 when no two numbers at the same place differ by more than the tolerance. A tolerance of 0 compares the
/// bytes and answers the sign of the first difference, so that 0.0 and -0.0 differ. Both runs must be equally
/// long.
int CompareDoublesWithin(std::span<const double> a, std::span<const double> b, double tolerance);

/// A texture coordinate.
struct FbxVec2 {
    double x = 0, y = 0;

    constexpr FbxVec2() = default;
    constexpr FbxVec2(double newX, double newY) : x(newX), y(newY) {}
    constexpr void Set(double newX, double newY) { *this = {newX, newY}; }

    constexpr FbxVec2 Sum(const FbxVec2& other) const { return {x + other.x, y + other.y}; }

    /// Whether a coordinate differs at all: unlike the other types, this one has no tolerance.
    constexpr bool IsNotEqual(const FbxVec2& other) const { return !(*this == other); }
    friend constexpr bool operator==(const FbxVec2&, const FbxVec2&) = default;
};

/// Points, directions, matrix rows and angle triples (degrees).
///
/// Plain arithmetic works on all four components, so that a point (w 1) plus a direction (w 0) is a point.
/// Operations whose name ends in 3 see x, y and z only.
struct FbxVec4 {
    double x = 0, y = 0, z = 0, w = 0;

    constexpr FbxVec4() = default;
    constexpr FbxVec4(double newX, double newY, double newZ, double newW)
        : x(newX), y(newY), z(newZ), w(newW) {}
    constexpr FbxVec4(const FbxVec3& point) : FbxVec4(point.x, point.y, point.z, 1) {}
    constexpr explicit FbxVec4(std::span<const double, 4> values)
        : FbxVec4(values[0], values[1], values[2], values[3]) {}
    constexpr void Set(double newX, double newY, double newZ, double newW) {
        *this = {newX, newY, newZ, newW};
    }

    double* AsDoubles() { return reinterpret_cast<double*>(this); }
    const double* AsDoubles() const { return reinterpret_cast<const double*>(this); }
    double& operator[](int component) { return AsDoubles()[component]; }
    double operator[](int component) const { return AsDoubles()[component]; }

    constexpr FbxVec4 Sum(const FbxVec4& v) const { return {x + v.x, y + v.y, z + v.z, w + v.w}; }
    constexpr FbxVec4 Difference(const FbxVec4& v) const { return {x - v.x, y - v.y, z - v.z, w - v.w}; }
    constexpr FbxVec4 ComponentProduct(const FbxVec4& v) const {
        return {x * v.x, y * v.y, z * v.z, w * v.w};
    }
    constexpr FbxVec4 ComponentQuotient(const FbxVec4& v) const {
        return {x / v.x, y / v.y, z / v.z, w / v.w};
    }
    constexpr FbxVec4 Scaled(double factor) const { return {x * factor, y * factor, z * factor, w * factor}; }
    constexpr FbxVec4 Divided(double divisor) const {
        return {x / divisor, y / divisor, z / divisor, w / divisor};
    }
    constexpr FbxVec4 Negated() const { return {-x, -y, -z, -w}; }

    constexpr void AddInPlace(const FbxVec4& other) { *this = Sum(other); }
    constexpr void SubtractInPlace(const FbxVec4& other) { *this = Difference(other); }
    constexpr void ScaleInPlace(double factor) { *this = Scaled(factor); }
    constexpr void DivideInPlace(double divisor) { *this = Divided(divisor); }

    constexpr double Dot3(const FbxVec4& v) const { return x * v.x + y * v.y + z * v.z; }
    /// The cross product of x, y and z, with a w of 1.
    constexpr FbxVec4 Cross3(const FbxVec4& v) const {
        return {y * v.z - z * v.y, z * v.x - x * v.z, x * v.y - y * v.x, 1};
    }
    constexpr double SquaredLength3() const { return Dot3(*this); }
    double Length3() const { return std::sqrt(SquaredLength3()); }
    double Distance3(const FbxVec4& other) const { return Difference(other).Length3(); }
    /// Gives x, y and z together length 1 and leaves w. A zero vector stays zero.
    void Normalize3() {
        const double length = Length3();
        *this = length == 0 ? FbxVec4(0, 0, 0, w) : FbxVec4(x / length, y / length, z / length, w);
    }

    bool IsEqual3(const FbxVec4& v) const {
        return !(std::fabs(x - v.x) > kComponentTolerance || std::fabs(y - v.y) > kComponentTolerance ||
                 std::fabs(z - v.z) > kComponentTolerance);
    }
    bool IsNotEqual3(const FbxVec4& other) const { return !IsEqual3(other); }
};

constexpr FbxVec3 FbxToVec3(const FbxVec4& vector) {
    return {vector.x, vector.y, vector.z};
}

}  // namespace fbxkit
