#include "fbxkit/animation/curve_filter.h"

#include <algorithm>
#include <cmath>

#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/foundation/result_status.h"

namespace fbxkit {

bool FbxCurveFilter::ApplyToCurves(Curves curves, FbxResultStatus* status) {
    for (FbxAnimCurve* curve : curves) ApplyToCurve(*curve, status);
    return true;
}

bool FbxCurveFilter::ApplyToCurveNode(const FbxAnimCurveNode* node, FbxResultStatus* status) {
    return node && node->IsAnimated() && ApplyToCurves(node->CollectCurves(), status);
}

bool FbxCurveFilter::ApplyToObject(const FbxObject* object, const FbxAnimStack* stack,
                                   FbxResultStatus* status) {
    return object && stack && ApplyToCurves(FbxAnimCollectObjectCurves(*object, *stack), status);
}

bool FbxCurveFilter::ApplyToStack(const FbxAnimStack* stack, FbxResultStatus* status) {
    return stack && ApplyToCurves(FbxAnimCollectStackCurves(*stack), status);
}

bool FbxCurveFilter::NeedApplyToCurve(const FbxAnimCurve&, FbxResultStatus*) const {
    return true;
}

bool FbxCurveFilter::NeedApplyToCurves(Curves, FbxResultStatus*) const {
    return true;
}

bool FbxCurveFilter::NeedApplyToCurveNode(const FbxAnimCurveNode* node, FbxResultStatus* status) const {
    return node && node->IsAnimated() && NeedApplyToCurves(node->CollectCurves(), status);
}

bool FbxCurveFilter::NeedApplyToObject(const FbxObject* object, const FbxAnimStack* stack,
                                       FbxResultStatus* status) const {
    return object && stack && NeedApplyToCurves(FbxAnimCollectObjectCurves(*object, *stack), status);
}

bool FbxCurveFilter::NeedApplyToStack(const FbxAnimStack* stack, FbxResultStatus* status) const {
    return stack && NeedApplyToCurves(FbxAnimCollectStackCurves(*stack), status);
}

int FbxCurveFilter::GetStartKeyIndex(const FbxAnimCurve& curve) const {
    if (curve.KeyGetCount() == 0) return -1;
    const FbxTimeValue start = std::max(timeSpan.start, curve.KeyGetTime(0));
    return std::max(static_cast<int>(std::floor(curve.KeyFind(start))), 0);
}

int FbxCurveFilter::GetStopKeyIndex(const FbxAnimCurve& curve) const {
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
