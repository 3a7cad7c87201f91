#pragma once

#include <cstddef>
#include <span>

#include "fbxkit/mathematics/vectors.h"
#include "fbxkit/triangulation/polygon_triangulator.h"

namespace fbxkit {

/// Cuts the polygons of a mesh into triangles, each of n corners into exactly n - 2.
///
/// Keep one for a whole mesh: it reuses its memory and remembers how earlier polygons were cut.
class FbxPolygonCutter {
public:
    /// The load, if there is one, pays for polygons that take long.
    explicit FbxPolygonCutter(FbxLoadBudget* load = nullptr) : triangulator(load) {}

    static constexpr std::size_t TriangleCount(std::size_t cornerCount) {
        return cornerCount < 3 ? 0 : cornerCount - 2;
    }

    /// Cuts one polygon. `polygon` holds the control point of each corner; `triangles` gets three positions
    /// in the polygon for each triangle, and has room for just these.
    ///
    /// The cut follows the polygon's projection along the main axis of its normal. A polygon that crosses
    /// itself there gets a fixed zigzag. A control point that doesn't exist counts as the origin.
    ///
    /// False, with `triangles` of no use, when the load can't afford the polygon.
    bool Cut(std::span<const FbxVec4> controlPoints, std::span<const int> polygon, std::span<int> triangles);

    /// Cuts a polygon without a look at its shape: the triangles lean on both ends of the polygon in turn.
    static void CutInZigzag(std::size_t cornerCount, std::span<int> triangles);

private:
    FbxPolygonTriangulator triangulator;
    Vector<FbxVec2> projected;
};

}  // namespace fbxkit
