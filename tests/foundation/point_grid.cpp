#include "fbxkit/foundation/point_grid.h"

#include <gtest/gtest.h>

#include <limits>
#include <random>

namespace fbxkit {
namespace {

/// Points that lie closely around cell borders, against a search through all of them.
TEST(PointGrid, FindsTheFirstEqualPoint) {
    constexpr std::size_t kPointCount = 2000;
    constexpr double kTolerance = kComponentTolerance;
    FbxPointGrid grid(kTolerance);
    std::vector<FbxVec4> points;
    std::mt19937 random(1);
    const auto coordinate = [&] { return kTolerance * (static_cast<double>(random() % 120) / 7 - 8); };
    std::size_t foundCount = 0;
    while (points.size() < kPointCount) {
        const FbxVec4 point(coordinate(), coordinate(), coordinate(), 1);
        std::int32_t expected = -1;
        for (std::size_t i = 0; i < points.size() && expected < 0; ++i) {
            if (points[i].IsEqual3(point)) expected = static_cast<std::int32_t>(i);
        }
        ASSERT_EQ(grid.Find(point, [&](std::int32_t i) { return points[i].IsEqual3(point); }), expected);
        foundCount += expected >= 0;
        grid.Add(point, static_cast<std::int32_t>(points.size()));
        points.push_back(point);
    }
    EXPECT_GT(foundCount, kPointCount / 10);
    EXPECT_LT(foundCount, kPointCount * 9 / 10);
}

TEST(PointGrid, KeepsKeysApartAndForgets) {
    const auto any = [](std::int32_t) { return true; };
    const FbxVec4 point(1, 2, 3, 1);
    FbxPointGrid grid(1e-6);
    grid.Add(point, 5, FbxPointGrid::MixKey(1, 0.0));
    EXPECT_EQ(grid.Find(point, any, FbxPointGrid::MixKey(1, -0.0)), 5);
    EXPECT_EQ(grid.Find(point, any, FbxPointGrid::MixKey(2, 0.0)), -1);
    grid.Clear();
    EXPECT_EQ(grid.Find(point, any, FbxPointGrid::MixKey(1, 0.0)), -1);

    const FbxVec4 farOut(std::numeric_limits<double>::max(), 0, 0, 1);
    grid.Add(farOut, 0);
    EXPECT_EQ(grid.Find(farOut, any), -1) << "all points out there would meet in one cell";
}

}  // namespace
}  // namespace fbxkit
