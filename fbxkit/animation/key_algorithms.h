// What curve filters do to keys. Key indices are within the curve and inclusive.
#pragma once

#include <cstdint>
#include <span>

#include "fbxkit/foundation/time_value.h"

namespace fbxkit {

class KFCurve;
using FbxKeyCurves = std::span<KFCurve* const>;

enum class FbxKeySync { kSynchronized, kCountsDiffer, kTimesDiffer };
/// Whether all curves have keys at the same times and, if not, what differs.
FbxKeySync FbxCompareKeyTimes(FbxKeyCurves curves);
/// Gives every curve a key where any of them has one within the span. The curves keep their shapes.
void FbxSynchronizeKeys(FbxKeyCurves curves, const FbxTimeRange& span);

struct FbxUnrollOptions {
    std::int32_t rotationOrder = 0;
    /// Whether a key is skipped as the example for the next one when its rotation turns much less than its
    /// angles do.
    bool testPath = false;
    /// The squared ratio of the turn to the way of the angles, below which `testPath` skips a key.
    double pathThreshold = 0.25;
};
/// Rewrites the angles of a rotation, in three curves with keys at the same times, so that they go on from
/// key to key without jumps.
void FbxUnrollRotation(FbxKeyCurves curves, int first, int last, const FbxUnrollOptions& options);

struct FbxConstantKeyOptions {
    double tolerance = 0.009;
    bool keepEnds = false;
    bool keepOne = false;      // of a curve that is constant as a whole
    bool testFlatness = true;  // else cubic keys need level automatic numbers (KFCurve::GetLeftAuto)
};
/// Removes the keys between two indices that stand among others of the same value. A curve that is constant
/// as a whole keeps its value as its default.
void FbxReduceConstantKeys(KFCurve& curve, int first, int last, const FbxConstantKeyOptions& options);

/// Removes keys of a cubic curve between two indices, which stay. The curve doesn't leave its old form by
/// much more than the tolerance, in value units.
void FbxReduceFittedKeys(KFCurve& curve, double tolerance, int first, int last);

}  // namespace fbxkit
