// Values at a finite time: what the layers of the scene's current stack make of them.
#include <algorithm>
#include <cstring>

#include "fbxkit/animation/anim_eval_classic.h"
#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/foundation/value_convert.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

constexpr std::size_t kMaxComponents = 16;  // a matrix

double EvaluateChannel(const FbxAnimCurveNode& curveNode, int channel, FbxTimeValue time) {
    const FbxAnimCurve* curve = curveNode.GetCurve(channel);
    return curve && curve->KeyGetCount() > 0 ? curve->Evaluate(time)
                                             : curveNode.GetChannelProperty(channel).Get<double>();
}

/// The upper layer's rotation comes first.
void CombineRotations(const FbxPropertyRef& property, std::span<double> angles,
                      std::span<const double> layerAngles) {
    const FbxObject* owner = property.GetOwner();
    const FbxNode* node = owner ? owner->As<FbxNode>() : nullptr;
    const FbxRotationOrderValue order(node ? node->RotationOrder().Get() : 0);
    const FbxTransformMatrix below = order.AnglesToMatrix({angles[0], angles[1], angles[2], 0});
    const FbxTransformMatrix above =
        order.AnglesToMatrix({layerAngles[0], layerAngles[1], layerAngles[2], 0});
    const FbxVec4 combined = order.MatrixToAngles(below.Product(above));
    std::copy_n(combined.AsDoubles(), 3, angles.begin());
}

void CombineLayers(const FbxPropertyRef& property, std::span<double> values,
                   std::span<const double> layerValues) {
    const FbxValueType type = property.GetValueType();
    const FbxTypeCode code = type.GetTypeCode();
    const bool isFraction = code >= FbxTypeCode::Float && code <= FbxTypeCode::Matrix;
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
        const std::span layerValues(
            buffer, std::min(values.size(), static_cast<std::size_t>(curveNode->GetChannelCount())));
        for (std::size_t i = 0; i < layerValues.size(); ++i) {
            layerValues[i] = EvaluateChannel(*curveNode, static_cast<int>(i), layerTime);
        }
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
    for (int i = 0; auto* curveNode = property.GetSrcObject<FbxAnimCurveNode>(i); ++i) {
        if (curveNode->IsConnectedDstObject(&layer)) return curveNode;
    }
    return nullptr;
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
        propertyEntry.Assign(values, FbxTypeCode::Number);
    } else {
        std::memcpy(values, propertyEntry.GetData(), count * sizeof(double));
        BlendLayers(property, {values, count});
        std::memcpy(propertyEntry.GetData(), values, count * sizeof(double));
    }
    return propertyEntry;
}

}  // namespace fbxkit
