// Values at a finite time: what the layers of the scene's current stack make of them.
#include <algorithm>
#include <cstring>

#include "fbxkit/animation/anim_eval_classic.h"
#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/animation/rotation_curves.h"
#include "fbxkit/animation/rotation_interpolation.h"
#include "fbxkit/foundation/value_convert.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

constexpr std::size_t kMaxComponents = 16;  // a matrix

double EvaluateChannel(const FbxPropertyRef& channel, FbxTimeValue time) {
    const FbxAnimCurve* curve = channel.GetSrcObject<FbxAnimCurve>();
    return curve && curve->KeyGetCount() > 0 ? curve->Evaluate(time) : channel.Get<double>();
}

/// The order in which the angles of the property's node are turned into a rotation.
std::int32_t GetRotationOrder(const FbxPropertyRef& property) {
    const FbxObject* owner = property.GetOwner();
    const FbxNode* node = owner ? owner->As<FbxNode>() : nullptr;
    if (!node) return kEulerXYZ;
    const FbxNodePivotSet& pivots = node->GetTransformData().GetPivotSet();
    FbxRotationOrderValue order;
    if (node->GetRotationLimits().IsActive() && !pivots.rotationSpaceForLimitOnly)
        order.SetEulerOrder(pivots.rotationOrder);
    return order.GetOrder();
}

/// Evaluates the channels of a curve node, as far as there is room, and answers their values.
std::span<double> EvaluateCurveNode(const FbxPropertyRef& property, const FbxAnimCurveNode& curveNode,
                                    FbxTimeValue time, std::span<double> values) {
    const std::vector<FbxPropertyRef> channels = curveNode.GetChannels();
    values = values.first(std::min(values.size(), channels.size()));
    for (std::size_t i = 0; i < values.size(); ++i) values[i] = EvaluateChannel(channels[i], time);
    const auto interpolation = static_cast<FbxRotationInterpolation>(curveNode.GetQuaternionInterpolation());
    if (interpolation != FbxRotationInterpolation::kEachAngle && values.size() == 3 &&
        curveNode.GetAnimatedTransform() == FbxAnimatedTransform::kRotation) {
        FbxVec4 angles(values[0], values[1], values[2], 0);
        FbxInterpolateRotation({curveNode.GetCurve(0), curveNode.GetCurve(1), curveNode.GetCurve(2)},
                               GetRotationOrder(property), interpolation, time, angles);
        std::copy_n(angles.AsDoubles(), 3, values.begin());
    }
    return values;
}

void CombineRotations(const FbxPropertyRef& property, std::span<double> angles,
                      std::span<const double> layerAngles) {
    const FbxVec4 combined =
        FbxCombineRotationLayers(GetRotationOrder(property), {angles[0], angles[1], angles[2], 0},
                                 {layerAngles[0], layerAngles[1], layerAngles[2], 0});
    std::copy_n(combined.AsDoubles(), 3, angles.begin());
}

void CombineLayers(const FbxPropertyRef& property, std::span<double> values,
                   std::span<const double> layerValues) {
    const FbxValueType type = property.GetValueType();
    const FbxTypeCode code = type.GetTypeCode();
    const bool isFraction = code >= FbxTypeCode::kFloat && code <= FbxTypeCode::kMatrix;
    if (type == kLclRotationType && layerValues.size() == 3) {
        CombineRotations(property, values, layerValues);
        return;
    }
    for (std::size_t i = 0; i < layerValues.size(); ++i) {
        if (type == kLclScalingType) {
            values[i] *= layerValues[i];
        } else {
            values[i] = isFraction ? values[i] + layerValues[i] : layerValues[i];
        }
    }
}

}  // namespace

void FbxAnimEvalClassic::FindLayers(FbxTimeValue time) {
    layers.clear();
    layerTime = time;
    const FbxScene* scene = time == FbxTimeInfinite ? nullptr : GetScene();
    const FbxAnimStack* stack = scene ? scene->GetCurrentAnimStack() : nullptr;
    if (!stack) return;
    for (const FbxAnimLayer* layer : stack->GetSrcObjects<FbxAnimLayer>()) {
        if (!layer->Mute().Get()) layers.push_back(layer);
    }
    const FbxTimeRange span = stack->GetLocalTimeSpan();
    if (span.start < span.stop) layerTime = std::clamp(time, span.start, span.stop);
}

/// Replaces the static values by those of the lowest layer that animates the property, and combines them with
/// those of the layers above.
void FbxAnimEvalClassic::BlendLayers(const FbxPropertyRef& property, std::span<double> values) {
    bool isLowest = true;
    for (const FbxAnimLayer* layer : layers) {
        const FbxAnimCurveNode* curveNode = FindPropertyEntry(property, *layer);
        if (!curveNode) continue;
        double buffer[kMaxComponents];
        const std::span<const double> layerValues =
            EvaluateCurveNode(property, *curveNode, layerTime, std::span(buffer).first(values.size()));
        if (isLowest) {
            std::copy(layerValues.begin(), layerValues.end(), values.begin());
        } else {
            CombineLayers(property, values, layerValues);
        }
        isLowest = false;
    }
}

FbxAnimCurveNode* FbxAnimEvalClassic::FindPropertyEntry(const FbxPropertyRef& property,
                                                        const FbxAnimLayer& layer) {
    return FbxFindCurveNode(property, layer);
}

const FbxPropertyValue& FbxAnimEvalClassic::GetPropertyEntry(const FbxPropertyRef& property,
                                                             FbxTimeValue time) {
    const FbxPropertyValue* stored = property.IsValid() && property.NotifyGet()
                                         ? property.GetTable()->FindValue(property.GetId())
                                         : nullptr;
    propertyEntry = stored ? *stored : FbxPropertyValue();
    const std::size_t count = FbxGetValueTraits(propertyEntry.GetTypeCode()).components;
    if (time == FbxTimeInfinite || count == 0) return propertyEntry;

    FindLayers(time);
    double values[kMaxComponents];
    if (count == 1) {
        FbxValueConvertTo(values[0], propertyEntry.GetData(), propertyEntry.GetTypeCode());
        BlendLayers(property, {values, 1});
        propertyEntry.Assign(values, FbxTypeCode::kNumber);
    } else {
        std::memcpy(values, propertyEntry.GetData(), count * sizeof(double));
        BlendLayers(property, {values, count});
        std::memcpy(propertyEntry.GetData(), values, count * sizeof(double));
    }
    return propertyEntry;
}

}  // namespace fbxkit
