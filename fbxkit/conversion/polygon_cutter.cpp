#include "fbxkit/conversion/polygon_cutter.h"

#include <array>
#include <cmath>
#include <limits>

namespace fbxkit {
namespace {

/// Newell's method: right also for polygons that aren't flat.
FbxVec4 PolygonNormal(std::span<const FbxVec3> corners) {
    FbxVec4 normal;
    const FbxVec3* p = &corners.back();
    for (const FbxVec3& q : corners) {
        normal.x += (p->z + q.z) * (p->y - q.y);
        normal.y += (p->x + q.x) * (p->z - q.z);
        normal.z += (p->x - q.x) * (p->y + q.y);
        p = &q;
    }
    normal.Normalize3();
    return normal;
}

enum class Axis { kX, kY, kZ };

Axis MainAxis(const FbxVec4& normal) {
    auto isLonger = [](double a, double b) {
        return std::abs(a) - std::abs(b) > std::numeric_limits<double>::epsilon();
    };
    const auto [x, y, z, w] = normal;
    if (isLonger(z, y) && isLonger(z, x)) return Axis::kZ;
    if (isLonger(y, x) && isLonger(y, z)) return Axis::kY;
    if (isLonger(x, y) && isLonger(x, z)) return Axis::kX;
    return isLonger(z, y) ? Axis::kZ : isLonger(x, z) ? Axis::kX : Axis::kY;
}

/// Drops the main axis of the normal. One of the others is turned round where that is needed for a polygon
/// that runs counter-clockwise about its normal to do so in the plane.
void Project(std::span<const FbxVec3> corners, std::span<FbxVec2> projected) {
    const FbxVec4 normal = PolygonNormal(corners);
    auto projectAll = [&](auto&& project) {
        for (std::size_t i = 0; i < corners.size(); ++i) projected[i] = project(corners[i]);
    };
    switch (MainAxis(normal)) {
        case Axis::kX: {
            const double turn = normal.x > 0 ? 1 : -1;
            return projectAll([turn](const FbxVec3& p) { return FbxVec2(turn * p.y, p.z); });
        }
        case Axis::kY: {
            const double turn = normal.y < 0 ? 1 : -1;
            return projectAll([turn](const FbxVec3& p) { return FbxVec2(turn * p.x, p.z); });
        }
        case Axis::kZ: {
            const double turn = normal.z > 0 ? 1 : -1;
            return projectAll([turn](const FbxVec3& p) { return FbxVec2(p.x, turn * p.y); });
        }
    }
}

/// Triangles that lean on both ends of the polygon in turn.
void CutInZigzag(int cornerCount, std::span<int> triangles) {
    auto out = triangles.begin();
    auto write = [&](int a, int b, int c) {
        for (const int corner : {a, b, c}) *out++ = corner;
    };
    write(0, 1, 2);
    int from = 2, next = 3, start = 0, end = cornerCount - 1;
    while (out != triangles.end()) {
        write(from, next, start);
        if (out == triangles.end()) return;
        write(start, next, end);
        from = next++;
        start = end--;
    }
}

}  // namespace

void FbxPolygonCutter::Cut(std::span<const FbxVec4> controlPoints, std::span<const int> polygon,
                           std::span<int> triangles) {
    if (polygon.size() < 3) return;
    if (polygon.size() == 3) {
        std::copy_n(std::array{0, 1, 2}.begin(), 3, triangles.begin());
        return;
    }
    corners.clear();
    for (const int index : polygon) {
        const bool exists = static_cast<std::size_t>(index) < controlPoints.size();
        corners.push_back(
            exists ? FbxVec3{controlPoints[index].x, controlPoints[index].y, controlPoints[index].z}
                   : FbxVec3{});
    }
    projected.resize(corners.size());
    Project(corners, projected);
    if (!triangulator.TriangulatePolygon(projected, triangles))
        CutInZigzag(static_cast<int>(polygon.size()), triangles);
}

}  // namespace fbxkit
