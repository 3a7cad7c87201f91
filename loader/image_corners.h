#pragma once

#include <span>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

/// Finds the corners of triangles that can be one vertex: they lie on the same control point, their texture
/// coordinates are equal, and their normals nearly so. The first of them gives the vertex its values.
class FbxCornerWelder {
public:
    struct Corner {
        double normal[3];
        double uv[2];
        std::int32_t point;
        std::int32_t next;  // see Add
    };

    /// Forgets the mesh before and keeps its memory.
    void Begin(std::size_t pointCount);
    /// The number of the first corner that this one equals; a new number when there is none.
    std::int32_t Add(std::int32_t point, const FbxVec4& normal, const FbxVec2& uv);

    std::span<const Corner> GetCorners() const { return corners; }
    /// The place of each corner when all are sorted by their points. Ends the work on this mesh.
    std::span<const std::int32_t> SortByPoint();

private:
    std::int32_t AddToCrowd(const Corner& corner);
    std::int32_t Append(const Corner& corner);

    Vector<std::int32_t> firstCorners;  // of each control point; -1 for none
    Vector<Corner> corners;
    HashMap<std::uint64_t, std::int32_t> crowds;
    Vector<std::int32_t> places;
};

}  // namespace fbxkit
