#include "fbxkit/triangulation/polygon_cutter.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "fbxkit/geometry/polygon_normal.h"
#include "fbxkit/triangulation/plane_geometry.h"

namespace fbxkit {
namespace {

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

/// Projects a polygon along the main axis of its normal. One of the other axes is turned round where that is
/// needed for a polygon that runs counter-clockwise about its normal to do so in the plane.
void Project(std::span<const FbxVec4> controlPoints, std::span<const int> polygon,
             std::span<FbxVec2> projected) {
    FbxVec4 normal = FbxComputePolygonNormal(controlPoints, polygon);
    normal.Normalize3();
    auto projectAll = [&](auto&& project) {
        std::ranges::transform(polygon, projected.begin(), [&](int index) {
            const bool exists = static_cast<std::size_t>(index) < controlPoints.size();
            return exists ? project(controlPoints[index]) : FbxVec2();
        });
    };
    switch (MainAxis(normal)) {
        case Axis::kX: {
            const double turn = normal.x > 0 ? 1 : -1;
            return projectAll([turn](const FbxVec4& p) { return FbxVec2(turn * p.y, p.z); });
        }
        case Axis::kY: {
            const double turn = normal.y < 0 ? 1 : -1;
            return projectAll([turn](const FbxVec4& p) { return FbxVec2(turn * p.x, p.z); });
        }
        case Axis::kZ: {
            const double turn = normal.z > 0 ? 1 : -1;
            return projectAll([turn](const FbxVec4& p) { return FbxVec2(p.x, turn * p.y); });
        }
    }
}

/// Cuts a polygon of four corners, as most are, by the right diagonal: from the dent if there is one, else
/// the one that the triangulator would choose. A quad that crosses itself gets the zigzag. False when three
/// corners are on a line.
bool CutQuad(std::span<const FbxVec2> corners, std::span<int> triangles) {
    const FbxVec2 &a = corners[0], &b = corners[1], &c = corners[2], &d = corners[3];
    const FbxVec2 ab = FbxMinus(b, a), bc = FbxMinus(c, b), cd = FbxMinus(d, c), da = FbxMinus(a, d);
    const double atA = FbxCross(da, ab), atB = FbxCross(ab, bc), atC = FbxCross(bc, cd),
                 atD = FbxCross(cd, da);
    for (const double turn : {atA, atB, atC, atD})
        if (!(turn < 0 || turn > 0)) return false;
    const bool hasDentAtAOrC = atA < 0 || atC < 0, hasDentAtBOrD = atB < 0 || atD < 0;
    const bool joinsAAndC = hasDentAtAOrC || (!hasDentAtBOrD && FbxIsDelaunayDiagonal(a, c, d, b));
    constexpr std::array kAcrossAC = {0, 1, 2, 2, 3, 0}, kAcrossBD = {0, 1, 3, 1, 2, 3};
    std::ranges::copy(joinsAAndC ? kAcrossAC : kAcrossBD, triangles.begin());
    return true;
}

}  // namespace

bool FbxPolygonCutter::Cut(std::span<const FbxVec4> controlPoints, std::span<const int> polygon,
                           std::span<int> triangles) {
    if (polygon.size() < 3) return true;
    if (polygon.size() == 3) {
        std::copy_n(std::array{0, 1, 2}.begin(), 3, triangles.begin());
        return true;
    }
    projected.resize(polygon.size());
    Project(controlPoints, polygon, projected);
    if (polygon.size() == 4 && CutQuad(projected, triangles)) return true;
    if (triangulator.TriangulatePolygon(projected, triangles)) return true;
    if (triangulator.IsTooExpensive()) return false;
    CutInZigzag(polygon.size(), triangles);
    return true;
}

void FbxPolygonCutter::CutInZigzag(std::size_t cornerCount, std::span<int> triangles) {
    auto out = triangles.begin();
    auto write = [&](int a, int b, int c) {
        for (const int corner : {a, b, c}) *out++ = corner;
    };
    write(0, 1, 2);
    int from = 2, next = 3, start = 0, end = static_cast<int>(cornerCount) - 1;
    while (out != triangles.end()) {
        write(from, next, start);
        if (out == triangles.end()) return;
        write(start, next, end);
        from = next++;
        start = end--;
    }
}

}  // namespace fbxkit
