#include "fbxkit/conversion/curve_remapping.h"

#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/mathematics/axis_convention.h"
#include "fbxkit/scene/transform_limits.h"

namespace fbxkit {

// Vectors

FbxVectorMap FbxVectorMap::BetweenAxes(const FbxAxisConvention& source, const FbxAxisConvention& target) {
    const FbxMatrix4 matrix = target.GetConversionMatrix(source);
    FbxVectorMap map;
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            if (matrix.rows[row][column] == 0) continue;
            map.from[column] = row;
            map.factors[column] = matrix.rows[row][column];
        }
    }
    return map;
}

FbxVec3 FbxVectorMap::Apply(const FbxVec3& vector) const {
    const double numbers[] = {vector.x, vector.y, vector.z};
    return {numbers[from[0]] * factors[0], numbers[from[1]] * factors[1], numbers[from[2]] * factors[2]};
}

FbxTransformLimits FbxVectorMap::Apply(const FbxTransformLimits& limits) const {
    const FbxVec4 oldEnds[] = {limits.GetMin(), limits.GetMax()};
    FbxVec4 ends[2];
    FbxTransformLimits mapped(limits.IsActive());
    for (int axis = 0; axis < 3; ++axis) {
        const int old = from[axis];
        const bool isTurned = factors[axis] < 0;
        ends[0][axis] = oldEnds[isTurned][old] * factors[axis];
        ends[1][axis] = oldEnds[!isTurned][old] * factors[axis];
        const bool areEnabled[] = {limits.GetMinEnabled(old), limits.GetMaxEnabled(old)};
        mapped.SetMinEnabled(axis, areEnabled[isTurned]);
        mapped.SetMaxEnabled(axis, areEnabled[!isTurned]);
    }
    mapped.SetMin({ends[0].x, ends[0].y, ends[0].z});
    mapped.SetMax({ends[1].x, ends[1].y, ends[1].z});
    return mapped;
}

FbxTransformMatrix FbxVectorMap::ToMatrix() const {
    FbxTransformMatrix matrix({}, {}, {}, {0, 0, 0, 1});
    for (int axis = 0; axis < 3; ++axis) matrix.rows[from[axis]][axis] = factors[axis];
    return matrix;
}

// Curves

void FbxCurveRemapper::Remap(FbxAnimCurveNode& curveNode, const FbxVectorMap& map) {
    if (!remapped.insert(&curveNode).second) return;
    std::vector<FbxPropertyRef> channels = curveNode.GetChannels();
    channels.resize(3);  // those that aren't there read 0 and take nothing
    FbxVec4 values;
    std::vector<FbxAnimCurve*> curves[3], newCurves[3];
    for (int i = 0; i < 3; ++i) {
        values[i] = channels[i].Get<double>();
        curves[i] = channels[i].GetSrcObjects<FbxAnimCurve>();
    }
    for (int i = 0; i < 3; ++i) {
        channels[i].Set(values[map.from[i]] * map.factors[i]);
        for (FbxAnimCurve* curve : curves[map.from[i]]) {
            newCurves[i].push_back(Scale(*curve, map.factors[i]));
        }
    }
    for (int i = 0; i < 3; ++i) {
        if (newCurves[i] == curves[i]) continue;
        for (FbxAnimCurve* curve : curves[i]) channels[i].DisconnectSrcObject(curve);
        for (FbxAnimCurve* curve : newCurves[i]) channels[i].ConnectSrcObject(curve);
    }
}

/// Multiplies a curve by a number. Answers the curve itself, or a copy where others need it as it was.
FbxAnimCurve* FbxCurveRemapper::Scale(FbxAnimCurve& curve, double factor) {
    if (factor == 1) return &curve;
    FbxAnimCurve* scaled = &curve;
    if (curve.RootProperty().GetDstPropertyCount() > 1) {
        FbxAnimCurve*& copy = copies[{&curve, factor}];
        if (copy) return copy;
        scaled = copy = static_cast<FbxAnimCurve*>(curve.Clone(FbxObject::kDeepClone, curve.FindScene()));
    }
    scaled->ScaleValues(static_cast<float>(factor));
    return scaled;
}

}  // namespace fbxkit
