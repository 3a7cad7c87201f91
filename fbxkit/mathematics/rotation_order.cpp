#include "fbxkit/mathematics/rotation_order.h"

#include <algorithm>
#include <cmath>

namespace fbxkit {
namespace {

// Closer to a full half turn than this, the three spheric angles can't be told apart.
constexpr double kHalfTurnCosine = -0.9999999999;
constexpr double kGimbalTolerance = 1e-6;

/// The rotation that turns by x about the x axis and then swings that axis by y and z. The quaternion isn't
/// of length 1, which doesn't matter for the matrix made from it.
FbxQuat SphericAnglesToQuat(const FbxVec4& angles) {
    constexpr double kHalfAngle = kRadiansPerDegree / 2;
    const double cx = std::cos(angles.x * kHalfAngle), sx = std::sin(angles.x * kHalfAngle);
    const double cy = std::cos(angles.y * kHalfAngle), sy = std::sin(angles.y * kHalfAngle);
    const double cz = std::cos(angles.z * kHalfAngle), sz = std::sin(angles.z * kHalfAngle);
    return {cy * sx * cz, sy * cx + sz * sx, sz * cx - sy * sx, cy * cx * cz};
}

FbxVec4 MatrixToSphericAngles(const FbxTransformMatrix& matrix) {
    const FbxVec4& xAxis = matrix.rows[0];
    if (xAxis.x <= kHalfTurnCosine) return {180, 180, 180, 0};
    FbxQuat swing(0, -xAxis.z, xAxis.y, xAxis.x + 1);
    swing.Normalize();

    // The length that SphericAnglesToQuat's result had: rounding must not take the root out of its range.
    const double d = swing.y * swing.y * swing.z * swing.z;
    const double length =
        d > 1e-10 ? std::sqrt((1 - std::sqrt(std::clamp(1 - 4 * d, 0.0, 1.0))) * 0.5 / d) : 1;
    const auto halfAngle = [&](double sine) {
        return std::asin(std::clamp(length * sine, -1.0, 1.0)) * 2 * kDegreesPerRadian;
    };

    FbxQuat inverseSwing = swing;
    inverseSwing.ConjugateInPlace();
    FbxQuat twist = inverseSwing.Product(matrix.GetRotationQuat());
    twist.Normalize();
    const double cosine = 1 - 2 * (twist.x * twist.x + twist.z * twist.z);
    const double sine = 2 * (twist.y * twist.z + twist.x * twist.w);
    return {std::atan2(sine, cosine) * kDegreesPerRadian, halfAngle(swing.y), halfAngle(swing.z), 0};
}

const int (&AxesOf(std::int32_t order))[3] {
    return FbxEulerOrderAxes[order >= kEulerXYZ && order <= kEulerZYX ? order : kEulerXYZ];
}

FbxVec4 ClosestEquivalentAngles(const FbxVec4& angles, const FbxVec4& previous) {
    return {FbxClosestEquivalentAngle(angles.x, previous.x), FbxClosestEquivalentAngle(angles.y, previous.y),
            FbxClosestEquivalentAngle(angles.z, previous.z), angles.w};
}

}  // namespace

FbxTransformMatrix FbxRotationOrderValue::AnglesToMatrix(const FbxVec4& angles) const {
    FbxTransformMatrix matrix;
    if (order == kSphericXYZ) {
        matrix.SetRotationPartQuat(SphericAnglesToQuat(angles));
    } else {
        const auto [i, j, k] = AxesOf(order);
        matrix.SetRotationPartEulerOrdered({angles[i], angles[j], angles[k], 0}, order);
    }
    return matrix;
}

FbxVec4 FbxRotationOrderValue::MatrixToAngles(const FbxTransformMatrix& matrix) const {
    if (order == kSphericXYZ) return MatrixToSphericAngles(matrix);
    if (order == kEulerXYZ) return matrix.RotationPartToEuler();
    const auto [i, j, k] = AxesOf(order);
    const FbxVec4 inSequence = matrix.RotationPartToEulerOrdered(order);
    FbxVec4 angles;
    angles[i] = inSequence.x;
    angles[j] = inSequence.y;
    angles[k] = inSequence.z;
    return angles;
}

bool FbxRotationOrderValue::UnrollToPrevious(FbxVec4& angles, const FbxVec4& previous) const {
    return order != kSphericXYZ && FbxUnrollEulerToPrevious(angles, previous, AxesOf(order));
}

bool FbxUnrollEulerToPrevious(FbxVec4& angles, const FbxVec4& previous, const int (&axes)[3]) {
    const auto [i, j, k] = axes;
    FbxVec4 flipped = angles;
    flipped[i] += 180;
    flipped[j] = 180 - flipped[j];
    flipped[k] += 180;
    flipped = ClosestEquivalentAngles(flipped, previous);
    const FbxVec4 straight = ClosestEquivalentAngles(angles, previous);
    const bool takesFlipped =
        !(flipped.Difference(previous).SquaredLength3() > straight.Difference(previous).SquaredLength3());
    angles = takesFlipped ? flipped : straight;

    // With the middle axis at a right angle, the outer two turn about one line: only their sum or difference
    // counts, and both take half of what is left to the previous angles.
    const double middle = FbxWrapAngle360(angles[j]);
    const bool isAt90 = std::fabs(middle - 90) <= kGimbalTolerance;
    const bool isAt270 = std::fabs(middle - 270) <= kGimbalTolerance;
    if (!isAt90 && !isAt270) return takesFlipped;
    const double first = previous[i] - angles[i];
    const double last = previous[k] - angles[k];
    const bool isEvenPair = i == (j + 1) % 3;
    const bool turnAgainstEachOther = isAt90 == isEvenPair;
    const double share = (turnAgainstEachOther ? first - last : first + last) / 2;
    angles[i] += share;
    angles[k] += turnAgainstEachOther ? -share : share;
    return takesFlipped;
}

bool FbxUnrollEulerXYZ(FbxVec4& angles, const FbxVec4& previous) {
    return FbxUnrollEulerToPrevious(angles, previous, FbxEulerOrderAxes[kEulerXYZ]);
}

double FbxClosestEquivalentAngle(double angle, double other) {
    double turns;
    const double fraction = std::modf((other - angle) / 360, &turns);
    if (fraction > 0.5) ++turns;
    if (fraction < -0.5) --turns;
    return angle + 360 * turns;
}

double FbxWrapAngle360(double angle) {
    return std::fmod(std::fmod(angle, 360) + 360, 360);
}

}  // namespace fbxkit
