// What curve filters do to keys. Key indices are within the curve and inclusive.
#pragma once

#include <cstdint>
#include <span>

#include "fbxkit/foundation/time_value.h"

namespace fbxkit {

class KFCurve;
using FbxKeyCurves = std::span<KFCurve* const>;

enum class FbxKeySync { Synchronised, CountsDiffer, TimesDiffer };
FbxKeySync FbxCompareKeyTimes(FbxKeyCurves curves);
/// Gives every curve a key where any of them has one within the span. The curves keep their shapes.
void FbxSynchroniseKeys(FbxKeyCurves curves, const FbxTimeRange& span);

struct FbxUnrollOptions {
    std::int32_t rotationOrder = 0;
    /// Whether a key whose turn is much shorter than the way of its angles doesn't count for the next one.
    bool testPath = false;
    double pathThreshold = 0.25;
};
/// Writes the rotations of three synchronised curves so that the angles go on from key to key without jumps.
void FbxUnrollRotation(FbxKeyCurves curves, int first, int last, const FbxUnrollOptions& options);

struct FbxConstantKeyOptions {
    double tolerance = 0.009;
    bool keepEnds = false;
    bool keepOne = false;      // of a curve that is constant as a whole
    bool testFlatness = true;  // else cubic keys need level automatic numbers (KFCurve::GetLeftAuto)
};
/// Removes keys that stand among others of the same value. A constant curve keeps its value as its default.
void FbxReduceConstantKeys(KFCurve& curve, int first, int last, const FbxConstantKeyOptions& options);

/// Removes keys of a cubic curve between the first and the last. Neither at them nor between them does it
/// leave its way by much more than the tolerance.
void FbxReduceFittedKeys(KFCurve& curve, double tolerance, int first, int last);

}  // namespace fbxkit
