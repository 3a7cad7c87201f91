#pragma once

#include <span>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/mathematics/vectors.h"
#include "fbxkit/triangulation/work_budget.h"

namespace fbxkit {

/// Clips the corners that repeat a neighbour, and the tips of ways that lead straight back, until at least
/// three are left. Writes the triangles of the clipped corners, which have no area, and the corners that are
/// left. Returns the number of indices written to `triangles`.
int FbxClipFlatCorners(std::span<const FbxVec2> points, Vector<int>& kept, std::span<int> triangles);

/// Cuts a polygon with an area above 0 whose sides and corners may touch each other in any way.
///
/// Writes three corners for each triangle. True when the triangles cover the polygon, but for errors as small
/// as rounding makes them; false when it crosses itself.
bool FbxClipEars(std::span<const FbxVec2> points, std::span<int> triangles, FbxWorkBudget& budget);

}  // namespace fbxkit
