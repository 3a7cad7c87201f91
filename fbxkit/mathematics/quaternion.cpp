#include "fbxkit/mathematics/quaternion.h"

#include <algorithm>
#include <numbers>

namespace fbxkit {

namespace {

// Below this distance from 1 or -1 a dot product leaves no angle to divide by.
constexpr double kParallelThreshold = 1e-6;

bool IsIdentityAndNegation(const FbxQuat& a, const FbxQuat& b) {
    const double deviations[] = {a.x, a.y, a.z, a.w - 1, a.w + b.w};
    return std::ranges::all_of(deviations, [](double d) { return std::fabs(d) < kDegenerateThreshold; });
}

}  // namespace

FbxQuat::FbxQuat(const FbxVec4& axis, double degrees) {
    const double half = degrees * kRadiansPerDegree * 0.5;
    const double sine = std::sin(half);
    Set(axis.x * sine, axis.y * sine, axis.z * sine, std::cos(half));
    Normalize();
}

void FbxQuat::Normalize() {
    const double length = Length();
    *this = length <= kDegenerateThreshold ? FbxQuat(0, 0, 0, 0)
                                           : FbxQuat(x / length, y / length, z / length, w / length);
}

FbxQuat FbxQuat::Slerp(const FbxQuat& target, double fraction) const {
    const double dot = Dot(target);
    if (dot + 1 > kParallelThreshold) {
        double weight = 1 - fraction, targetWeight = fraction;
        const double cosine = std::fabs(dot);
        if (1 - cosine > kParallelThreshold) {
            const double angle = std::acos(cosine);
            weight = std::sin(weight * angle) / std::sin(angle);
            targetWeight = std::sin(targetWeight * angle) / std::sin(angle);
        }
        return Scaled(weight).Sum(target.Scaled(dot < 0 ? -targetWeight : targetWeight));
    }
    if (IsIdentityAndNegation(*this, target)) return target;
    // Every arc between opposite quaternions is equally short: go by way of a perpendicular one.
    const FbxQuat perpendicular(-y, x, -w, z);
    return Scaled(std::sin((0.5 - fraction) * std::numbers::pi))
        .Sum(perpendicular.Scaled(std::sin(fraction * std::numbers::pi)));
}

FbxQuat FbxQuat::FromTwoVectors(const FbxVec4& a, const FbxVec4& b) {
    const FbxVec4 axis = a.Cross3(b);
    return {axis.x, axis.y, axis.z, a.Dot3(b) + a.Length3() * b.Length3()};
}

}  // namespace fbxkit
