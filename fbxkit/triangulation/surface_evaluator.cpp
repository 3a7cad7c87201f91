#include "fbxkit/triangulation/surface_evaluator.h"

#include <cmath>
#include <utility>

#include "fbxkit/deformation/weight_link_table.h"

namespace fbxkit {
namespace {

void AddScaled(FbxVec4& sum, const FbxVec4& vector, double factor) {
    sum.AddInPlace(vector.Scaled(factor));
}

/// Copies x, y and z. The w of vertices and normals stays as it is.
void Write(const FbxVec4& from, FbxVec4& to) {
    to.Set(from.x, from.y, from.z, to.w);
}

/// Whether `count` control points, `stride` apart, lie at one spot.
bool IsCollapsed(const FbxVec4* first, int count, int stride) {
    FbxVec4 way;
    for (int i = 1; i < count; ++i) {
        const FbxVec4 step = first[i * stride].Difference(first[(i - 1) * stride]);
        way.AddInPlace({std::abs(step.x), std::abs(step.y), std::abs(step.z), 0});
    }
    return way.x < 1e-8 && way.y < 1e-8 && way.z < 1e-8;
}

/// The control points that samples of a direction see, in rising order.
Vector<int> FindUsedControls(const FbxDirectionSamples& direction) {
    Vector<bool> areUsed(direction.controlCount);
    for (int sample = 0; sample < direction.GetCount(); ++sample)
        for (int place = 0; place < direction.windowSize; ++place)
            areUsed[direction.GetControl(sample, place)] = true;
    Vector<int> used;
    for (int i = 0; i < direction.controlCount; ++i)
        if (areUsed[i]) used.push_back(i);
    return used;
}

}  // namespace

FbxSurfaceEvaluator::FbxSurfaceEvaluator(FbxDirectionSamples newU, FbxDirectionSamples newV,
                                         Vector<double> newControlWeights)
    : u(std::move(newU)),
      v(std::move(newV)),
      controlWeights(std::move(newControlWeights)),
      usedColumns(FindUsedControls(u)),
      mixed(u.controlCount),
      mixedAlongV(mixed) {}

bool FbxSurfaceEvaluator::IsValid() const {
    constexpr std::int64_t kMostVertices = 1 << 28;
    const std::int64_t vertices = std::int64_t{u.GetCount()} * v.GetCount();
    const std::int64_t points = std::int64_t{u.controlCount} * v.controlCount;
    const bool hasWeights =
        controlWeights.empty() || static_cast<std::int64_t>(controlWeights.size()) == points;
    return vertices > 0 && vertices <= kMostVertices && hasWeights;
}

void FbxSurfaceEvaluator::Evaluate(std::span<const FbxVec4> controlPoints, std::span<FbxVec4> vertices,
                                   std::span<FbxVec4> normals) {
    std::size_t vertex = 0;
    for (int row = 0; row < v.GetCount(); ++row) {
        MixRows(controlPoints, row);
        for (int column = 0; column < u.GetCount(); ++column, ++vertex) {
            const Sample sample = MixColumns(column);
            Write(sample.position, vertices[vertex]);
            Write(sample.alongV.Cross3(sample.alongU), normals[vertex]);
        }
    }
    FixCollapsedNormals(controlPoints, normals);
}

/// Mixes the rows of control points for one V sample. Those of rational surfaces are multiplied by their
/// weight, with the weight as w.
void FbxSurfaceEvaluator::MixRows(std::span<const FbxVec4> controlPoints, int vSample) {
    for (const int column : usedColumns) mixed[column] = mixedAlongV[column] = {};
    for (int place = 0; place < v.windowSize; ++place) {
        const int row = v.GetControl(vSample, place) * u.controlCount;
        const double weight = v.GetWeight(vSample, place);
        const double derivative = v.GetDerivative(vSample, place);
        for (const int column : usedColumns) {
            FbxVec4 point = controlPoints[row + column];
            point.w = 1;
            if (!controlWeights.empty()) point.ScaleInPlace(controlWeights[row + column]);
            AddScaled(mixed[column], point, weight);
            AddScaled(mixedAlongV[column], point, derivative);
        }
    }
}

FbxSurfaceEvaluator::Sample FbxSurfaceEvaluator::MixColumns(int uSample) const {
    Sample sample;
    for (int place = 0; place < u.windowSize; ++place) {
        const int column = u.GetControl(uSample, place);
        const double weight = u.GetWeight(uSample, place);
        AddScaled(sample.position, mixed[column], weight);
        AddScaled(sample.alongU, mixed[column], u.GetDerivative(uSample, place));
        AddScaled(sample.alongV, mixedAlongV[column], weight);
    }
    if (controlWeights.empty()) return sample;
    const double weight = sample.position.w;
    sample.position.DivideInPlace(weight);
    for (FbxVec4* along : {&sample.alongU, &sample.alongV}) {
        along->SubtractInPlace(sample.position.Scaled(along->w));
        along->DivideInPlace(weight);
    }
    return sample;
}

/// Computes normals where a whole side of the surface is one point, as at the pole of a sphere. One
/// derivative is 0 there and with it the normal; the derivative next to the side stands in.
void FbxSurfaceEvaluator::FixCollapsedNormals(std::span<const FbxVec4> controlPoints,
                                              std::span<FbxVec4> normals) {
    const int columns = u.GetCount(), rows = v.GetCount();
    if (columns < 2 || rows < 2 || u.controlCount < 2 || v.controlCount < 2) return;

    auto areCollapsed = [&](int first, int second, int count, int stride) {
        return IsCollapsed(&controlPoints[first], count, stride) ||
               IsCollapsed(&controlPoints[second], count, stride);
    };
    auto areColumnsCollapsed = [&](int a, int b) {
        return areCollapsed(a, b, v.controlCount, u.controlCount);
    };
    auto areRowsCollapsed = [&](int a, int b) {
        return areCollapsed(a * u.controlCount, b * u.controlCount, u.controlCount, 1);
    };
    struct Vertex {
        int column, row;
    };
    const struct {
        bool isCollapsed;
        Vertex alongV, alongU;  ///< whose derivatives make the normal
        int first, count, stride;
    } sides[] = {
        {areColumnsCollapsed(0, 1), {1, 0}, {0, 0}, 0, rows, columns},
        {areColumnsCollapsed(u.controlCount - 1, u.controlCount - 2),
         {columns - 2, 0},
         {columns - 1, 0},
         columns - 1,
         rows,
         columns},
        {areRowsCollapsed(0, 1), {0, 0}, {0, 1}, 0, columns, 1},
        {areRowsCollapsed(v.controlCount - 1, v.controlCount - 2),
         {0, rows - 1},
         {0, rows - 2},
         (rows - 1) * columns,
         columns,
         1},
    };
    auto sampleAt = [&](const Vertex& vertex) {
        MixRows(controlPoints, vertex.row);
        return MixColumns(vertex.column);
    };
    for (const auto& side : sides) {
        if (!side.isCollapsed) continue;
        const FbxVec4 normal = sampleAt(side.alongV).alongV.Cross3(sampleAt(side.alongU).alongU);
        for (int i = 0; i < side.count; ++i) Write(normal, normals[side.first + i * side.stride]);
    }
}

void FbxSurfaceEvaluator::FillLinkTable(FbxWeightLinkTable& table) const {
    int vertex = 0;
    for (int row = 0; row < v.GetCount(); ++row) {
        for (int column = 0; column < u.GetCount(); ++column, ++vertex) {
            for (int q = 0; q < v.windowSize; ++q) {
                for (int r = 0; r < u.windowSize; ++r) {
                    const int point = v.GetControl(row, q) * u.controlCount + u.GetControl(column, r);
                    double weight = u.GetWeight(column, r) * v.GetWeight(row, q);
                    if (!controlWeights.empty()) weight *= controlWeights[point];
                    if (weight != 0) table.AddLink(point, vertex, weight);
                }
            }
        }
    }
}

}  // namespace fbxkit
