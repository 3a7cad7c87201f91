#include <algorithm>
#include <utility>

#include "fbxkit/geometry/mesh.h"

namespace fbxkit {
namespace {

/// Calls visit(polygonVertex, smallerControlPoint, largerControlPoint) for every side of the polygons that
/// joins two control points.
template <class Visit>
void VisitSides(const FbxPolygonArray& polygons, int controlPointCount, Visit&& visit) {
    const auto isPoint = [=](std::int32_t corner) { return corner >= 0 && corner < controlPointCount; };
    std::int32_t polygonVertex = 0;
    for (int p = 0; p < polygons.GetCount(); ++p) {
        const auto corners = polygons.GetPolygon(p);
        for (std::size_t i = 0; i < corners.size(); ++i, ++polygonVertex) {
            const std::int32_t start = corners[i], end = corners[i + 1 == corners.size() ? 0 : i + 1];
            if (start != end && isPoint(start) && isPoint(end))
                visit(polygonVertex, std::min(start, end), std::max(start, end));
        }
    }
}

}  // namespace

/// For each polygon vertex, the first one at which a side with the same ends starts; -1 where none does.
///
/// Sides are grouped by their smaller control point and sorted within the groups, which are small: points
/// that are near in a mesh are near in memory, so this is faster than a hash table of all sides.
Vector<std::int32_t> FbxMesh::FindFirstCornersOfSides() const {
    Vector<std::int32_t> groupEnds(static_cast<std::size_t>(GetControlPointsCount()) + 1);
    VisitSides(polygons, GetControlPointsCount(),
               [&](std::int32_t, std::int32_t smaller, std::int32_t) { ++groupEnds[smaller + 1]; });
    for (std::size_t i = 1; i < groupEnds.size(); ++i) groupEnds[i] += groupEnds[i - 1];

    struct Side {
        std::int32_t largerPoint;
        std::int32_t polygonVertex;
        auto operator<=>(const Side&) const = default;
    };
    Vector<Side> sides(groupEnds.back());
    VisitSides(polygons, GetControlPointsCount(),
               [&](std::int32_t polygonVertex, std::int32_t smaller, std::int32_t larger) {
                   const std::int32_t place = groupEnds[smaller]++;
                   sides[place] = {larger, polygonVertex};
               });

    Vector<std::int32_t> firstCorners(GetPolygonVertexCount(), -1);
    auto group = sides.begin();
    for (const std::int32_t groupEnd : groupEnds) {
        const auto end = sides.begin() + groupEnd;
        std::sort(group, end);
        for (auto first = group; group != end; ++group) {
            if (group->largerPoint != first->largerPoint) first = group;
            firstCorners[group->polygonVertex] = first->polygonVertex;
        }
    }
    return firstCorners;
}

void FbxMesh::BuildMeshEdgeArray() {
    edges = FindFirstCornersOfSides();
    std::size_t count = 0;
    for (std::size_t i = 0; i < edges.size(); ++i) {
        if (edges[i] == static_cast<std::int32_t>(i)) edges[count++] = edges[i];
    }
    edges.resize(count);
    edges.shrink_to_fit();
}

bool FbxMesh::SetMeshEdges(Vector<std::int32_t>&& newEdges) {
    edges = std::move(newEdges);
    bool isValid = true;
    for (std::int32_t& edge : edges) {
        if (static_cast<std::uint32_t>(edge) < static_cast<std::uint32_t>(GetPolygonVertexCount())) continue;
        edge = 0;
        isValid = false;
    }
    return isValid;
}

void FbxMesh::GetMeshEdgeVertices(int edge, int& start, int& end) const {
    start = end = -1;
    if (edge < 0 || edge >= GetMeshEdgeCount()) return;
    const std::int32_t polygonVertex = edges[edge];
    if (polygonVertex < 0 || polygonVertex >= GetPolygonVertexCount()) return;
    const auto vertices = polygons.GetVertices();
    const auto polygonEnd = std::ranges::upper_bound(polygons.GetStarts(), polygonVertex);
    const std::int32_t next = polygonVertex + 1 == *polygonEnd ? polygonEnd[-1] : polygonVertex + 1;
    start = vertices[polygonVertex];
    end = vertices[next];
}

FbxEdgeAdjacency FbxMesh::ComputeEdgeAdjacency() {
    if (edges.empty()) BuildMeshEdgeArray();
    const Vector<std::int32_t> firstCorners = FindFirstCornersOfSides();
    Vector<std::int32_t> edgeOfCorner(firstCorners.size(), -1);
    for (int edge = GetMeshEdgeCount(); edge-- != 0;) {
        const auto corner = static_cast<std::uint32_t>(edges[edge]);
        if (corner < firstCorners.size() && firstCorners[corner] >= 0)
            edgeOfCorner[firstCorners[corner]] = edge;
    }
    Vector<std::int32_t> polygonOfCorner(firstCorners.size(), -1);
    for (int p = 0; p < CountPolygons(); ++p) {
        const std::size_t start = GetPolygonVertexStart(p);
        for (std::size_t corner = start; corner < start + polygons.GetPolygon(p).size(); ++corner) {
            // The first corner of a side comes before the others, so it still has what it was given above.
            const std::int32_t first = firstCorners[corner];
            edgeOfCorner[corner] = first < 0 ? -1 : edgeOfCorner[first];
            if (edgeOfCorner[corner] >= 0) polygonOfCorner[corner] = p;
        }
    }
    FbxEdgeAdjacency adjacency{{GetMeshEdgeCount(), edgeOfCorner}, {CountPolygons(), polygonOfCorner}};
    for (std::int32_t& item : adjacency.polygonsOfEdges.GetItems()) item = polygonOfCorner[item];
    for (std::int32_t& item : adjacency.edgesOfPolygons.GetItems()) item = edgeOfCorner[item];
    return adjacency;
}

}  // namespace fbxkit
