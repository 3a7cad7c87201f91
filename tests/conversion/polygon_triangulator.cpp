#include "fbxkit/triangulation/polygon_triangulator.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <numeric>
#include <random>
#include <string>
#include <vector>

#include "fbxkit/registration/kit.h"
#include "tests/support/spent_load.h"

namespace fbxkit {
namespace {

using Polygon = std::vector<FbxVec2>;

double DoubledArea(const FbxVec2& a, const FbxVec2& b, const FbxVec2& c) {
    return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
}

double DoubledArea(const Polygon& polygon) {
    double sum = 0;
    for (std::size_t i = 2; i < polygon.size(); ++i)
        sum += DoubledArea(polygon[0], polygon[i - 1], polygon[i]);
    return sum;
}

/// A triangle turned the wrong way would make up for one that covers too much, so both are looked at.
void ExpectCovers(const Polygon& polygon, std::span<const int> triangles) {
    ASSERT_EQ(triangles.size(), 3 * (polygon.size() - 2));
    const double whole = DoubledArea(polygon);
    double sum = 0, least = 0;
    for (std::size_t i = 0; i < triangles.size(); i += 3) {
        const double area =
            DoubledArea(polygon[triangles[i]], polygon[triangles[i + 1]], polygon[triangles[i + 2]]);
        sum += area;
        least = std::min(least, area);
    }
    EXPECT_NEAR(sum, whole, 1e-9 * whole);
    EXPECT_GE(least, -1e-12 * whole);
}

std::vector<int> Cut(FbxPolygonTriangulator& triangulator, const Polygon& polygon) {
    std::vector<int> triangles(3 * (polygon.size() - 2));
    if (!triangulator.TriangulatePolygon(polygon, triangles)) triangles.clear();
    return triangles;
}

/// Corners in every direction around the origin, each at its own distance.
template <class Distance>
Polygon Star(int corners, Distance&& distance) {
    Polygon polygon;
    for (int i = 0; i < corners; ++i) {
        const double angle = 2 * std::numbers::pi * i / corners;
        const double radius = distance(i);
        polygon.emplace_back(radius * std::cos(angle), radius * std::sin(angle));
    }
    return polygon;
}

Polygon Sawtooth(int teeth) {
    Polygon polygon = {{0, -1}, {2.0 * teeth, -1}};
    for (int i = teeth; i > 0; --i) {
        polygon.emplace_back(2 * i, 0);
        polygon.emplace_back(2 * i - 1, 1000);
    }
    return polygon;
}

Polygon Scaled(Polygon polygon, double factor) {
    for (FbxVec2& corner : polygon) corner = {corner.x * factor, corner.y * factor};
    return polygon;
}

TEST(PolygonTriangulator, CoversEveryKindOfPolygon) {
    const Polygon letter = {{0, 0}, {3, 0}, {3, 1}, {1, 1}, {1, 3}, {0, 3}};
    const Polygon spikes = Star(40, [](int i) { return i % 2 ? 1 : 0.1; });
    const struct {
        const char* name;
        Polygon polygon;
    } cases[] = {
        {"triangle", {{0, 0}, {1, 0}, {0, 1}}},
        {"square", {{0, 0}, {1, 0}, {1, 1}, {0, 1}}},
        {"arrow", {{0, 0}, {4, 2}, {0, 4}, {1, 2}}},
        {"letter", letter},
        {"spikes", spikes},
        {"spikes of a hundredth of a millimetre", Scaled(spikes, 1e-6)},
        {"spikes as large as a planet", Scaled(spikes, 1e9)},
        {"corners on straight sides", {{0, 0}, {1, 0}, {2, 0}, {2, 1}, {2, 2}, {1, 2}, {0, 2}, {0, 1}}},
        {"triangle with a corner on a side", {{0, 0}, {1, 0}, {3, 0}, {0, 3}}},
        {"repeated corner", {{0, 0}, {2, 0}, {2, 0}, {2, 2}, {0, 2}}},
        {"repeated first corner", {{0, 0}, {2, 0}, {2, 2}, {0, 2}, {0, 0}}},
        {"triangle with a repeated corner", {{0, 0}, {2, 0}, {2, 2}, {2, 2}}},
        {"hole behind a bridge",
         {{0, 0}, {4, 0}, {4, 4}, {0, 4}, {0, 0}, {1, 1}, {1, 3}, {3, 3}, {3, 1}, {1, 1}}},
        {"way out and back", {{0, 0}, {4, 0}, {4, 4}, {2, 4}, {2, 6}, {2, 4}, {0, 4}}},
        {"way back along a side", {{3, 2}, {7, 2}, {5, 2}, {7, 5}, {-1, -1}}},
        {"way back across a corner", {{7, 3}, {5, 9}, {6, 6}, {4, 1}, {1, -1}}},
        {"way back a hair beside a side", {{0, 0}, {4, 0}, {4 - 1e-14, 9}, {4, 3}, {0, 4}}},
        {"corner that touches a side", {{0, 0}, {4, 0}, {4, 4}, {2, 0}, {0, 4}}},
        {"petals around a corner",
         {{0, 0}, {4, -1}, {4, 1}, {0, 0}, {1, 4}, {-1, 4}, {0, 0}, {-4, 1}, {-4, -1}}},
        {"hole that touches a corner", {{0, 0}, {4, 0}, {4, 4}, {0, 4}, {0, 0}, {1, 2}, {2, 1}}},
        {"hole that touches a bridge",
         {{0, 0}, {9, 0}, {9, 9}, {0, 9}, {0, 3}, {4, 3}, {4, 5}, {6, 3}, {4, 3}, {2, 1}, {4, 3}, {0, 3}}},
        {"bridge whose sides cross by a hair",
         {{0, -2}, {9, -2}, {0, 7}, {0, 0}, {2, -1e-9}, {4, 0}, {5, 1}, {5, -1}, {4, 0}, {3, 1e-9}, {0, 0}}},
        {"squares that share a corner", {{0, 0}, {2, 0}, {2, 2}, {4, 2}, {4, 4}, {2, 4}, {2, 2}, {0, 2}}},
    };
    FbxPolygonTriangulator triangulator;
    for (const auto& [name, polygon] : cases) {
        SCOPED_TRACE(name);
        for (std::size_t start = 0; start < polygon.size(); ++start) {
            Polygon turned = polygon;
            std::rotate(turned.begin(), turned.begin() + start, turned.end());
            ExpectCovers(turned, Cut(triangulator, turned));
        }
    }
}

TEST(PolygonTriangulator, TellsPolygonsItCannotCover) {
    FbxPolygonTriangulator triangulator;
    EXPECT_TRUE(Cut(triangulator, {{0, 0}, {2, 2}, {2, 0}, {0, 1}}).empty()) << "crosses itself";
    EXPECT_TRUE(Cut(triangulator, {{0, 0}, {0, 1}, {1, 1}, {1, 0}}).empty()) << "clockwise";
    EXPECT_TRUE(Cut(triangulator, {{0, 0}, {1, 0}, {2, 0}, {3, 0}}).empty()) << "no area";
    const double nan = std::nan("");
    EXPECT_TRUE(Cut(triangulator, {{0, 0}, {1, 0}, {nan, nan}, {0, 1}, {1, 3}}).empty()) << "not a number";
}

TEST(PolygonTriangulator, CutsTheSameWhenItRemembersACourse) {
    std::mt19937 random(7);
    std::uniform_real_distribution<double> anywhere(0.05, 1);
    FbxPolygonTriangulator remembering;
    for (int i = 0; i < 4000; ++i) {
        const int corners = 4 + i % 3;
        // Every other one regular: there the circles hold all corners and rounding decides.
        const double turn = anywhere(random);
        Polygon polygon = Star(corners, [&](int) { return i % 2 ? anywhere(random) : turn; });
        std::vector<int> loop(corners + 1);
        std::iota(loop.begin(), loop.end() - 1, 0);
        const int loopSize = corners + 1;
        Vector<int> expected;
        FbxPolygonTriangulator fresh;
        if (!fresh.Triangulate(polygon, corners, loop, {&loopSize, 1}, true, expected)) continue;
        ASSERT_EQ(Cut(remembering, polygon), std::vector<int>(expected.begin(), expected.end())) << i;
    }
}

TEST(PolygonTriangulator, CutsAHundredThousandCorners) {
    constexpr int kCorners = 100'000;
    std::mt19937 random(7);
    std::uniform_real_distribution<double> anywhere(0.2, 1);
    FbxPolygonTriangulator triangulator;
    for (const Polygon& polygon :
         {Star(kCorners, [](int) { return 1; }), Star(kCorners, [&](int) { return anywhere(random); }),
          Sawtooth(kCorners / 2)})
        ExpectCovers(polygon, Cut(triangulator, polygon));
}

/// A wall with windows in rows. Bridges lead from its left side through each row and back.
Polygon Wall(int columns, int rows) {
    const double width = 4 * columns + 2;
    Polygon wall = {{0, 0}, {width, 0}, {width, 4.0 * rows + 2}, {0, 4.0 * rows + 2}};
    for (int row = rows - 1; row >= 0; --row) {
        const double y = 4 * row + 2;
        wall.emplace_back(0, y);
        for (double x = 2; x < width - 2; x += 4)
            wall.insert(wall.end(), {{x, y}, {x, y + 1}, {x + 2, y + 1}, {x + 2, y}});
        for (double x = width - 4; x > 0; x -= 4) {
            if (x < width - 4) wall.emplace_back(x + 2, y);
            wall.insert(wall.end(), {{x + 2, y - 1}, {x, y - 1}, {x, y}});
        }
        wall.emplace_back(0, y);
    }
    return wall;
}

Polygon Tilted(Polygon polygon) {
    for (FbxVec2& corner : polygon)
        corner = {0.8 * corner.x - 0.6 * corner.y, 0.6 * corner.x + 0.8 * corner.y};
    return polygon;
}

Polygon Bowl(int corners) {
    Polygon polygon;
    for (int i = 0; i < corners; ++i) {
        const double x = 2.0 * i / corners - 1;
        polygon.emplace_back(x, x * x);
    }
    return polygon;
}

/// A room with teeth in the floor and the ceiling, and slits between them that reach in from a side.
Polygon Slits(int count) {
    Polygon room = {{0, 0}};
    for (int i = 0; i < count; ++i) room.emplace_back(400 + 200.0 * i / count, 10 + i % 2);
    room.insert(room.end(), {{1000, 0}, {1000, 1000}});
    for (int i = count; i > 0; --i) room.emplace_back(400 + 200.0 * i / count, 990 - i % 2);
    room.emplace_back(0, 1000);
    for (int i = count; i > 0; --i) {
        const double y = 100 + 800.0 * i / count;
        room.insert(room.end(), {{0, y + 400.0 / count}, {900, y}});
    }
    return room;
}

TEST(PolygonTriangulator, CutsLongOutlinesForLoadsThatCanHardlyPay) {
    const auto manager = FbxCreateKitManager();
    const test::SpentLoad load(*manager, 10'000'000);
    FbxPolygonTriangulator triangulator(&manager->GetService<FbxLoadBudget>());
    const struct {
        const char* name;
        Polygon polygon;
    } cases[] = {
        {"wall with windows", Wall(50, 50)},
        {"saw", Tilted(Sawtooth(20'000))},
        {"bowl", Bowl(40'000)},
        {"slits", Slits(5000)},
    };
    for (const auto& [name, polygon] : cases) {
        SCOPED_TRACE(name);
        ExpectCovers(polygon, Cut(triangulator, polygon));
    }
}

TEST(PolygonTriangulator, LeavesPolygonsThatTakeLongToLoadsThatCanAffordThem) {
    const Polygon slits = Slits(490);  // too few corners for the ways that long outlines go
    const auto manager = FbxCreateKitManager();
    FbxPolygonTriangulator triangulator(&manager->GetService<FbxLoadBudget>());
    ExpectCovers(slits, Cut(triangulator, slits));
    const test::SpentLoad load(*manager);
    EXPECT_TRUE(Cut(triangulator, slits).empty());
    EXPECT_TRUE(triangulator.IsTooExpensive());
    ExpectCovers(Wall(1, 1), Cut(triangulator, Wall(1, 1)));
    EXPECT_FALSE(triangulator.IsTooExpensive());
}

TEST(PolygonTriangulator, PaysForMorePolygonsThanTheFileCanHold) {
    const Polygon star = Star(1000, [](int i) { return 1 + i % 3; });
    const auto manager = FbxCreateKitManager();
    auto& load = manager->GetService<FbxLoadBudget>();
    const FbxLoadBudget::Scope file(*manager, 20'000);
    load.Spend(load.GetLeft(), "");
    FbxPolygonTriangulator triangulator(&load);
    int count = 0;
    while (count < 1000 && !Cut(triangulator, star).empty()) ++count;
    EXPECT_GT(count, 2);
    EXPECT_LT(count, 100);
    EXPECT_TRUE(triangulator.IsTooExpensive());
    EXPECT_TRUE(Cut(triangulator, star).empty()) << "each further one";
}

struct Loops {
    std::vector<int> indices;
    std::vector<int> sizes;
};

Vector<int> Triangulate(const Polygon& points, const Loops& loops, bool counterClockwise = true) {
    FbxPolygonTriangulator triangulator;
    Vector<int> triangles = {99};
    const bool isDone = triangulator.Triangulate(points, static_cast<int>(points.size()), loops.indices,
                                                 loops.sizes, counterClockwise, triangles);
    EXPECT_EQ(isDone, !triangles.empty());
    return triangles;
}

TEST(PolygonTriangulator, LeavesOutWhatInnerLoopsEnclose) {
    const Polygon points = {{0, 0}, {6, 0}, {6, 6}, {0, 6}, {2, 2}, {2, 4}, {4, 4}, {4, 2}};
    const Vector<int> triangles = Triangulate(points, {{0, 1, 2, 3, 0, 4, 5, 6, 7, 4}, {5, 5}});
    ASSERT_EQ(triangles.size(), 24u);
    double area = 0;
    for (std::size_t i = 0; i < triangles.size(); i += 3)
        area += DoubledArea(points[triangles[i]], points[triangles[i + 1]], points[triangles[i + 2]]) / 2;
    EXPECT_DOUBLE_EQ(area, 36 - 4);
}

TEST(PolygonTriangulator, FollowsTheSenseOfItsLoops) {
    const Polygon clockwise = {{0, 0}, {0, 3}, {1, 3}, {1, 1}, {3, 1}, {3, 0}};
    const Loops loop = {{0, 1, 2, 3, 4, 5, 0}, {7}};
    const Vector<int> triangles = Triangulate(clockwise, loop, false);
    ASSERT_EQ(triangles.size(), 12u);
    for (std::size_t i = 0; i < triangles.size(); i += 3)
        EXPECT_LT(
            DoubledArea(clockwise[triangles[i]], clockwise[triangles[i + 1]], clockwise[triangles[i + 2]]),
            0);

    EXPECT_TRUE(Triangulate({{0, 0}, {0, 1}, {1, 1}, {1, 0}}, {{0, 1, 2, 3, 0}, {5}}).empty());
    EXPECT_EQ(Triangulate({{0, 0}, {0, 1}, {1, 0}}, {}), (Vector<int>{0, 1, 2}))
        << "three points aren't looked at";
}

TEST(PolygonTriangulator, KeepsSidesOfOpenLoopsWithoutRemovingAnything) {
    // The better diagonal joins 1 and 3; the open loop demands the other one.
    const Polygon points = {{0, 0}, {5, -1}, {10, 0}, {5, 1}};
    const Vector<int> triangles = Triangulate(points, {{0, 2}, {2}});
    ASSERT_EQ(triangles.size(), 6u);
    for (std::size_t i = 0; i < triangles.size(); i += 3) {
        const std::span<const int> triangle(&triangles[i], 3);
        EXPECT_NE(std::ranges::find(triangle, 0), triangle.end());
        EXPECT_NE(std::ranges::find(triangle, 2), triangle.end());
    }
}

}  // namespace
}  // namespace fbxkit
