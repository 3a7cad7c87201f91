#pragma once

#include <span>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/point_grid.h"
#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

/// Finds the corners of triangles that can be one vertex: those on one control point with equal texture
/// coordinates and nearly equal normals. The first of them gives the vertex its values.
class FbxCornerWelder {
public:
    /// How far the components of two normals may lie apart.
    static constexpr double kNormalTolerance = 1e-5;

    struct Corner {
        double normal[3];
        double uv[2];
        std::int32_t point;
        std::int32_t next;  // the next corner to compare, of the same point; -1 for none
    };

    /// Starts a mesh with this many control points. The memory of the mesh before is used again.
    void Begin(std::size_t pointCount);
    /// Answers the number of the corner's vertex: that of the first corner that can be one vertex with it, or
    /// else a new number. Numbers count from 0.
    std::int32_t Add(std::int32_t point, const FbxVec4& normal, const FbxVec2& uv);

    /// One corner for each number.
    std::span<const Corner> GetCorners() const { return corners; }
    /// The place of each number when all are sorted by their control points. After this call, only Begin may
    /// follow.
    std::span<const std::int32_t> SortByPoint();

private:
    std::int32_t AddToCrowd(const Corner& corner);
    std::int32_t Append(const Corner& corner);

    Vector<std::int32_t> firstCorners;  // the number of the first corner of each control point; -1 for none
    Vector<Corner> corners;
    FbxPointGrid crowds{kNormalTolerance};  // the normals of those that aren't compared one by one
    Vector<std::int32_t> places;
};

}  // namespace fbxkit
