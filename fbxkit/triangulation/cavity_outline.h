#pragma once

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/mathematics/vectors.h"
#include "fbxkit/triangulation/plane_geometry.h"
#include "fbxkit/triangulation/work_budget.h"

namespace fbxkit {

/// The corners of a hole in a triangulation, counter-clockwise, with the search that fills it.
class FbxCavityOutline {
public:
    void Clear();
    void Append(const FbxVec2& corner);

    /// The corner between two others that makes a triangle with them whose circle holds no further corner
    /// between them; the later one of several on one circle. -1 when the budget is spent.
    int FindApex(int low, int high, FbxWorkBudget& budget) const;

private:
    Vector<FbxVec2> corners;
    Vector<FbxPlaneBox> boxes;  // around each run of corners
};

}  // namespace fbxkit
