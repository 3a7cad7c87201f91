#include "fbxkit/animation/curve_filter.h"

#include <algorithm>
#include <cmath>

#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/legacy_curve_node.h"
#include "fbxkit/foundation/result_status.h"

namespace fbxkit {
namespace {

std::vector<KFCurve*> ToKeys(const std::vector<FbxAnimCurve*>& curves) {
    return {curves.begin(), curves.end()};
}

}  // namespace

bool FbxCurveFilter::ApplyToCurves(Curves curves, FbxResultStatus* status) {
    for (KFCurve* curve : curves) ApplyToCurve(*curve, status);
    return true;
}

bool FbxCurveFilter::ApplyToCurveNode(const FbxAnimCurveNode* node, FbxResultStatus* status) {
    return node && node->IsAnimated() && ApplyToCurves(ToKeys(node->CollectCurves()), status);
}

bool FbxCurveFilter::ApplyToObject(const FbxObject* object, const FbxAnimStack* stack,
                                   FbxResultStatus* status) {
    return object && stack && ApplyToCurves(ToKeys(FbxAnimCollectObjectCurves(*object, *stack)), status);
}

bool FbxCurveFilter::ApplyToStack(const FbxAnimStack* stack, FbxResultStatus* status) {
    return stack && ApplyToCurves(ToKeys(FbxAnimCollectStackCurves(*stack)), status);
}

bool FbxCurveFilter::ApplyToNode(const FbxLegacyCurveNode& node, FbxResultStatus* status) {
    return node.GetKeyCount() > 0 && ApplyToCurves(node.CollectCurves(), status);
}

bool FbxCurveFilter::NeedApplyToCurve(const KFCurve&, FbxResultStatus*) const {
    return true;
}

bool FbxCurveFilter::NeedApplyToCurves(Curves, FbxResultStatus*) const {
    return true;
}

bool FbxCurveFilter::NeedApplyToCurveNode(const FbxAnimCurveNode* node, FbxResultStatus* status) const {
    return node && node->IsAnimated() && NeedApplyToCurves(ToKeys(node->CollectCurves()), status);
}

bool FbxCurveFilter::NeedApplyToObject(const FbxObject* object, const FbxAnimStack* stack,
                                       FbxResultStatus* status) const {
    return object && stack && NeedApplyToCurves(ToKeys(FbxAnimCollectObjectCurves(*object, *stack)), status);
}

bool FbxCurveFilter::NeedApplyToStack(const FbxAnimStack* stack, FbxResultStatus* status) const {
    return stack && NeedApplyToCurves(ToKeys(FbxAnimCollectStackCurves(*stack)), status);
}

bool FbxCurveFilter::NeedApplyToNode(const FbxLegacyCurveNode& node, FbxResultStatus* status) const {
    return NeedApplyToCurves(node.CollectCurves(), status);
}

int FbxCurveFilter::GetStartKeyIndex(const KFCurve& curve) const {
    if (curve.KeyGetCount() == 0) return -1;
    const FbxTimeValue start = std::max(timeSpan.start, curve.KeyGetTime(0));
    return std::max(static_cast<int>(std::floor(curve.KeyFind(start))), 0);
}

int FbxCurveFilter::GetStopKeyIndex(const KFCurve& curve) const {
    const int last = curve.KeyGetCount() - 1;
    if (last < 0) return -1;
    const FbxTimeValue stop = std::min(timeSpan.stop, curve.KeyGetTime(last));
    return std::min(static_cast<int>(std::ceil(curve.KeyFind(stop))), last);
}

bool FbxCurveFilter::Refuse(FbxResultStatus* status, const char* reason) {
    if (status) status->SetCodeFormatted(kStatusFailure, "%s", reason);
    return false;
}

}  // namespace fbxkit
