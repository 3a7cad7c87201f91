#include "fbxkit/triangulation/polygon_cutter.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <numeric>
#include <random>
#include <set>
#include <vector>

#include "fbxkit/geometry/polygon_normal.h"

namespace fbxkit {
namespace {

std::vector<int> Cut(const std::vector<FbxVec4>& points, const std::vector<int>& polygon) {
    std::vector<int> triangles(3 * FbxPolygonCutter::TriangleCount(polygon.size()));
    FbxPolygonCutter().Cut(points, polygon, triangles);
    return triangles;
}

std::vector<int> Cut(const std::vector<FbxVec4>& points) {
    std::vector<int> polygon(points.size());
    std::iota(polygon.begin(), polygon.end(), 0);
    return Cut(points, polygon);
}

TEST(PolygonCutter, KeepsTheSideThatAPolygonShows) {
    // A flat letter L, in each direction that its front can face.
    const double letter[6][2] = {{0, 0}, {3, 0}, {3, 1}, {1, 1}, {1, 3}, {0, 3}};
    const FbxVec4 axes[] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}};
    for (int i = 0; i < 6; ++i) {
        SCOPED_TRACE(i);
        const FbxVec4 right = axes[i % 3], up = axes[(i + (i < 3 ? 1 : 2)) % 3];
        const FbxVec4 front = right.Cross3(up);
        std::vector<FbxVec4> points;
        for (const auto& [x, y] : letter) points.push_back(right.Scaled(x).Sum(up.Scaled(y)));

        const std::vector<int> triangles = Cut(points);
        ASSERT_EQ(triangles.size(), 12u);
        double area = 0;
        for (std::size_t t = 0; t < triangles.size(); t += 3) {
            const FbxVec4& a = points[triangles[t]];
            const FbxVec4 normal =
                points[triangles[t + 1]].Difference(a).Cross3(points[triangles[t + 2]].Difference(a));
            EXPECT_GT(normal.Dot3(front), 0);
            area += normal.Dot3(front) / 2;
        }
        EXPECT_DOUBLE_EQ(area, 5);
    }
}

TEST(PolygonCutter, CutsPolygonsThatCrossThemselvesInAZigzag) {
    const std::vector<std::vector<int>> zigzags = {
        {0, 1, 2, 2, 3, 0},
        {0, 1, 2, 2, 3, 0, 0, 3, 4},
        {0, 1, 2, 2, 3, 0, 0, 3, 5, 3, 4, 5},
        {0, 1, 2, 2, 3, 0, 0, 3, 6, 3, 4, 6, 6, 4, 5},
    };
    const std::vector<FbxVec4> crossing = {{0, 0, 0, 1}, {4, 4, 0, 1}, {4, 0, 0, 1}, {0, 3, 0, 1},
                                           {6, 1, 0, 1}, {1, 9, 0, 1}, {-3, 2, 0, 1}};
    for (const std::vector<int>& zigzag : zigzags)
        EXPECT_EQ(Cut({crossing.begin(), crossing.begin() + zigzag.size() / 3 + 2}), zigzag);
}

/// Whatever the order of the triangles and the corner at which each starts.
std::set<std::vector<int>> Sorted(std::vector<int> corners) {
    std::set<std::vector<int>> triangles;
    for (auto first = corners.begin(); first != corners.end(); first += 3) {
        std::rotate(first, std::min_element(first, first + 3), first + 3);
        triangles.emplace(first, first + 3);
    }
    return triangles;
}

TEST(PolygonCutter, FindsTheTrianglesOfQuadsThatTheTriangulatorWould) {
    std::mt19937 random(7);
    std::uniform_real_distribution<double> anywhere(0, 1);
    std::uniform_int_distribution<int> onGrid(0, 3);  // with corners on one line or circle
    FbxPolygonTriangulator triangulator;
    for (int i = 0; i < 20000; ++i) {
        std::vector<FbxVec4> points;
        std::vector<FbxVec2> flat;
        for (int corner = 0; corner < 4; ++corner) {
            flat.emplace_back(i % 2 ? onGrid(random) : anywhere(random),
                              i % 2 ? onGrid(random) : anywhere(random));
            points.emplace_back(flat.back().x, flat.back().y, 0, 1);
        }
        const bool isCounterClockwise = FbxComputePolygonNormal(points, std::vector{0, 1, 2, 3}).z > 1e-9;
        if (!isCounterClockwise) continue;
        std::vector<int> expected(6);
        if (!triangulator.TriangulatePolygon(flat, expected)) expected = {0, 1, 2, 2, 3, 0};
        ASSERT_EQ(Sorted(Cut(points)), Sorted(expected)) << i;
    }
}

TEST(PolygonCutter, GivesTwoTrianglesLessThanCornersWhateverComes) {
    const std::vector<FbxVec4> bent = {{0, 0, 0, 1}, {1, 0, 1, 1}, {1, 1, -1, 1}, {0, 1, 2, 1}};
    const struct {
        const char* name;
        std::vector<int> polygon;
        std::size_t triangles;
    } cases[] = {
        {"triangle", {2, 1, 0}, 1},
        {"bent", {0, 1, 2, 3}, 2},
        {"no such points", {0, -1, 1, 77, 2}, 3},
        {"line", {0, 1}, 0},
        {"one point", {1, 1, 1, 1, 1, 1}, 4},
    };
    for (const auto& [name, polygon, count] : cases) {
        SCOPED_TRACE(name);
        const std::vector<int> triangles = Cut(bent, polygon);
        ASSERT_EQ(triangles.size(), 3 * count);
        for (std::size_t corner = 0; count > 0 && corner < polygon.size(); ++corner)
            EXPECT_NE(std::ranges::find(triangles, static_cast<int>(corner)), triangles.end()) << corner;
    }
}

}  // namespace
}  // namespace fbxkit
