#pragma once

#include <span>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// The number of sides of a polygon that join two different control points. It can be less than the number of
/// corners: some exporters store triangles as quads that repeat a corner.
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
    /// Where each polygon starts among the corners, and one entry for the end: polygon p has the corners from
    /// starts[p] to before starts[p + 1].
    std::span<const std::int32_t> GetStarts() const;
    bool IsInside(int polygon) const { return polygon >= 0 && polygon < GetCount(); }

    /// The control points of a polygon's corners. The polygon must exist.
    std::span<const std::int32_t> GetPolygon(int polygon) const {
        const std::size_t start = starts[polygon];
        return {vertices.data() + start, starts[polygon + 1] - start};
    }
    /// The group of a polygon: a number that applications give it, or -1 for none. The polygon must exist.
    int GetGroup(int polygon) const { return groups.empty() ? -1 : groups[polygon]; }
    void SetGroup(int polygon, int group);

    // All polygons at once, in place of the present ones. The vectors are taken over.

    /// Takes corners in the layout of files: the last corner of each polygon is stored as its complement
    /// (~corner), a negative number.
    void AssignFileOrder(Vector<std::int32_t>&& corners);
    /// Takes polygons that all have the same number of corners, such as triangles. Corners left over at the
    /// end are dropped.
    void AssignUniform(Vector<std::int32_t>&& corners, int polygonSize);
    /// Takes corners, and starts as GetStarts answers them. False, and no polygons, when the starts don't
    /// rise from 0 to the number of corners.
    bool Assign(Vector<std::int32_t>&& corners, Vector<std::int32_t>&& polygonStarts);
    void Clear() { *this = {}; }

    // Polygon by polygon: Begin, then AddVertex for each corner.

    void Begin(int group = -1);
    /// Adds a corner to the last polygon, which must exist.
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
