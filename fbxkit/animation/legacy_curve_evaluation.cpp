// Legacy curve nodes at a time, and what depends on their values there.
#include <algorithm>
#include <array>

#include "fbxkit/animation/legacy_curve_node.h"
#include "fbxkit/animation/rotation_curves.h"
#include "fbxkit/animation/rotation_interpolation.h"
#include "fbxkit/mathematics/transform_matrix.h"

namespace fbxkit {
namespace {

constexpr std::size_t kMostLayeredChannels = 16;  // a matrix

FbxVec4 ToAngles(std::span<const double> values) {
    return {values[0], values[1], values[2], 0};
}

FbxQuat ToQuaternion(std::span<const double> values) {
    return {values[0], values[1], values[2], values[3]};
}

}  // namespace

// Values

std::size_t FbxLegacyCurveNode::Evaluate(FbxTimeValue time, std::span<double> values) const {
    if (timeWarp) {
        double seconds = 0;
        timeWarp->Evaluate(time, {&seconds, 1});
        time = FbxTimeValue::FromSeconds(seconds);
    }
    if (layerType != FbxLegacyLayerType::kQuaternion || layerId != 0) return EvaluateLayers(time, values);
    std::array<double, 4> quaternion = {0, 0, 0, 1};
    EvaluateLayers(time, quaternion);
    const FbxVec4 angles = FbxQuatToEulerDegrees(ToQuaternion(quaternion));
    const std::size_t count = std::min<std::size_t>(values.size(), 3);
    std::copy_n(angles.AsDoubles(), count, values.begin());
    return count;
}

std::size_t FbxLegacyCurveNode::EvaluateLayers(FbxTimeValue time, std::span<double> values) const {
    const std::size_t count = EvaluateLayer(time, values);
    if (nextLayer) {
        std::array<double, kMostLayeredChannels> above;
        const std::size_t aboveCount = nextLayer->Evaluate(time, above);
        const std::size_t both = std::min(count, aboveCount);
        CombineLayers(values.first(both), std::span(above).first(both));
    }
    return count;
}

std::size_t FbxLegacyCurveNode::EvaluateLayer(FbxTimeValue time, std::span<double> values) const {
    std::size_t count = 0;
    if (curve && !values.empty()) values[count++] = curve->Evaluate(time);
    for (const Owned<FbxLegacyCurveNode>& child : children)
        count += child->Evaluate(time, values.subspan(count));
    if (count == 3 && quaternionInterpolation != 0 && IsRotationWithCurves()) {
        FbxVec4 angles = ToAngles(values);
        FbxInterpolateRotation({children[0]->GetCurve(), children[1]->GetCurve(), children[2]->GetCurve()},
                               rotationOrder, static_cast<FbxRotationInterpolation>(quaternionInterpolation),
                               time, angles);
        std::copy_n(angles.AsDoubles(), count, values.begin());
    }
    return count;
}

void FbxLegacyCurveNode::CombineLayers(std::span<double> values, std::span<const double> above) const {
    switch (layerType) {
        case FbxLegacyLayerType::kRotation:
            if (values.size() == 3) {
                const FbxVec4 angles =
                    FbxCombineRotationLayers(rotationOrder, ToAngles(values), ToAngles(above));
                std::copy_n(angles.AsDoubles(), 3, values.begin());
            }
            break;
        case FbxLegacyLayerType::kQuaternion:
            if (values.size() == 4) {
                FbxQuat product = ToQuaternion(values).Product(ToQuaternion(above));
                std::copy_n(product.ComponentPointer(0), 4, values.begin());
            }
            break;
        case FbxLegacyLayerType::kScaling:
            std::ranges::transform(values, above, values.begin(), std::multiplies());
            break;
        default:
            std::ranges::transform(values, above, values.begin(), std::plus());
    }
}

std::size_t FbxLegacyCurveNode::EvaluateCurves(FbxTimeValue time, std::span<double> values) const {
    std::size_t count = 0;
    if (curve && !values.empty()) values[count++] = curve->Evaluate(time);
    for (const Owned<FbxLegacyCurveNode>& child : children)
        count += child->EvaluateCurves(time, values.subspan(count));
    return count;
}

// Replacing keys

bool FbxLegacyCurveNode::IsRotationWithCurves() const {
    return layerType == FbxLegacyLayerType::kRotation && !curve && children.size() == 3 &&
           std::ranges::all_of(children, [](const auto& child) { return child->curve != nullptr; });
}

std::array<KFCurve*, 3> FbxLegacyCurveNode::GetRotationKeys() const {
    return {children[0]->GetCurve(), children[1]->GetCurve(), children[2]->GetCurve()};
}

void FbxLegacyCurveNode::ReplaceKeyRange(const FbxLegacyCurveNode& source, const FbxTimeRange& range,
                                         bool wholeRange, FbxTimeValue offset) {
    if (IsRotationWithCurves() && source.IsRotationWithCurves()) {
        return FbxReplaceRotationKeys(GetRotationKeys(), source.GetRotationKeys(), rotationOrder, range,
                                      wholeRange, offset);
    }
    if (curve && source.curve) curve->ReplaceKeyRange(*source.curve, range, wholeRange, offset);
    if (children.size() != source.children.size()) return;
    for (std::size_t i = 0; i < children.size(); ++i)
        children[i]->ReplaceKeyRange(*source.children[i], range, wholeRange, offset);
}

}  // namespace fbxkit
