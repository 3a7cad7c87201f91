#pragma once

#include <array>

#include "fbxkit/triangulation/surface_evaluator.h"

namespace fbxkit {

/// How the control points along a direction of a patch mix: each window of `order` of them makes a curve.
struct FbxPatchBasis {
    /// The weight of a control point at t, from 0 to 1 within the window: the factors of t^3, t^2, t and 1.
    using Polynomial = std::array<double, 4>;

    int order;   // 1 to 4
    int stride;  // from one window to the next
    std::array<Polynomial, 4> polynomials;

    /// The number of windows along a direction; 0 for too few control points or a basis that makes no sense.
    int CountWindows(int controlCount, bool isClosed) const;
};
/// A basis whose curves run through their control points, in wider bends with more tension. 1 gives the usual
/// curves, those of FbxPatchDirection::kCardinal.
constexpr FbxPatchBasis FbxCardinalBasis(double tension) {
    const double half = tension / 2;
    return {4,
            1,
            {{{-half, tension, -half, 0},
              {2 - half, half - 3, 0, 1},
              {half - 2, 3 - tension, half, 0},
              {half, -half, 0, 0}}}};
}

/// The basis of a type of patch, one of FbxPatchDirection.
const FbxPatchBasis& FbxGetPatchBasis(int type);

/// The samples along a direction of a patch, `step` for each interval between control points. `type` is one
/// of FbxPatchDirection. No samples when there are too few control points or far too many steps; 0 steps
/// count as 1.
FbxDirectionSamples FbxSamplePatchDirection(int type, int controlCount, int step, bool isClosed);
/// The samples along a direction of a patch whose control points mix in a way of the caller's own. No samples
/// for a basis with an impossible order or stride.
FbxDirectionSamples FbxSamplePatchDirection(const FbxPatchBasis& basis, int controlCount, int step,
                                            bool isClosed);

}  // namespace fbxkit
