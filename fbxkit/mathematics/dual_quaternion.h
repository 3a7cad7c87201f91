#pragma once

#include "fbxkit/mathematics/quaternion.h"
#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

/// A rotation and a translation in a form that can be blended: skinning scales one for each bone by its
/// weight, adds them up, normalises the sum and moves the vertex with it.
struct FbxDualQuat {
    FbxQuat real, dual;

    /// No motion. (The w of the dual part has no influence on points.)
    constexpr FbxDualQuat() = default;
    constexpr FbxDualQuat(const FbxQuat& rotation, const FbxVec4& translation)
        : real(rotation),
          dual(FbxQuat(translation.x, translation.y, translation.z, 0).Product(rotation.Scaled(0.5))) {}

    constexpr FbxQuat GetReal() const { return real; }

    constexpr FbxDualQuat Scaled(double factor) const {
        FbxDualQuat result;
        result.real = real.Scaled(factor);
        result.dual = dual.Scaled(factor);
        return result;
    }
    constexpr void AddInPlace(const FbxDualQuat& other) {
        real.AddInPlace(other.real);
        dual.AddInPlace(other.dual);
    }
    constexpr void SubtractInPlace(const FbxDualQuat& other) {
        real.SubtractInPlace(other.real);
        dual.SubtractInPlace(other.dual);
    }

    /// Scales the dual quaternion so that its real part has length 1. Changes nothing when that part has no
    /// usable length.
    void Normalize() {
        const double length = real.Length();
        if (length > kDegenerateThreshold) *this = Scaled(1 / length);
    }

    /// Moves a point; the dual quaternion must be normalised. The w of the result is 1.
    constexpr FbxVec4 TransformPoint(const FbxVec4& point) const {
        FbxQuat realConjugate = real, dualConjugate = dual;
        realConjugate.ConjugateInPlace();
        dualConjugate.ConjugateInPlace();
        FbxQuat moved = real.Product({point.x, point.y, point.z, 0}).Sum(dual).Product(realConjugate);
        moved.SubtractInPlace(real.Product(dualConjugate));
        return {moved.x, moved.y, moved.z, 1};
    }
};

}  // namespace fbxkit
