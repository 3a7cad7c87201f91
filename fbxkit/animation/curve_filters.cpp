#include "fbxkit/animation/curve_filters.h"

#include <algorithm>
#include <cmath>

#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/foundation/result_status.h"

namespace fbxkit {
namespace {

constexpr const char* kNothingChanged = "No key were changed by filter";
constexpr const char* kNoKeys = "No key to be filtered";
constexpr const char* kNoRotation = "Works only on rotation CurveNodes";

Vector<KFCurve*> GetKeyCurves(FbxCurveFilter::Curves curves) {
    return {curves.begin(), curves.end()};
}

void Clear(FbxResultStatus* status) {
    if (status) status->Clear();
}

}  // namespace

// Time shift and scale

void FbxTimeShiftAndScaleFilter::Reset() {
    shift = {};
    scale = 1;
}

bool FbxTimeShiftAndScaleFilter::ApplyToCurve(FbxAnimCurve& curve, FbxResultStatus* status) {
    Clear(status);
    if (shift == FbxTimeValue() && !ScalesTime()) return Refuse(status, kNothingChanged);
    if (curve.KeyGetCount() == 0) return Refuse(status, kNoKeys);
    curve.KeyModifyBegin();
    for (int i = 0; i < curve.KeyGetCount(); ++i) curve.KeySetTime(i, Move(curve.KeyGetTime(i)));
    curve.KeyModifyEnd();
    return true;
}

/// Tells nothing of single curves.
bool FbxTimeShiftAndScaleFilter::ApplyToCurves(Curves curves, FbxResultStatus*) {
    return FbxCurveFilter::ApplyToCurves(curves, nullptr);
}

FbxTimeValue FbxTimeShiftAndScaleFilter::Move(FbxTimeValue time) const {
    if (FbxTimeAbs(time.GetTicks()) == INT64_MAX) return time;
    const FbxTimeValue moved = time + shift;
    return ScalesTime() ? FbxTimeValue::FromSeconds(moved.GetSeconds() * scale) : moved;
}

// Key synchroniser

bool FbxKeySyncFilter::NeedApplyToCurves(Curves curves, FbxResultStatus* status) const {
    if (curves.size() < 2) return false;
    Clear(status);
    switch (FbxCompareKeyTimes(GetKeyCurves(curves))) {
        case FbxKeySync::CountsDiffer:
            Refuse(status, "Key count is different in the Curves to be filtered");
            return true;
        case FbxKeySync::TimesDiffer:
            Refuse(status, "Keys are not synchronized");
            return true;
        default:
            return false;
    }
}

bool FbxKeySyncFilter::ApplyToCurves(Curves curves, FbxResultStatus* status) {
    Clear(status);
    if (curves.size() < 2) return Refuse(status, kNothingChanged);
    FbxSynchroniseKeys(GetKeyCurves(curves), GetTimeSpan());
    return true;
}

// Unroll

void FbxUnrollFilter::Reset() {
    FbxCurveFilter::Reset();
    options = {};
}

bool FbxUnrollFilter::ApplyToCurve(FbxAnimCurve&, FbxResultStatus* status) {
    Clear(status);
    return Refuse(status, kNoRotation);
}

bool FbxUnrollFilter::ApplyToCurves(Curves curves, FbxResultStatus* status) {
    Clear(status);
    if (curves.size() != 3) return Refuse(status, kNoRotation);
    const auto hasNoKeys = [](const FbxAnimCurve* curve) { return curve->KeyGetCount() == 0; };
    if (std::all_of(curves.begin(), curves.end(), hasNoKeys)) return Refuse(status, kNoKeys);
    // Also outside the time span: only then do equal indices mean equal times.
    const Vector<KFCurve*> keyCurves = GetKeyCurves(curves);
    FbxSynchroniseKeys(keyCurves, FbxTimeRange::Infinite());
    FbxUnrollRotation(keyCurves, GetStartKeyIndex(*curves[0]), GetStopKeyIndex(*curves[0]), options);
    return true;
}

bool FbxUnrollFilter::ApplyToCurveNode(const FbxAnimCurveNode* node, FbxResultStatus* status) {
    if (!node || !node->IsAnimated()) return false;
    std::vector<FbxAnimCurve*> curves;
    for (const FbxPropertyRef& channel : node->GetChannels()) {
        if (FbxAnimCurve* curve = channel.GetSrcObject<FbxAnimCurve>()) curves.push_back(curve);
    }
    return ApplyToCurves(curves, status);
}

// Constant key reducer

void FbxConstantKeyReducerFilter::Reset() {
    FbxCurveFilter::Reset();
    settings = {};
}

bool FbxConstantKeyReducerFilter::ApplyToCurve(FbxAnimCurve& curve, FbxResultStatus* status) {
    Clear(status);
    if (curve.KeyGetCount() == 0) return Refuse(status, kNoKeys);
    FbxReduceConstantKeys(curve, GetStartKeyIndex(curve), GetStopKeyIndex(curve), settings.keys);
    return true;
}

bool FbxConstantKeyReducerFilter::ApplyToCurveNode(const FbxAnimCurveNode* node, FbxResultStatus* status) {
    if (!node || !node->IsAnimated()) return false;
    const std::vector<FbxAnimCurve*> curves = node->CollectCurves();
    const auto hasOnlySteps = [](const FbxAnimCurve* curve) {
        for (int i = 0; i < curve->KeyGetCount(); ++i) {
            if (curve->KeyGetInterpolation(i) != kKeyConstant) return false;
        }
        return true;
    };
    if (std::all_of(curves.begin(), curves.end(), hasOnlySteps)) return false;

    const double tolerances[] = {settings.otherTolerance, settings.translationTolerance,
                                 settings.rotationTolerance, settings.scalingTolerance,
                                 settings.rotationTolerance};
    FbxConstantKeyReducerFilter filter = *this;
    filter.settings.keys.tolerance = tolerances[static_cast<std::size_t>(node->GetAnimatedTransform())];
    return filter.ApplyToCurves(curves, status);
}

}  // namespace fbxkit
