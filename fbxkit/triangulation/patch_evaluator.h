#pragma once

#include "fbxkit/triangulation/surface_evaluator.h"

namespace fbxkit {

/// The samples along a direction of a patch, `step` for each interval between control points. `type` is one
/// of FbxPatchDirection. No samples when there are too few control points or far too many steps; 0 steps
/// count as 1.
FbxDirectionSamples FbxSamplePatchDirection(int type, int controlCount, int step, bool isClosed);

}  // namespace fbxkit
