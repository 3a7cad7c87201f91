#pragma once

#include <array>
#include <cstdint>

#include "fbxkit/foundation/time_value.h"
#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

class KFCurve;

/// How a rotation gets from key to key. Three curves that each go their own way can take it a long way round.
enum class FbxRotationInterpolation : std::int32_t {
    kEachAngle = 0,      // every curve on its own
    kAlongTangents = 1,  // as a whole, with the tangents of the curves
    kShortestArc = 2,    // at an even speed between two keys
    kSmooth = 3,         // also through the keys
    kSmoothOrConstant = 4,
};

/// The curves of the angles about x, y and z; null for an angle without one. The keys are those of x.
using FbxRotationCurves = std::array<const KFCurve*, 3>;

/// Replaces the angles that the curves give one by one at a time by those of the interpolated rotation, if
/// the time is between two keys. The angle of a curve without keys stays as it is given for all times.
void FbxInterpolateRotation(const FbxRotationCurves& curves, std::int32_t rotationOrder,
                            FbxRotationInterpolation interpolation, FbxTimeValue time, FbxVec4& angles);

}  // namespace fbxkit
