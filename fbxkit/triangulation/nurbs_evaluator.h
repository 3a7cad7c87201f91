#pragma once

#include "fbxkit/triangulation/surface_evaluator.h"

namespace fbxkit {

/// The samples along a direction of a NURBS surface, `step` for each interval between different knots.
///
/// An open direction has as many knots as control points plus `order`. A closed one goes on for another
/// `order` - 1 knots; those that are missing repeat the first ones. There are no samples when the knots are
/// too few, fall or are all the same, and for far too many steps; 0 steps count as 1.
FbxDirectionSamples FbxSampleNurbsDirection(int order, int controlCount, std::span<const double> knots,
                                            int step, bool isClosed);

}  // namespace fbxkit
