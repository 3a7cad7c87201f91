#pragma once

#include <span>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

class FbxLoadBudget;
struct FbxEdgeAdjacency;

/// Turns smooth (not 0) and hard (0) edges into smoothing groups: a set of bits for each polygon. Polygons
/// that share a smooth edge share a bit, polygons on both sides of a hard edge don't. A polygon without
/// smooth edges has no bit.
///
/// Empty when 32 bits are too few, or when the load can't afford a mesh where very many polygons meet at an
/// edge.
Vector<std::int32_t> FbxComputeSmoothingGroups(const FbxEdgeAdjacency& adjacency,
                                               std::span<const std::int32_t> edgeSmoothing,
                                               FbxLoadBudget& load);

}  // namespace fbxkit
