#include "fbxkit/conversion/mesh_triangles.h"

#include <algorithm>

#include "fbxkit/geometry/mesh.h"

namespace fbxkit {

bool FbxMeshTriangles::Cut(const FbxMesh& mesh, Pattern pattern) {
    const bool canCut = mesh.IsTriangleMesh() || (mesh.GetControlPointsCount() > 0 && !mesh.HasBadPolygons());
    const std::span<const std::int32_t> starts = mesh.GetPolygonStarts();
    const auto visitPolygons = [&](auto&& visit) {
        for (std::size_t polygon = 0; polygon + 1 < starts.size(); ++polygon) {
            const std::size_t size = starts[polygon + 1] - starts[polygon];
            if (canCut || size == 3 || !mesh.IsBadPolygon(static_cast<int>(polygon))) visit(polygon, size);
        }
    };
    std::size_t count = 0;
    visitPolygons([&](std::size_t, std::size_t size) { count += FbxPolygonCutter::TriangleCount(size); });
    corners.resize(3 * count);
    polygons.resize(count);

    std::int32_t* cornersOfPolygon = corners.data();
    std::int32_t* triangle = polygons.data();
    visitPolygons([&](std::size_t polygon, std::size_t size) {
        const std::int32_t start = starts[polygon];
        const std::size_t triangleCount = FbxPolygonCutter::TriangleCount(size);
        const std::span triangles(cornersOfPolygon, 3 * triangleCount);
        if (pattern == Pattern::kZigzag) {
            FbxPolygonCutter::CutInZigzag(size, triangles);
        } else {
            cutter.Cut(mesh.GetControlPoints(), mesh.GetPolygonVertices().subspan(start, size), triangles);
        }
        for (std::int32_t& corner : triangles) corner += start;
        cornersOfPolygon += triangles.size();
        triangle = std::fill_n(triangle, triangleCount, static_cast<std::int32_t>(polygon));
    });
    return canCut;
}

}  // namespace fbxkit
