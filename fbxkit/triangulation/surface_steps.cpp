#include "fbxkit/triangulation/surface_steps.h"

#include <algorithm>
#include <cmath>

#include "fbxkit/geometry/nurbs.h"
#include "fbxkit/geometry/patch.h"

namespace fbxkit {
namespace {

/// How far the way between two points bends aside, twice: points that only lie unevenly on a line don't
/// count.
double Bend(const FbxVec4& a, const FbxVec4& middle, const FbxVec4& b) {
    const FbxVec4 line = b.Difference(a);
    const double length = line.Length3();
    const FbxVec4 bend = a.Sum(b).Difference(middle.Scaled(2));
    return length > 0 ? bend.Cross3(line).Length3() / length : bend.Length3();
}

/// A line between two points leaves a curve by an eighth of its bend, less with the square of the steps.
int CountSteps(double bend, double tolerance) {
    constexpr double kMost = 1 << 20;
    const double steps = std::sqrt(bend / (8 * tolerance));
    return steps > 1 ? static_cast<int>(std::ceil(std::min(steps, kMost))) : 1;
}

}  // namespace

double FbxCountSamples(const FbxPatchDirection& direction, int step) {
    return double(direction.count) * std::max(step, 1);
}

double FbxCountSamples(const FbxNurbsDirection& direction, int step) {
    int intervals = 0;
    for (std::size_t i = 1; i < direction.knots.size(); ++i)
        intervals += direction.knots[i - 1] < direction.knots[i];
    return double(intervals) * std::max(step, 1) + 1;
}

double FbxCountSurfaceVertices(const FbxGeometry& geometry) {
    const auto count = [](const auto& surface) {
        const auto &u = surface.u, &v = surface.v;
        return FbxCountSamples(u, u.step) * FbxCountSamples(v, v.step);
    };
    if (const FbxPatch* patch = geometry.As<FbxPatch>()) return count(*patch);
    if (const FbxNurbs* nurbs = geometry.As<FbxNurbs>()) return count(*nurbs);
    const FbxNurbsSurface* const surface = geometry.As<FbxNurbsSurface>();
    return surface ? count(*surface) : 0;
}

FbxSurfaceSteps FbxFindEnoughSteps(FbxSurfaceEvaluator& evaluator, FbxSurfaceSteps steps,
                                   std::span<const FbxVec4> controlPoints) {
    const int uSteps = std::max(steps.u, 1), vSteps = std::max(steps.v, 1);
    const int columns = evaluator.GetUVertexCount(), rows = evaluator.GetVVertexCount();
    Vector<FbxVec4> grid(evaluator.GetVertexCount()), normals(grid.size());
    evaluator.Evaluate(controlPoints, grid, normals);

    FbxVec4 low = grid[0], high = grid[0];
    double uBend = 0, vBend = 0, twist = 0;
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column) {
            const FbxVec4* const point = &grid[row * columns + column];
            low = {std::min(low.x, point->x), std::min(low.y, point->y), std::min(low.z, point->z), 0};
            high = {std::max(high.x, point->x), std::max(high.y, point->y), std::max(high.z, point->z), 0};
            const auto bendAlong = [&](int stride) { return Bend(point[-stride], *point, point[stride]); };
            // Where steps meet at a control point, the grid has a vertex in any case.
            const bool hasRight = column + 1 < columns, hasNext = row + 1 < rows;
            if (hasRight && column % uSteps != 0) uBend = std::max(uBend, bendAlong(1));
            if (hasNext && row % vSteps != 0) vBend = std::max(vBend, bendAlong(columns));
            if (hasRight && hasNext) {
                const FbxVec4 below = point[columns + 1].Difference(point[columns]);
                twist = std::max(twist, below.Difference(point[1].Difference(point[0])).Length3());
            }
        }
    }
    // Both directions share the tolerance, and a twist counts for both.
    const double tolerance = high.Difference(low).Length3() / 1000 / 2;
    twist *= uSteps * vSteps;
    return {CountSteps(uBend * uSteps * uSteps + twist, tolerance),
            CountSteps(vBend * vSteps * vSteps + twist, tolerance)};
}

}  // namespace fbxkit
