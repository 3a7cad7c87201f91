#include "fbxkit/conversion/axis_rewriter.h"

#include <algorithm>

#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/mathematics/rotation_order.h"

namespace fbxkit {
namespace {

/// The rotation order, or XYZ for a number that no order has.
std::int32_t ToKnownOrder(std::int32_t order) {
    return order >= kEulerXYZ && order <= kSphericXYZ ? order : kEulerXYZ;
}

Vector<std::int64_t> CollectKeyTimes(std::span<const FbxAnimCurve* const> curves) {
    Vector<std::int64_t> times;
    for (const FbxAnimCurve* curve : curves) {
        if (curve) times.insert(times.end(), curve->GetKeyTimes().begin(), curve->GetKeyTimes().end());
    }
    std::ranges::sort(times);
    times.erase(std::unique(times.begin(), times.end()), times.end());
    return times;
}

/// Gives the first channels of a curve node new curves. Other curve nodes may go on using the old ones.
void ReplaceCurves(FbxAnimCurveNode& curveNode, std::span<KFCurve> newCurves) {
    const std::vector<FbxAnimCurve*> oldCurves = curveNode.CollectCurves();
    for (int channel = 0; KFCurve & newCurve : newCurves) {
        curveNode.GetChannelProperty(channel).DisconnectAllSrcObjects<FbxAnimCurve>();
        FbxAnimCurve* curve = curveNode.CreateCurve(curveNode.GetNameAsString(), channel++);
        if (curve) curve->SetKFCurve(std::move(newCurve));
    }
    for (FbxAnimCurve* curve : oldCurves) {
        if (curve->RootProperty().GetDstPropertyCount() == 0) curve->Destroy();
    }
}

}  // namespace

FbxAxisRewriter::FbxAxisRewriter(const FbxAxisConvention& source, const FbxAxisConvention& target)
    : map(FbxVectorMap::BetweenAxes(source, target)),
      magnitudeMap(map),
      angleMap(map),
      matrix(map.ToMatrix()) {
    for (double& factor : magnitudeMap.factors) factor = 1;
    if (!ChangesHandedness()) return;
    for (double& factor : angleMap.factors) factor = -factor;
}

// Values

FbxTransformMatrix FbxAxisRewriter::Apply(const FbxTransformMatrix& transform) const {
    return matrix.Product(transform).Product(matrix.Transposed());
}

std::int32_t FbxAxisRewriter::ApplyToRotationOrder(std::int32_t order) const {
    order = ToKnownOrder(order);
    if (order == kSphericXYZ) return order;
    const auto isRewritten = [&](const int(&axes)[3]) {
        return map.from[axes[0]] == FbxEulerOrderAxes[order][0] &&
               map.from[axes[1]] == FbxEulerOrderAxes[order][1];
    };
    return static_cast<std::int32_t>(std::ranges::find_if(FbxEulerOrderAxes, isRewritten) -
                                     FbxEulerOrderAxes);
}

FbxVec3 FbxAxisRewriter::ApplyToRotation(const FbxVec3& angles, std::int32_t oldOrder,
                                         std::int32_t newOrder) const {
    if (oldOrder != kSphericXYZ && ApplyToRotationOrder(oldOrder) == newOrder) return angleMap.Apply(angles);
    const FbxTransformMatrix old = FbxRotationOrderValue(oldOrder).AnglesToMatrix(angles);
    return FbxToVec3(FbxRotationOrderValue(newOrder).MatrixToAngles(Apply(old)));
}

FbxVec3 FbxAxisRewriter::ApplyToRotation(const FbxVec3& angles) const {
    return ApplyToRotation(angles, kEulerXYZ, kEulerXYZ);
}

// Properties

void FbxAxisRewriter::Rewrite(FbxPropertyT<FbxVec3> property, const FbxVectorMap& how) {
    if (!property.IsValid()) return;
    property.Set(how.Apply(property.Get()));
    for (int i = 0; auto* curveNode = property.GetSrcObject<FbxAnimCurveNode>(i); ++i) {
        curves.Remap(*curveNode, how);
    }
}

void FbxAxisRewriter::RewriteRotation(FbxPropertyT<FbxVec3> property, std::int32_t oldOrder,
                                      std::int32_t newOrder) {
    if (oldOrder != kSphericXYZ && ApplyToRotationOrder(oldOrder) == newOrder) {
        return Rewrite(property, angleMap);
    }
    if (!property.IsValid()) return;
    property.Set(ApplyToRotation(property.Get(), oldOrder, newOrder));
    for (int i = 0; auto* curveNode = property.GetSrcObject<FbxAnimCurveNode>(i); ++i) {
        if (resampled.insert(curveNode).second) ResampleRotation(*curveNode, oldOrder, newOrder);
    }
}

void FbxAxisRewriter::RewriteSwitches(std::span<const FbxPropertyT<bool>, 3> switches) const {
    const bool old[] = {switches[0].Get(), switches[1].Get(), switches[2].Get()};
    for (std::size_t axis = 0; axis < 3; ++axis) {
        FbxPropertyT<bool>(switches[axis]).Set(old[map.from[axis]]);
    }
}

/// Replaces the curves of a rotation by new ones that have keys wherever one of the old ones had some.
void FbxAxisRewriter::ResampleRotation(FbxAnimCurveNode& curveNode, std::int32_t oldOrder,
                                       std::int32_t newOrder) {
    std::vector<FbxPropertyRef> channels = curveNode.GetChannels();
    channels.resize(3);
    FbxVec4 values;
    const FbxAnimCurve* old[3];
    for (int i = 0; i < 3; ++i) {
        values[i] = channels[i].Get<double>();
        old[i] = channels[i].GetSrcObject<FbxAnimCurve>();
    }
    KFCurve rewritten[3];
    FbxVec4 previous;
    for (int key = 0; const std::int64_t time : CollectKeyTimes(old)) {
        FbxVec4 angles = values;
        for (int i = 0; i < 3; ++i) {
            if (old[i] && old[i]->KeyGetCount() > 0) angles[i] = old[i]->Evaluate(FbxTimeValue(time));
        }
        angles = ApplyToRotation(FbxToVec3(angles), oldOrder, newOrder);
        if (key > 0) FbxRotationOrderValue(newOrder).UnrollToPrevious(angles, previous);
        previous = angles;
        for (int i = 0; i < 3; ++i) {
            rewritten[i].KeySetAll(key, FbxTimeValue(time), static_cast<float>(angles[i]),
                                   {.interpolation = kKeyLinear});
        }
        ++key;
    }
    values = ApplyToRotation(FbxToVec3(values), oldOrder, newOrder);
    for (int i = 0; i < 3; ++i) channels[i].Set(values[i]);
    if (rewritten[0].KeyGetCount() > 0) ReplaceCurves(curveNode, rewritten);
}

}  // namespace fbxkit
