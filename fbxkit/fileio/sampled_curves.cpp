#include "fbxkit/fileio/sampled_curves.h"

#include <bit>

#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/key_algorithms.h"
#include "fbxkit/animation/property_animation.h"

namespace fbxkit {

FbxAnimCurveNode* FbxAnimateProperty(const FbxPropertyRef& property, FbxAnimLayer& layer) {
    FbxAnimCurveNode* const curveNode = FbxGetCurveNode(property, &layer, true);
    if (!curveNode) return nullptr;
    for (int channel = 0; channel < curveNode->GetChannelCount(); ++channel) {
        if (!curveNode->GetCurve(channel)) curveNode->CreateCurve(property.GetName(), channel);
    }
    return curveNode;
}

void FbxSetCurveKeys(KFCurve& curve, std::span<const std::int64_t> times, std::span<const float> values,
                     std::uint32_t flags) {
    const std::int32_t allFlags[] = {static_cast<std::int32_t>(flags)};
    const float data[] = {0, 0, std::bit_cast<float>(FbxAnimCurveKeyRecord::kDefaultWeights), 0};
    const std::int32_t run[] = {static_cast<std::int32_t>(times.size())};
    curve.SetKeys({.times = times,
                   .values = values,
                   .attributeFlags = allFlags,
                   .attributeData = data,
                   .attributeRuns = run,
                   .timesAreFileTicks = false});
}

void FbxVectorSamples::Clear() {
    for (Vector<float>& values : axes) values.clear();
}

void FbxVectorSamples::Reserve(std::size_t count) {
    for (Vector<float>& values : axes) values.reserve(count);
}

void FbxVectorSamples::Add(const FbxVec4& value) {
    for (int axis = 0; axis < 3; ++axis) axes[axis].push_back(static_cast<float>(value[axis]));
}

FbxVec4 FbxVectorSamples::GetValue(std::size_t index) const {
    return {axes[0][index], axes[1][index], axes[2][index], 0};
}

void FbxVectorSamples::Store(const FbxAnimCurveNode& curveNode, std::span<const std::int64_t> times) const {
    if (times.empty()) return;
    for (int axis = 0; axis < 3; ++axis) {
        FbxAnimCurve& curve = *curveNode.GetCurve(axis);
        FbxSetCurveKeys(curve, times, axes[axis]);
        FbxReduceConstantKeys(curve, 0, curve.KeyGetCount() - 1, {});
        if (curve.KeyGetCount() == 0) curveNode.GetChannelProperty(axis).Set(curve.GetDefaultValue());
    }
}

}  // namespace fbxkit
