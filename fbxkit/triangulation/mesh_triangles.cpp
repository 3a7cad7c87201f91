#include "fbxkit/triangulation/mesh_triangles.h"

#include <algorithm>

#include "fbxkit/geometry/mesh.h"

namespace fbxkit {

bool FbxMeshTriangles::CanCut(const FbxMesh& mesh) {
    return mesh.IsTriangleMesh() || (mesh.GetControlPointsCount() > 0 && !mesh.HasBadPolygons());
}

bool FbxMeshTriangles::Cut(const FbxMesh& mesh, Pattern pattern) {
    const bool areCornersValid = mesh.HasValidCorners();
    const bool canCut = CanCut(mesh);
    const std::span<const std::int32_t> starts = mesh.GetPolygonStarts();
    const auto isWanted = [&](int polygon, std::size_t size) {
        const auto isPoint = [&](std::int32_t corner) {
            return static_cast<std::uint32_t>(corner) <
                   static_cast<std::uint32_t>(mesh.GetControlPointsCount());
        };
        return (canCut || size == 3 || !mesh.IsBadPolygon(polygon)) &&
               (areCornersValid || std::ranges::all_of(mesh.GetPolygons().GetPolygon(polygon), isPoint));
    };
    const auto visitPolygons = [&](auto&& visit) {
        for (std::size_t polygon = 0; polygon + 1 < starts.size(); ++polygon) {
            const std::size_t size = starts[polygon + 1] - starts[polygon];
            if (isWanted(static_cast<int>(polygon), size)) visit(polygon, size);
        }
    };
    std::size_t count = 0;  // or fewer, where corners repeat
    visitPolygons([&](std::size_t, std::size_t size) { count += FbxPolygonCutter::TriangleCount(size); });
    corners.resize(3 * count);
    polygons.resize(count);

    std::int32_t* cornersOfPolygon = corners.data();
    std::int32_t* triangle = polygons.data();
    bool isAffordable = true;
    visitPolygons([&](std::size_t polygon, std::size_t size) {
        const std::int32_t start = starts[polygon];
        std::span<const std::int32_t> points = mesh.GetPolygonVertices().subspan(start, size);
        const bool repeatsCorners = size > 3 && FbxCountPolygonSides(points) != size;
        if (repeatsCorners) {
            FindOutline(points);
            points = outlinePoints;
        }
        const std::size_t triangleCount = FbxPolygonCutter::TriangleCount(points.size());
        const std::span triangles(cornersOfPolygon, 3 * triangleCount);
        if (pattern == Pattern::kZigzag) {
            FbxPolygonCutter::CutInZigzag(points.size(), triangles);
        } else if (!cutter.Cut(mesh.GetControlPoints(), points, triangles)) {
            isAffordable = false;
            return;
        }
        if (repeatsCorners)
            for (std::int32_t& corner : triangles) corner = outline[corner];
        for (std::int32_t& corner : triangles) corner += start;
        cornersOfPolygon += triangles.size();
        triangle = std::fill_n(triangle, triangleCount, static_cast<std::int32_t>(polygon));
    });
    corners.resize(cornersOfPolygon - corners.data());
    polygons.resize(triangle - polygons.data());
    return canCut && isAffordable;
}

void FbxMeshTriangles::FindOutline(std::span<const std::int32_t> polygon) {
    outline.clear();
    outlinePoints.clear();
    std::int32_t previous = polygon.back();
    for (std::size_t corner = 0; corner < polygon.size(); ++corner) {
        if (polygon[corner] == previous) continue;
        previous = polygon[corner];
        outline.push_back(static_cast<std::int32_t>(corner));
        outlinePoints.push_back(previous);
    }
}

}  // namespace fbxkit
