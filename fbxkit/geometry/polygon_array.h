#pragma once

#include <span>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// The corners that differ from the one before, around the polygon. Exporters store triangles as quads that
/// repeat a corner.
inline std::size_t FbxCountPolygonSides(std::span<const std::int32_t> corners) {
    std::size_t count = 0;
    for (std::size_t i = 0; i < corners.size(); ++i)
        count += corners[i] != corners[i == 0 ? corners.size() - 1 : i - 1];
    return count;
}

/// Polygons in flat arrays: the control point of every corner, polygon after polygon, and where each polygon
/// starts among them. A corner is known by its place there, its "polygon vertex".
class FbxPolygonArray {
public:
    int GetCount() const { return starts.empty() ? 0 : static_cast<int>(starts.size()) - 1; }
    int GetVertexCount() const { return static_cast<int>(vertices.size()); }
    std::span<std::int32_t> GetVertices() { return vertices; }
    std::span<const std::int32_t> GetVertices() const { return vertices; }
    /// One more than there are polygons: polygon p has the corners from starts[p] to before starts[p + 1].
    std::span<const std::int32_t> GetStarts() const;
    bool IsInside(int polygon) const { return polygon >= 0 && polygon < GetCount(); }

    /// The corners of a polygon that exists.
    std::span<const std::int32_t> GetPolygon(int polygon) const {
        const std::size_t start = starts[static_cast<std::size_t>(polygon)];
        return {vertices.data() + start, starts[static_cast<std::size_t>(polygon) + 1] - start};
    }
    /// A number that applications give to polygons; -1 unless set.
    int GetGroup(int polygon) const {
        return groups.empty() ? -1 : groups[static_cast<std::size_t>(polygon)];
    }
    void SetGroup(int polygon, int group);

    // All polygons at once. These take the vectors over.

    /// As files have them: the last corner of each polygon is stored as its complement, a negative number.
    void AssignFileOrder(Vector<std::int32_t>&& corners);
    /// Polygons of one size, such as triangles. What is left over at the end is dropped.
    void AssignUniform(Vector<std::int32_t>&& corners, int polygonSize);
    /// False, and no polygons, when the starts don't go up from 0 to the number of corners.
    bool Assign(Vector<std::int32_t>&& corners, Vector<std::int32_t>&& polygonStarts);
    void Clear() { *this = {}; }

    // Polygon by polygon.

    void Begin(int group = -1);
    /// Another corner for the last polygon.
    void AddVertex(int controlPoint) {
        vertices.push_back(controlPoint);
        ++starts.back();
    }

private:
    Vector<std::int32_t> vertices;
    Vector<std::int32_t> starts;  // empty without polygons
    Vector<std::int32_t> groups;  // empty when all are -1
};

}  // namespace fbxkit
