#include "fbxkit/animation/key_algorithms.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numbers>
#include <numeric>

#include "fbxkit/animation/cubic_segment.h"
#include "fbxkit/animation/kf_curve.h"
#include "fbxkit/mathematics/rotation_order.h"

namespace fbxkit {

// Synchronising

FbxKeySync FbxCompareKeyTimes(FbxKeyCurves curves) {
    FbxKeySync result = FbxKeySync::kSynchronized;
    for (const KFCurve* curve : curves) {
        const auto times = curve->GetKeyTimes(), expected = curves.front()->GetKeyTimes();
        if (times.size() != expected.size()) return FbxKeySync::kCountsDiffer;
        if (!std::equal(times.begin(), times.end(), expected.begin())) result = FbxKeySync::kTimesDiffer;
    }
    return result;
}

void FbxSynchronizeKeys(FbxKeyCurves curves, const FbxTimeRange& span) {
    const auto timesInSpan = [&](const KFCurve& curve) {
        const auto times = curve.GetKeyTimes();
        const auto first = std::lower_bound(times.begin(), times.end(), span.start.GetTicks());
        return std::span(first, std::upper_bound(first, times.end(), span.stop.GetTicks()));
    };
    // Where a curve has several keys at one time, all get as many.
    Vector<std::int64_t> all, merged;
    for (KFCurve* curve : curves) {
        curve->SortKeys();
        const auto times = timesInSpan(*curve);
        merged.clear();
        std::set_union(all.begin(), all.end(), times.begin(), times.end(), std::back_inserter(merged));
        all.swap(merged);
    }
    for (KFCurve* curve : curves) {
        const auto times = timesInSpan(*curve);
        Vector<std::int64_t> missing;
        std::set_difference(all.begin(), all.end(), times.begin(), times.end(), std::back_inserter(missing));
        curve->KeyInsertAll(missing);
    }
}

// Unrolling

namespace {

/// The squared ratio of the angle by which a rotation turns on its way to another to the way that its three
/// angles go.
double GetPathRatio(const FbxVec4& from, const FbxVec4& to) {
    const FbxVec4 difference = to.Difference(from);
    const double way = difference.SquaredLength3();
    if (!(way > std::numeric_limits<double>::epsilon())) return 100;
    const FbxRotationOrderValue xyz;
    const FbxTransformMatrix turn = xyz.AnglesToMatrix(from).Transposed().Product(xyz.AnglesToMatrix(to));
    const double halfAngle = std::acos(std::clamp(turn.GetRotationQuat().w, -1.0, 1.0));
    const double angle = 2 * halfAngle * 180 / std::numbers::pi;
    return angle * angle / way;
}

}  // namespace

void FbxUnrollRotation(FbxKeyCurves curves, int first, int last, const FbxUnrollOptions& options) {
    const auto read = [&](int key) {
        return FbxVec4(curves[0]->KeyGetValue(key), curves[1]->KeyGetValue(key), curves[2]->KeyGetValue(key),
                       0);
    };
    const FbxRotationOrderValue order(options.rotationOrder);
    FbxVec4 previous = first > 0 ? read(first) : FbxVec4(0, 0, 0, 0);
    for (int key = first; key <= last; ++key) {
        FbxVec4 angles = read(key);
        order.UnrollToPrevious(angles, previous);
        for (int axis = 0; axis < 3; ++axis) {
            curves[axis]->KeySetValue(key, static_cast<float>(angles[axis]));
        }
        if (!options.testPath || GetPathRatio(previous, angles) >= options.pathThreshold) previous = angles;
    }
}

// Reducing

namespace {

/// The values that count as equal to that of a key.
class ValueBand {
public:
    ValueBand(const KFCurve& curve, int key, const FbxConstantKeyOptions& options)
        : curve(curve),
          options(options),
          low(static_cast<float>(curve.KeyGetValue(key) - options.tolerance)),
          high(static_cast<float>(curve.KeyGetValue(key) + options.tolerance)) {}

    bool Holds(int key) const {
        const float value = curve.KeyGetValue(key);
        return value >= low && value <= high && IsFlat(key);
    }

private:
    bool IsFlat(int key) const {
        if (curve.KeyGetInterpolation(key) != kKeyCubic) return true;
        if (options.testFlatness) return curve.KeyIsFlat(key);
        return curve.GetLeftAuto(key) == 0 && curve.GetRightAuto(key) == 0;
    }

    const KFCurve& curve;
    const FbxConstantKeyOptions& options;
    const float low, high;
};

}  // namespace

/// Walks from the last key down. A key can go when two keys on each side have the value at which a run of
/// such keys began. Keys that went before don't count, and at the ends of the curve fewer neighbours do.
void FbxReduceConstantKeys(KFCurve& curve, int first, int last, const FbxConstantKeyOptions& options) {
    Vector<int> above;  // from the last key down: those that stay and, at the end, the current run
    int key = last, lowest = first;
    if (options.keepEnds) {
        if (first == last) return;
        above.push_back(key--);
        ++lowest;
    }
    while (key >= lowest) {
        const ValueBand band(curve, key, options);
        const auto isHeld = [&](int other) { return band.Holds(other); };
        const auto isRemovable = [&] {
            const auto neighbours = std::min<std::ptrdiff_t>(std::ssize(above), 2);
            // The key itself comes last: of a curve that moves, the values around it decide at once.
            return (key - 1 < first || isHeld(key - 1)) && (key - 2 < first || isHeld(key - 2)) &&
                   std::all_of(above.end() - neighbours, above.end(), isHeld) && isHeld(key);
        };
        const std::size_t keptCount = above.size();
        while (key >= lowest && isRemovable()) above.push_back(key--);
        if (keptCount == 0 && std::ssize(above) == curve.KeyGetCount()) {
            if (options.keepOne) return curve.KeyRemoveRange(first + 1, last);
            curve.SetDefaultValue(curve.KeyGetValue(first));
            return curve.KeyClear();
        }
        above.resize(keptCount);
        if (key >= lowest) above.push_back(key--);
    }
    Vector<int> kept;
    for (int i = 0; i < lowest; ++i) kept.push_back(i);
    kept.insert(kept.end(), above.rbegin(), above.rend());
    for (int i = last + 1; i < curve.KeyGetCount(); ++i) kept.push_back(i);
    curve.KeepKeys(kept);
}

// Removing keys that a curve needs less

namespace {

/// How a curve passes one of its keys. Slopes are per second.
struct KeyPassage {
    double seconds, value, leftSlope, rightSlope;
};

/// The key that a cubic way between two others misses most; -1 when it misses none by more than the
/// tolerance.
int FindWorstKey(const KeyPassage* keys, int first, int last, double tolerance) {
    const KeyPassage &from = keys[first], &to = keys[last];
    const double seconds = to.seconds - from.seconds;
    const FbxCubicSegment way{.seconds = seconds,
                              .values = {from.value, from.value + from.rightSlope * seconds / 3,
                                         to.value - to.leftSlope * seconds / 3, to.value}};
    // Two curves that cross a key with different slopes part beside it: by up to this share of the distance
    // that the slopes alone would make until the next key.
    constexpr double kDistanceOfSlopes = 4.0 / 27;
    int worst = -1;
    for (int i = first + 1; i < last; ++i) {
        const KeyPassage& key = keys[i];
        const double place = (key.seconds - from.seconds) / seconds;
        const double slope = way.Derivative(place);
        const double before = std::fabs(slope - key.leftSlope) * (key.seconds - keys[i - 1].seconds);
        const double behind = std::fabs(slope - key.rightSlope) * (keys[i + 1].seconds - key.seconds);
        const double error =
            std::fabs(way.Value(place) - key.value) + kDistanceOfSlopes * std::max(before, behind);
        if (!(error > tolerance)) continue;
        tolerance = error;
        worst = i;
    }
    return worst;
}

}  // namespace

void FbxReduceFittedKeys(KFCurve& curve, double tolerance, int first, int last) {
    // Each look halves its span, more or less. Where it doesn't, the keys that are left when the work is used
    // up stay.
    constexpr std::int64_t kLooksAtKey = 100;
    const int count = curve.KeyGetCount();
    if (last - first < 2) return;
    Vector<KeyPassage> passages;
    passages.reserve(count);
    for (int i = 0; i < count; ++i) {
        passages.push_back({curve.KeyGetTime(i).GetSeconds(), curve.KeyGetValue(i),
                            curve.KeyGetLeftDerivative(i), curve.KeyGetRightDerivative(i)});
    }
    const KeyPassage* const keys = passages.data();

    std::int64_t work = kLooksAtKey * (last - first);
    Vector<int> kept(first + 1);
    std::iota(kept.begin(), kept.end(), 0);
    Vector<int> ends = {last};
    while (!ends.empty()) {
        const int from = kept.back(), to = ends.back();
        work -= to - from;
        const int worst = work < 0 && to - from > 1 ? from + 1 : FindWorstKey(keys, from, to, tolerance);
        if (worst >= 0) {
            ends.push_back(worst);
        } else {
            kept.push_back(to);
            ends.pop_back();
        }
    }
    const int lastKept = static_cast<int>(kept.size()) - 1;
    for (int i = last + 1; i < count; ++i) kept.push_back(i);

    curve.KeepKeys(kept);
    // The last key leads on as it did, if it leads anywhere.
    const int end = last + 1 < count ? lastKept : lastKept + 1;
    for (int i = first; i < end; ++i) {
        const auto place = static_cast<std::size_t>(i);
        const KeyPassage& key = keys[kept[place]];
        FbxKeyTangents tangents{.mode = kKeyTangentUser, .rightSlope = static_cast<float>(key.rightSlope)};
        if (i != 0 && key.leftSlope != key.rightSlope) tangents.mode |= kKeyTangentBreak;
        if (place + 1 < kept.size())
            tangents.nextLeftSlope = static_cast<float>(keys[kept[place + 1]].leftSlope);
        curve.KeySetAll(i, curve.KeyGetTime(i), curve.KeyGetValue(i), tangents);
    }
}

}  // namespace fbxkit
