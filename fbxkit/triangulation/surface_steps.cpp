#include "fbxkit/triangulation/surface_steps.h"

#include <algorithm>
#include <cmath>

#include "fbxkit/geometry/nurbs.h"
#include "fbxkit/geometry/patch.h"
#include "fbxkit/triangulation/patch_evaluator.h"

namespace fbxkit {
namespace {

int GetOrder(const FbxPatchDirection& /*direction*/) {
    return 4;
}
int GetOrder(const FbxNurbsDirection& direction) {
    return direction.order;
}

// The number of intervals in which a direction makes its steps

int CountIntervals(const FbxPatchDirection& direction) {
    const FbxPatchBasis& basis = FbxGetPatchBasis(direction.type);
    return basis.CountWindows(direction.count, direction.isClosed) * basis.stride;
}

int CountIntervals(const FbxNurbsDirection& direction) {
    const bool isOpen = direction.type == FbxNurbsDirection::kOpen;
    const std::int64_t end = std::int64_t{direction.count} + (isOpen ? 1 : direction.order);
    int intervals = 0;
    for (std::int64_t i = std::max(direction.order, 1); i < std::min(end, std::ssize(direction.knots)); ++i)
        intervals += direction.knots[i - 1] < direction.knots[i];
    return intervals;
}

/// What the vertices take, and the samples along both directions: a few numbers in a file can ask for very
/// many.
template <class Surface>
double GetCost(const Surface& surface, double power) {
    double vertices = 1, sampleBytes = 0;
    for (const auto* direction : {&surface.u, &surface.v}) {
        const int steps = std::max(FbxReduceSteps(direction->step, power), 1);
        const double samples = 1.0 * CountIntervals(*direction) * steps + 1;
        vertices *= samples;
        sampleBytes += samples * GetOrder(*direction) * GetOrder(*direction);
    }
    const double unfolded = std::max(vertices - surface.GetControlPointsCount(), 0.0);
    return sampleBytes + kBytesPerSurfaceVertex * unfolded;
}

}  // namespace

int FbxReduceSteps(int steps, double power) {
    return steps > 1 && power < 1 ? static_cast<int>(std::ceil(std::pow(steps, power))) : steps;
}

double FbxFindStepPower(std::span<FbxGeometry* const> geometries, std::int64_t affordableBytes) {
    constexpr std::int64_t kMostVertices = 1 << 23;  // also of the largest files
    // The rest of the scene needs something too.
    const std::int64_t most = std::min(affordableBytes / 5 * 4, kMostVertices * kBytesPerSurfaceVertex);
    const auto isAffordable = [&](double power) {
        std::int64_t left = most;
        for (const FbxGeometry* geometry : geometries) {
            left -= FbxGetSurfaceCost(*geometry, power);
            if (left < 0) return false;
        }
        return true;
    };
    if (isAffordable(1)) return 1;
    double power = 0;
    for (double more = 0.5; more > 0.001; more /= 2)
        if (isAffordable(power + more)) power += more;
    return power;
}

std::int64_t FbxGetSurfaceCost(const FbxGeometry& geometry, double power) {
    double cost = 0;
    const auto* const patch = geometry.As<FbxPatch>();
    const auto* const nurbs = geometry.As<FbxNurbs>();
    const auto* const surface = geometry.As<FbxNurbsSurface>();
    if (patch) cost = GetCost(*patch, power);
    if (nurbs && nurbs->IsValid()) cost = GetCost(*nurbs, power);
    if (surface && surface->IsValid()) cost = GetCost(*surface, power);
    return static_cast<std::int64_t>(std::min(cost, 1e18));  // more than any load can afford
}

}  // namespace fbxkit
