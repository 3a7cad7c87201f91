#include "fbxkit/animation/curve_filters.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/legacy_curve_node.h"
#include "fbxkit/animation/rotation_curves.h"
#include "fbxkit/foundation/result_status.h"

namespace fbxkit {
namespace {

constexpr const char* kNothingChanged = "No key were changed by filter";
constexpr const char* kNoKeys = "No key to be filtered";
constexpr const char* kEmptyTimeSpan = "Invalid Time Span. No key were changed by filter";
constexpr const char* kTooFewCurves = "Not enough animation curves";
constexpr const char* kNotSynchronized = "Keys are not synchronized";
constexpr const char* kNoRotationNode = "Not a Rotation node";
constexpr const char* kNoRotation = "Works only on rotation CurveNodes";

/// The first curve of each channel that has one.
std::vector<KFCurve*> GetFirstCurves(const FbxAnimCurveNode& node) {
    std::vector<KFCurve*> curves;
    for (const FbxPropertyRef& channel : node.GetChannels()) {
        if (FbxAnimCurve* curve = channel.GetSrcObject<FbxAnimCurve>()) curves.push_back(curve);
    }
    return curves;
}

bool IsRotation(const FbxLegacyCurveNode& node) {
    return node.GetLayerType() == FbxLegacyLayerType::kRotation;
}

/// The transform that a node of an old file is, by its name or else by its layers. A channel that is none
/// belongs to the one above it, as the x of a translation does.
FbxAnimatedTransform GetAnimatedTransform(const FbxLegacyCurveNode& node, bool withParent = true) {
    using enum FbxAnimatedTransform;
    const std::string_view name = node.GetName();
    if (name == "T" || name == "Lcl Translation") return kTranslation;
    if (name == "R" || name == "Lcl Rotation") return kRotation;
    if (name == "S" || name == "Lcl Scaling") return kScaling;
    if (node.GetLayerType() != FbxLegacyLayerType::kPlain)
        return static_cast<FbxAnimatedTransform>(node.GetLayerType());
    return withParent && node.GetParent() ? GetAnimatedTransform(*node.GetParent(), false) : kNone;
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

bool FbxTimeShiftAndScaleFilter::ApplyToCurve(KFCurve& curve, FbxResultStatus* status) {
    Clear(status);
    if (shift == FbxTimeValue() && !ScalesTime()) return Refuse(status, kNothingChanged);
    if (curve.KeyGetCount() == 0) return Refuse(status, kNoKeys);
    curve.KeyModifyBegin();
    for (int i = 0; i < curve.KeyGetCount(); ++i) curve.KeySetTime(i, Move(curve.KeyGetTime(i)));
    curve.KeyModifyEnd();
    return true;
}

/// Leaves what single curves report out of the status.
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
    switch (FbxCompareKeyTimes(curves)) {
        case FbxKeySync::kCountsDiffer:
            Refuse(status, "Key count is different in the Curves to be filtered");
            return true;
        case FbxKeySync::kTimesDiffer:
            Refuse(status, kNotSynchronized);
            return true;
        default:
            return false;
    }
}

bool FbxKeySyncFilter::ApplyToCurves(Curves curves, FbxResultStatus* status) {
    Clear(status);
    if (curves.size() < 2) return Refuse(status, kNothingChanged);
    FbxSynchronizeKeys(curves, GetTimeSpan());
    return true;
}

// Unroll

void FbxUnrollFilter::Reset() {
    FbxCurveFilter::Reset();
    options = {};
}

bool FbxUnrollFilter::ApplyToCurve(KFCurve&, FbxResultStatus* status) {
    Clear(status);
    return Refuse(status, kNoRotation);
}

bool FbxUnrollFilter::ApplyToCurves(Curves curves, FbxResultStatus* status) {
    Clear(status);
    if (curves.size() != 3) return Refuse(status, kNoRotation);
    const auto hasNoKeys = [](const KFCurve* curve) { return curve->KeyGetCount() == 0; };
    if (std::all_of(curves.begin(), curves.end(), hasNoKeys)) return Refuse(status, kNoKeys);
    // Also outside the time span: only then do equal indices mean equal times.
    FbxSynchronizeKeys(curves, FbxTimeRange::Infinite());
    const int first = GetStartKeyIndex(*curves[0]), last = GetStopKeyIndex(*curves[0]);
    if (first > last) return Refuse(status, kEmptyTimeSpan);
    std::array<KFCurve, 3> unrolled = {*curves[0], *curves[1], *curves[2]};
    const FbxRotationKeys source = {&unrolled[0], &unrolled[1], &unrolled[2]};
    FbxUnrollRotation(source, first, last, options);
    FbxReplaceRotationKeys({curves[0], curves[1], curves[2]}, source, options.rotationOrder,
                           {curves[0]->KeyGetTime(first), curves[0]->KeyGetTime(last)});
    return true;
}

bool FbxUnrollFilter::ApplyToCurveNode(const FbxAnimCurveNode* node, FbxResultStatus* status) {
    return node && node->IsAnimated() && ApplyToCurves(GetFirstCurves(*node), status);
}

bool FbxUnrollFilter::ApplyToNode(const FbxLegacyCurveNode& node, FbxResultStatus* status) {
    Clear(status);
    if (!IsRotation(node)) return Refuse(status, kNoRotation);
    FbxUnrollFilter filter = *this;
    filter.SetRotationOrder(node.GetRotationOrder());
    return filter.ApplyToCurves(node.CollectCurves(), status);
}

// Constant key reducer

void FbxConstantKeyReducerFilter::Reset() {
    FbxCurveFilter::Reset();
    settings = {};
}

bool FbxConstantKeyReducerFilter::ApplyToCurve(KFCurve& curve, FbxResultStatus* status) {
    Clear(status);
    if (curve.KeyGetCount() == 0) return Refuse(status, kNoKeys);
    curve.SortKeys();  // files can have them in any order
    const int first = GetStartKeyIndex(curve), last = GetStopKeyIndex(curve);
    if (first > last) return Refuse(status, kEmptyTimeSpan);
    FbxReduceConstantKeys(curve, first, last, settings.keys);
    return true;
}

bool FbxConstantKeyReducerFilter::ApplyToCurveNode(const FbxAnimCurveNode* node, FbxResultStatus* status) {
    if (!node) return false;
    const std::vector<FbxAnimCurve*> curves = node->CollectCurves();
    return ApplyToTransform(node->GetAnimatedTransform(), std::vector<KFCurve*>(curves.begin(), curves.end()),
                            status);
}

bool FbxConstantKeyReducerFilter::ApplyToNode(const FbxLegacyCurveNode& node, FbxResultStatus* status) {
    Clear(status);
    if (node.GetKeyCount() == 0) return Refuse(status, kNoKeys);
    return ApplyToChannels(node);
}

bool FbxConstantKeyReducerFilter::ApplyToChannels(const FbxLegacyCurveNode& node) const {
    if (node.GetQuaternionInterpolation() != 0 || node.AllKeysInterpolated(kKeyConstant)) return false;
    if (KFCurve* curve = node.GetCurve()) ApplyToTransform(GetAnimatedTransform(node), {&curve, 1}, nullptr);
    for (int i = 0; i < node.GetChildCount(); ++i) ApplyToChannels(*node.GetChild(i));
    return true;
}

bool FbxConstantKeyReducerFilter::ApplyToTransform(FbxAnimatedTransform transform, Curves curves,
                                                   FbxResultStatus* status) const {
    const auto hasOnlySteps = [](const KFCurve* curve) {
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
    filter.settings.keys.tolerance = tolerances[static_cast<std::size_t>(transform)];
    return filter.ApplyToCurves(curves, status);
}

// Gimbal lock

void FbxGimbleKillerFilter::Reset() {
    FbxCurveFilter::Reset();
    rotationOrder = 0;
    synchronizesKeys = true;
}

bool FbxGimbleKillerFilter::ApplyToCurve(KFCurve&, FbxResultStatus* status) {
    Clear(status);
    return Refuse(status, kTooFewCurves);
}

bool FbxGimbleKillerFilter::ApplyToCurves(Curves curves, FbxResultStatus* status) {
    Clear(status);
    if (curves.size() != 3) return Refuse(status, kTooFewCurves);
    const auto hasNoKeys = [](const KFCurve* curve) { return curve->KeyGetCount() == 0; };
    if (std::all_of(curves.begin(), curves.end(), hasNoKeys)) return Refuse(status, "No keys");
    if (synchronizesKeys) {
        FbxSynchronizeKeys(curves, FbxTimeRange::Infinite());
    } else if (FbxCompareKeyTimes(curves) != FbxKeySync::kSynchronized) {
        return Refuse(status, kNotSynchronized);
    }
    FbxRemoveGimbalJumps({curves[0], curves[1], curves[2]}, rotationOrder, GetTimeSpan());
    return true;
}

bool FbxGimbleKillerFilter::NeedApplyToCurveNode(const FbxAnimCurveNode* node,
                                                 FbxResultStatus* status) const {
    Clear(status);
    if (!node || !node->IsAnimated()) return Refuse(status, "Not all channels are animated");
    if (node->GetAnimatedTransform() != FbxAnimatedTransform::kRotation)
        return Refuse(status, kNoRotationNode);
    return GetFirstCurves(*node).size() == 3 || Refuse(status, kTooFewCurves);
}

bool FbxGimbleKillerFilter::ApplyToCurveNode(const FbxAnimCurveNode* node, FbxResultStatus* status) {
    return NeedApplyToCurveNode(node, status) && ApplyToCurves(GetFirstCurves(*node), status);
}

bool FbxGimbleKillerFilter::ApplyToNode(const FbxLegacyCurveNode& node, FbxResultStatus* status) {
    Clear(status);
    if (!IsRotation(node)) return Refuse(status, kNoRotationNode);
    FbxGimbleKillerFilter filter = *this;
    filter.SetRotationOrder(node.GetRotationOrder());
    return filter.ApplyToCurves(node.CollectCurves(), status);
}

// Bezier key reducer

void FbxBezierKeyReducerFilter::Reset() {
    FbxCurveFilter::Reset();
    precision = 1;
    synchronizesKeys = false;
}

bool FbxBezierKeyReducerFilter::ApplyToCurve(KFCurve& curve, FbxResultStatus* status) {
    Clear(status);
    if (curve.KeyGetCount() < 2) return Refuse(status, kNothingChanged);
    curve.SortKeys();
    const int first = GetStartKeyIndex(curve), last = GetStopKeyIndex(curve);
    if (curve.KeyGetTime(first) >= curve.KeyGetTime(last)) return Refuse(status, kEmptyTimeSpan);
    FbxReduceFittedKeys(curve, precision, first, last);
    return true;
}

bool FbxBezierKeyReducerFilter::ApplyToCurves(Curves curves, FbxResultStatus* status) {
    if (curves.empty()) return false;
    FbxCurveFilter::ApplyToCurves(curves, nullptr);
    if (!synchronizesKeys || curves.size() < 2) return true;
    FbxKeySyncFilter keySync;
    keySync.SetTimeSpan(GetTimeSpan());
    return keySync.ApplyToCurves(curves, status);
}

}  // namespace fbxkit
