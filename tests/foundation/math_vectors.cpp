#include <gtest/gtest.h>

#include <limits>

#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {
namespace {

constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();

void ExpectVector(const FbxVec4& v, double x, double y, double z, double w) {
    EXPECT_DOUBLE_EQ(v.x, x);
    EXPECT_DOUBLE_EQ(v.y, y);
    EXPECT_DOUBLE_EQ(v.z, z);
    EXPECT_DOUBLE_EQ(v.w, w);
}

TEST(Vectors, PointPlusDirectionIsAPoint) {
    const FbxVec4 point = FbxVec3{1, 2, 3};
    ExpectVector(point.Sum({1, 1, 1, 0}), 2, 3, 4, 1);
    ExpectVector(point.Difference({1, 1, 1, 1}), 0, 1, 2, 0);
    ExpectVector(point.Divided(2), 0.5, 1, 1.5, 0.5);
    ExpectVector(point.ComponentQuotient({2, 4, 6, 8}), 0.5, 0.5, 0.5, 0.125);
}

TEST(Vectors, GeometryIgnoresW) {
    EXPECT_EQ(FbxVec4(1, 2, 3, 50).Dot3({4, 5, 6, 70}), 32);
    EXPECT_EQ(FbxVec4(1, 2, 3, 50).Distance3({1, 5, 7, 0}), 5);
    ExpectVector(FbxVec4(1, 0, 0, 0).Cross3({0, 1, 0, 0}), 0, 0, 1, 1);

    FbxVec4 direction(3, 0, 4, 2), nothing(0, 0, 0, 7);
    direction.Normalize3();
    nothing.Normalize3();
    ExpectVector(direction, 0.6, 0, 0.8, 2);
    ExpectVector(nothing, 0, 0, 0, 7);
}

TEST(Vectors, ElementsLieInOrder) {
    FbxVec4 v(1, 2, 3, 4);
    v[2] = 30;
    EXPECT_EQ(v.z, 30);
    ExpectVector(FbxVec4(std::span<const double, 4>(v.AsDoubles(), 4)), 1, 2, 30, 4);
}

TEST(Vectors, ComparisonHasItsTolerance) {
    const FbxVec4 v(1, 2, 3, 0);
    EXPECT_TRUE(v.IsEqual3({1 + 1e-7, 2, 3, 99}));
    EXPECT_TRUE(v.IsNotEqual3({1 + 2e-6, 2, 3, 0}));
    EXPECT_TRUE(v.IsEqual3({kNaN, 2, 3, 0}));

    EXPECT_TRUE(FbxVec2(0.5, 0.5).IsNotEqual({0.5 + 1e-15, 0.5}));
    EXPECT_TRUE(FbxVec2(kNaN, 0).IsNotEqual({kNaN, 0}));
    EXPECT_FALSE(FbxVec2(0.5, 0.5).IsNotEqual({0.5, 0.5}));

    EXPECT_NE(FbxVec3CompareWithin({0, 0, 0.0}, {0, 0, -0.0}, 0), 0);
    EXPECT_EQ(FbxVec3CompareWithin({0, 0, 0.0}, {0, 0, -0.0}, 1e-9), 0);
    EXPECT_EQ(FbxVec3CompareWithin({1, 2, 3}, {1, 2, 3}, 0), 0);
    EXPECT_EQ(FbxVec3CompareWithin({1, 2, 3}, {1, 2, 3.1}, 1e-9), 1);
}

}  // namespace
}  // namespace fbxkit
