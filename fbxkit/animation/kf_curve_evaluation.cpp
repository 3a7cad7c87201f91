// What a curve is between and beyond its keys.
#include <algorithm>
#include <bit>
#include <cmath>

#include "fbxkit/animation/cubic_segment.h"
#include "fbxkit/animation/key_tangent_math.h"
#include "fbxkit/animation/kf_curve.h"

namespace fbxkit {
namespace {

float ToFiniteFloat(double value) {
    constexpr double kLargest = std::numeric_limits<float>::max();
    return static_cast<float>(std::clamp(value, -kLargest, kLargest));
}

}  // namespace

/// A time brought back into the span of the keys.
struct KFCurve::PlaceInKeys {
    std::int64_t time;
    int edge = -1;             // the key that the curve ended at; -1 while it runs on
    double offset = 0;         // to add to the value there
    double slope = 0;          // of the straight line from the edge on
    bool isBackwards = false;  // in a mirrored repetition
};

// Values

float KFCurve::Evaluate(FbxTimeValue time, int* hint) const {
    if (times.empty()) return defaultValue;
    const PlaceInKeys place = MapIntoKeys(time.GetTicks());
    const int index = place.edge >= 0 ? place.edge : FindKey(place.time, hint);
    return ToFiniteFloat(EvaluateBetweenKeys(index, place.time) + place.offset);
}

double KFCurve::EvaluateBetweenKeys(int index, std::int64_t time) const {
    const double value = values[index];
    if (!HasKey(index + 1) || times[index] >= time || times[index + 1] <= time) return value;
    const double next = values[index + 1];
    const std::uint32_t flags = AttributeOf(index).flags;
    if (flags & kKeyConstant) return flags & kKeyConstantNext ? next : value;
    const double part = PartOfSegment(index, time);
    if (flags & kKeyCubic) {
        const FbxCubicSegment segment = GetCubicSegment(index);
        return segment.Value(segment.Solve(part));
    }
    return value + part * (next - value);
}

double KFCurve::PartOfSegment(int index, std::int64_t time) const {
    return FbxKeyTangentMath::SecondsBetween(times[index], time) /
           FbxKeyTangentMath::SecondsBetween(times[index], times[index + 1]);
}

bool KFCurve::HasWeights(int index) const {
    const std::uint32_t flags = FlagsOf(index);
    return IsCubic(index) && (flags & kKeyWeightedMask) && KindOf(flags) != TangentKind::TCB;
}

FbxCubicSegment KFCurve::GetCubicSegment(int index) const {
    const Attribute& attribute = AttributeOf(index);
    FbxCubicSegment segment;
    segment.seconds = FbxKeyTangentMath::SecondsBetween(times[index], times[index + 1]);
    segment.isWeighted = HasWeights(index);
    if (segment.isWeighted) {
        const auto weight = [&](std::uint32_t flag, std::uint32_t word) {
            const double stored =
                static_cast<std::int16_t>(word) / double{FbxAnimCurveKeyRecord::kWeightScale};
            return attribute.flags & flag ? std::clamp(stored, 0.0, 1.0) : 1.0 / 3;
        };
        segment.rightWeight = weight(kKeyWeightedRight, attribute.data[2]);
        segment.leftWeight = weight(kKeyWeightedNextLeft, attribute.data[2] >> 16);
    }
    const double first = values[index], last = values[index + 1];
    const double rise = segment.rightWeight * segment.seconds * KeyGetRightDerivative(index);
    const double descent = segment.leftWeight * segment.seconds * KeyGetLeftDerivative(index + 1);
    segment.values[0] = first;
    segment.values[1] = first + rise;
    segment.values[2] = last - descent;
    segment.values[3] = last;
    return segment;
}

// Derivatives

double KFCurve::EvaluateLeftDerivative(FbxTimeValue time, int* hint) const {
    return EvaluateDerivative(time.GetTicks(), hint, false);
}

double KFCurve::EvaluateRightDerivative(FbxTimeValue time, int* hint) const {
    return EvaluateDerivative(time.GetTicks(), hint, true);
}

double KFCurve::EvaluateDerivative(std::int64_t time, int* hint, bool toTheRight) const {
    if (times.empty()) return 0;
    const PlaceInKeys place = MapIntoKeys(time);
    if (place.edge >= 0) return place.slope;
    const int index = FindKey(place.time, hint);
    const double direction = place.isBackwards ? -1 : 1;
    if (times[index] != place.time) return direction * DerivativeBetweenKeys(index, place.time);
    return direction *
           (toTheRight != place.isBackwards ? KeyGetRightDerivative(index) : KeyGetLeftDerivative(index));
}

double KFCurve::DerivativeBetweenKeys(int index, std::int64_t time) const {
    if (!HasKey(index + 1) || times[index + 1] <= time) return 0;
    const std::uint32_t flags = AttributeOf(index).flags;
    if (flags & kKeyConstant) return 0;
    if (!(flags & kKeyCubic)) return GetSlopes(index).out;
    const FbxCubicSegment segment = GetCubicSegment(index);
    return segment.Derivative(segment.Solve(PartOfSegment(index, time)));
}

// Beyond the keys

KFCurve::PlaceInKeys KFCurve::MapIntoKeys(std::int64_t time) const {
    const std::int64_t first = times.front(), last = times.back();
    if (time >= first && time <= last) return {.time = time};
    const bool isAfter = time > last;
    const FbxExtrapolation& extrapolation = isAfter ? after : before;
    const PlaceInKeys edge = {.time = isAfter ? last : first, .edge = isAfter ? KeyGetCount() - 1 : 0};
    if (first >= last || FbxTimeAbs(time) == INT64_MAX) return edge;

    switch (extrapolation.mode) {
        case FbxExtrapolationMode::kKeepSlope: {
            const double slope = GetSlopeOutside(isAfter);
            const double offset = slope * FbxKeyTangentMath::SecondsBetween(edge.time, time);
            return {.time = edge.time, .edge = edge.edge, .offset = offset, .slope = slope};
        }
        case FbxExtrapolationMode::kRepeat:
        case FbxExtrapolationMode::kMirror:
        case FbxExtrapolationMode::kRepeatRelative:
            return Repeat(time, extrapolation);
        default:
            return edge;
    }
}

/// Computes with unsigned numbers, since times may lie further apart than a signed one can tell.
KFCurve::PlaceInKeys KFCurve::Repeat(std::int64_t time, const FbxExtrapolation& extrapolation) const {
    const auto first = static_cast<std::uint64_t>(times.front());
    const std::uint64_t span = static_cast<std::uint64_t>(times.back()) - first;
    const bool isAfter = time > times.back();
    const std::uint64_t distance =
        isAfter ? static_cast<std::uint64_t>(time) - first : first - static_cast<std::uint64_t>(time);
    std::uint64_t repetition = isAfter ? distance / span : (distance - 1) / span + 1;
    std::uint64_t position = isAfter ? distance % span : span - 1 - (distance - 1) % span;

    const bool isOver =
        extrapolation.count > 0 && repetition > static_cast<std::uint64_t>(extrapolation.count);
    if (isOver) {
        repetition = static_cast<std::uint64_t>(extrapolation.count);
        position = isAfter ? span : 0;
    }
    PlaceInKeys place = {.time = 0};
    place.isBackwards = extrapolation.mode == FbxExtrapolationMode::kMirror && repetition % 2 == 1;
    if (place.isBackwards) position = span - position;
    place.time = static_cast<std::int64_t>(first + position);
    if (isOver) place.edge = position == 0 ? 0 : KeyGetCount() - 1;
    if (extrapolation.mode == FbxExtrapolationMode::kRepeatRelative) {
        const double rise = double{values.back()} - values.front();
        place.offset = (isAfter ? rise : -rise) * static_cast<double>(repetition);
    }
    return place;
}

double KFCurve::GetSlopeOutside(bool isAfter) const {
    const FbxExtrapolation& extrapolation = isAfter ? after : before;
    if (extrapolation.mode != FbxExtrapolationMode::kKeepSlope || times.size() < 2) return 0;
    return isAfter ? KeyGetLeftDerivative(KeyGetCount() - 1) : KeyGetRightDerivative(0);
}

// Finding keys

/// The last key that isn't after the time; -1 when there is none. Takes ever longer steps from the hint on,
/// so the next key is found at once and any other in a few steps. Stays within the keys also when these are
/// not in order.
int KFCurve::FindKey(std::int64_t time, int* hint) const {
    if (times.empty() || time < times.front()) return -1;
    const std::size_t count = times.size();
    std::size_t low = hint && HasKey(*hint) && times[*hint] <= time ? *hint : 0;
    std::size_t high = low + 1;
    for (std::size_t step = 1; high < count && times[high] <= time; step *= 2) {
        low = high;
        high += step;
    }
    high = std::min(high, count);
    while (high - low > 1) {
        const std::size_t middle = low + (high - low) / 2;
        (times[middle] <= time ? low : high) = middle;
    }
    if (hint) *hint = static_cast<int>(low);
    return static_cast<int>(low);
}

int KFCurve::FindExactKey(std::int64_t time, int* hint) const {
    const int index = FindKey(time, hint);
    return index >= 0 && times[index] == time ? index : -1;
}

double KFCurve::KeyFind(FbxTimeValue time, int* hint) const {
    if (times.empty()) return -1;
    const std::int64_t ticks = time.GetTicks();
    const int index = FindKey(ticks, hint);
    if (index < 0) return -0.5;
    if (times[index] == ticks) return index;
    if (!HasKey(index + 1)) return index + 0.5;
    // Callers take a whole number for a time at a key.
    const double place = index + PartOfSegment(index, ticks);
    return std::clamp(place, std::nextafter(index, index + 1.0), std::nextafter(index + 1.0, index));
}

double KFCurve::KeyFindExtrapolated(FbxTimeValue time, int* hint) const {
    return times.empty() ? -1 : KeyFind(FbxTimeValue(MapIntoKeys(time.GetTicks()).time), hint);
}

// Tangents

KFCurve::TangentKind KFCurve::KindOf(std::uint32_t flags) {
    if (flags & kKeyTangentTCB) return TangentKind::TCB;
    const bool isBroken = (flags & kKeyTangentBreak) && !(flags & kKeyTangentAuto);
    return (flags & kKeyTangentUser) || isBroken ? TangentKind::User : TangentKind::Auto;
}

float KFCurve::DataOf(int index, int data) const {
    return std::bit_cast<float>(AttributeOf(index).data[data]);
}

FbxNeighbourSlopes KFCurve::GetSlopes(int index) const {
    return FbxKeyTangentMath::NeighbourSlopes(times, values, index);
}

FbxKeyDerivatives KFCurve::GetTCBDerivatives(int index) const {
    const FbxKeyTCB tcb = {DataOf(index, kKeyTension), DataOf(index, kKeyContinuity),
                           DataOf(index, kKeyBias)};
    return FbxKeyTangentMath::DerivativesFromTCB(GetSlopes(index), tcb);
}

double KFCurve::KeyGetRightDerivative(int index) const {
    if (!HasKey(index) || KeyGetInterpolation(index) == kKeyConstant) return 0;
    if (!IsCubic(index)) return GetSlopes(index).out;
    switch (GetTangentKind(index)) {
        case TangentKind::User:
            return DataOf(index, kKeyRightSlope);
        case TangentKind::TCB:
            return GetTCBDerivatives(index).right;
        default:
            return GetAutoDerivative(index, DataOf(index, kKeyRightSlope), true);
    }
}

/// Asks the key before first, since that one may keep the slope of this side; else the mode of the key itself
/// decides.
double KFCurve::KeyGetLeftDerivative(int index) const {
    if (index == 0) return KeyGetRightDerivative(0);
    if (!HasKey(index) || KeyGetInterpolation(index - 1) == kKeyConstant) return 0;
    if (!IsCubic(index - 1)) return GetSlopes(index).in;
    const TangentKind kind = GetTangentKind(index), kindBefore = GetTangentKind(index - 1);
    if (IsCubic(index) && kind == TangentKind::TCB) return GetTCBDerivatives(index).left;
    if (kindBefore == TangentKind::User) return DataOf(index - 1, kKeyNextLeftSlope);
    if (IsCubic(index) && kind == TangentKind::User) return DataOf(index, kKeyRightSlope);
    const float number = kindBefore == TangentKind::Auto ? DataOf(index - 1, kKeyNextLeftSlope) : 0;
    return GetAutoDerivative(index, number, false);
}

double KFCurve::GetAutoDerivative(int index, double number, bool toTheRight) const {
    const FbxNeighbourSlopes slopes = GetSlopes(index);
    const std::uint32_t flags = AttributeOf(index).flags;
    if ((flags & kKeyTangentClampProgressive) == kKeyTangentClampProgressive) {
        return FbxKeyTangentMath::ClampedAutoDerivative(slopes);
    }
    if ((flags & kKeyTangentClamp) && (slopes.in == 0 || slopes.out == 0)) return 0;
    return toTheRight ? FbxKeyTangentMath::RightDerivativeFromAuto(slopes, number)
                      : FbxKeyTangentMath::LeftDerivativeFromAuto(slopes, number);
}

double KFCurve::GetRightAuto(int index, bool recompute) const {
    if (!HasKey(index)) return 0;
    if (!recompute && IsCubic(index) && GetTangentKind(index) == TangentKind::Auto)
        return DataOf(index, kKeyRightSlope);
    return FbxKeyTangentMath::AutoFromRightDerivative(GetSlopes(index), KeyGetRightDerivative(index));
}

double KFCurve::GetLeftAuto(int index, bool recompute) const {
    if (!HasKey(index)) return 0;
    const auto isAutomatic = [&](int key) {
        return HasKey(key) && IsCubic(key) && GetTangentKind(key) == TangentKind::Auto;
    };
    if (!recompute && isAutomatic(index) && isAutomatic(index - 1))
        return DataOf(index - 1, kKeyNextLeftSlope);
    return FbxKeyTangentMath::AutoFromLeftDerivative(GetSlopes(index), KeyGetLeftDerivative(index));
}

double KFCurve::GetRightHandleValue(int index) const {
    if (!HasKey(index) || !HasKey(index + 1) || KeyGetInterpolation(index) == kKeyConstant) {
        return KeyGetValue(index);
    }
    const double seconds = FbxKeyTangentMath::SecondsBetween(times[index], times[index + 1]);
    return KeyGetValue(index) + KeyGetRightDerivative(index) * seconds / 3;
}

double KFCurve::GetLeftHandleValue(int index) const {
    if (!HasKey(index - 1) || !HasKey(index) || KeyGetInterpolation(index - 1) == kKeyConstant) {
        return KeyGetValue(index);
    }
    const double seconds = FbxKeyTangentMath::SecondsBetween(times[index - 1], times[index]);
    return KeyGetValue(index) - KeyGetLeftDerivative(index) * seconds / 3;
}

bool KFCurve::KeyIsFlat(int index) const {
    return HasKey(index) && IsCubic(index) && GetTangentKind(index) == TangentKind::Auto &&
           KeyGetLeftDerivative(index) == 0 && KeyGetRightDerivative(index) == 0;
}

}  // namespace fbxkit
