#include "fbxkit/animation/key_tangent_math.h"

#include <cmath>
#include <limits>

#include "fbxkit/foundation/time_value.h"

namespace fbxkit {
namespace {

constexpr double kNeverSteep = 500;  // numbers of automatic tangents up to here blend the slopes
constexpr double kSteepness = 1000;
constexpr double kLevel = 1e-5;

/// The number of an automatic tangent seen from one side: 100 is the slope of that side.
struct AutoBlend {
    double otherSlope;
    double ownSlope;
    double steepness;  // its sign is that of the way from the other slope to the own one

    double Mean() const { return (otherSlope + ownSlope) / 2; }
    double StepPerNumber() const { return (ownSlope - otherSlope) / 200; }
    double Blend(double number) const { return Mean() + number * StepPerNumber(); }
};

AutoBlend LeftBlend(const FbxNeighbourSlopes& slopes) {
    return {slopes.out, slopes.in, slopes.out < slopes.in ? kSteepness : -kSteepness};
}

AutoBlend RightBlend(const FbxNeighbourSlopes& slopes) {
    return {slopes.in, slopes.out, slopes.in <= slopes.out ? kSteepness : -kSteepness};
}

double DerivativeFromAuto(const AutoBlend& blend, double number) {
    if (std::fabs(number - 100) < kLevel) return blend.ownSlope;
    if (std::fabs(number + 100) < kLevel) return blend.otherSlope;
    const double beyond = std::fabs(number) - kNeverSteep;
    if (!(beyond > 0)) return blend.Blend(number);
    const double part = beyond / kNeverSteep;
    return blend.Blend(number) + std::copysign(part * part, number) * blend.steepness;
}

double AutoFromDerivative(const AutoBlend& blend, double derivative) {
    if (std::fabs(derivative) < kLevel) derivative = 0;
    // How far the derivative lies above the last one that blending alone gives, in steepnesses; and the same
    // below. The number beyond 500 solves part^2 + linear * part = excess.
    const double above = (derivative - blend.Blend(kNeverSteep)) / blend.steepness;
    const double below = (blend.Blend(-kNeverSteep) - derivative) / blend.steepness;
    const double excess = std::fmax(above, below);
    if (excess > 0) {
        const double linear = blend.StepPerNumber() * kNeverSteep / blend.steepness;
        const double part = 2 * excess / (linear + std::sqrt(linear * linear + 4 * excess));
        return std::copysign(kNeverSteep * (1 + part), above > 0 ? 1.0 : -1.0);
    }
    if (std::fabs(blend.ownSlope - blend.otherSlope) < kLevel) return 0;
    return (derivative - blend.Mean()) / blend.StepPerNumber();
}

double DivideOrZero(double dividend, double divisor) {
    return divisor == 0 ? 0 : dividend / divisor;
}

}  // namespace

double FbxKeyTangentMath::SecondsBetween(std::int64_t from, std::int64_t to) {
    const auto distance = [](std::int64_t low, std::int64_t high) {
        return static_cast<double>(static_cast<std::uint64_t>(high) - static_cast<std::uint64_t>(low));
    };
    return (to >= from ? distance(from, to) : -distance(to, from)) / static_cast<double>(kTicksPerSecond);
}

FbxNeighbourSlopes FbxKeyTangentMath::NeighbourSlopes(std::span<const std::int64_t> times,
                                                      std::span<const float> values, std::size_t index) {
    const auto slope = [&](std::size_t from, std::size_t to) {
        return (double{values[to]} - values[from]) / SecondsBetween(times[from], times[to]);
    };
    FbxNeighbourSlopes slopes;
    slopes.hasPrevious = index > 0 && times[index - 1] < times[index];
    slopes.hasNext = index + 1 < times.size() && times[index] < times[index + 1];
    if (slopes.hasPrevious) slopes.in = slopes.out = slopes.across = slope(index - 1, index);
    if (slopes.hasNext) slopes.out = slope(index, index + 1);
    if (!slopes.hasPrevious) slopes.in = slopes.across = slopes.out;
    if (slopes.hasPrevious && slopes.hasNext) slopes.across = slope(index - 1, index + 1);
    return slopes;
}

double FbxKeyTangentMath::LeftDerivativeFromAuto(const FbxNeighbourSlopes& slopes, double number) {
    return DerivativeFromAuto(LeftBlend(slopes), number);
}

double FbxKeyTangentMath::RightDerivativeFromAuto(const FbxNeighbourSlopes& slopes, double number) {
    return DerivativeFromAuto(RightBlend(slopes), number);
}

double FbxKeyTangentMath::AutoFromLeftDerivative(const FbxNeighbourSlopes& slopes, double derivative) {
    return AutoFromDerivative(LeftBlend(slopes), derivative);
}

double FbxKeyTangentMath::AutoFromRightDerivative(const FbxNeighbourSlopes& slopes, double derivative) {
    return AutoFromDerivative(RightBlend(slopes), derivative);
}

/// Limits the derivative to three times the smaller slope: up to there, a cubic between two keys stays
/// between their values.
double FbxKeyTangentMath::ClampedAutoDerivative(const FbxNeighbourSlopes& slopes) {
    if (!slopes.hasPrevious || !slopes.hasNext) return 0;
    if ((slopes.in < 0) != (slopes.out < 0)) return 0;
    const double limit = 3 * std::fmin(std::fabs(slopes.in), std::fabs(slopes.out));
    return std::copysign(std::fmin(std::fabs(slopes.across), limit), slopes.out);
}

FbxKeyDerivatives FbxKeyTangentMath::DerivativesFromTCB(const FbxNeighbourSlopes& slopes,
                                                        const FbxKeyTCB& tcb) {
    const double tight = (1 - tcb.tension) / 2;
    const double leftIn = (1 - tcb.continuity) * (1 + tcb.bias) * slopes.in;
    const double leftOut = slopes.hasNext ? (1 + tcb.continuity) * (1 - tcb.bias) * slopes.out : leftIn;
    const double rightOut = (1 - tcb.continuity) * (1 - tcb.bias) * slopes.out;
    const double rightIn = slopes.hasPrevious ? (1 + tcb.continuity) * (1 + tcb.bias) * slopes.in : rightOut;
    return {(leftIn + leftOut) * tight, (rightIn + rightOut) * tight};
}

FbxKeyTCB FbxKeyTangentMath::TCBFromDerivatives(const FbxNeighbourSlopes& slopes,
                                                FbxKeyDerivatives derivatives, double tension) {
    auto [left, right] = derivatives;
    // The only side that the first or the last key has counts twice there.
    if (!slopes.hasPrevious) left = 0, right /= 2;
    if (!slopes.hasNext) right = 0, left /= 2;
    const double in = slopes.hasPrevious ? slopes.in : 0;
    const double out = slopes.hasNext ? slopes.out : 0;

    const double difference = in - out, sum = in + out;
    constexpr double kNearlyEqual = 1e-4;  // a bias would have to be very large
    if (std::fabs(difference) <= kNearlyEqual * std::fabs(sum)) {
        const double continuity = DivideOrZero(right - left, right + left);
        const double bias = continuity == 0 ? 0 : 1;
        const double slope = (sum + bias * difference) / 2;
        return {slope == 0 ? 0 : 1 - (left + right) / (2 * slope), continuity, bias};
    }
    if (std::fabs(1 - tension) < 0.01) tension = 0;
    const double bias = ((left + right) / (1 - tension) - sum) / difference;
    const double rest = 2 * right / (1 - tension) - sum - bias * difference;
    return {tension, DivideOrZero(rest, difference + sum * bias), bias};
}

}  // namespace fbxkit
