#pragma once

#include <span>

#include "fbxkit/triangulation/surface_evaluator.h"

namespace fbxkit {

class FbxGeometry;
struct FbxNurbsDirection;
struct FbxPatchDirection;

/// How fine the grid of a surface is: the steps between two control points. 0 counts as 1.
struct FbxSurfaceSteps {
    int u, v;
};

// How much surfaces ask for. The numbers can be a little too high.

double FbxCountSamples(const FbxPatchDirection& direction, int step);
double FbxCountSamples(const FbxNurbsDirection& direction, int step);
/// 0 for geometry that is no surface.
double FbxCountSurfaceVertices(const FbxGeometry& geometry);

/// The fewest steps with which a surface keeps its shape: its triangles then stay within a thousandth of
/// its size. The evaluator has some steps already, best four, which show how the surface bends.
FbxSurfaceSteps FbxFindEnoughSteps(FbxSurfaceEvaluator& evaluator, FbxSurfaceSteps steps,
                                   std::span<const FbxVec4> controlPoints);

}  // namespace fbxkit
