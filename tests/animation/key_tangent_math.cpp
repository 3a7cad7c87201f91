#include "fbxkit/animation/key_tangent_math.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>

#include "fbxkit/foundation/time_value.h"

namespace fbxkit {
namespace {

using Math = FbxKeyTangentMath;

FbxNeighbourSlopes Slopes(std::array<std::int64_t, 3> seconds, std::array<float, 3> values) {
    for (std::int64_t& time : seconds) time *= kTicksPerSecond;
    return Math::NeighbourSlopes(seconds, values, 1);
}

TEST(KeyTangents, BlendTheNeighboursSlopes) {
    const FbxNeighbourSlopes slopes = Slopes({0, 1, 2}, {0, 1, 3});
    EXPECT_EQ(slopes.in, 1);
    EXPECT_EQ(slopes.out, 2);
    struct Case {
        double number, left, right;
    };
    for (const Case& c : {Case{0, 1.5, 1.5}, {100, 1, 2}, {-100, 2, 1}, {1000, -1003.5, 1006.5}}) {
        EXPECT_DOUBLE_EQ(Math::LeftDerivativeFromAuto(slopes, c.number), c.left) << c.number;
        EXPECT_DOUBLE_EQ(Math::RightDerivativeFromAuto(slopes, c.number), c.right) << c.number;
    }
    EXPECT_EQ(Math::ClampedAutoDerivative(slopes), 1.5);
    EXPECT_EQ(Math::ClampedAutoDerivative(Slopes({0, 1, 2}, {0, 1, 0})), 0);
}

TEST(KeyTangents, TreatANeighbourAtTheSameTimeAsMissing) {
    const FbxNeighbourSlopes slopes = Slopes({1, 1, 3}, {9, 1, 5});
    EXPECT_EQ(slopes.in, 2);
    EXPECT_EQ(slopes.out, 2);
    EXPECT_EQ(Math::ClampedAutoDerivative(slopes), 0);
    EXPECT_EQ(Slopes({1, 1, 1}, {9, 1, 5}).in, 0);
}

TEST(KeyTangents, ConvertToAutomaticNumbersAndBack) {
    for (const auto& values :
         {std::array{0.f, 1.f, 3.f}, {0.f, 3.f, 1.f}, {0.f, 2.f, 4.f}, {0.f, -50.f, 40.f}}) {
        const FbxNeighbourSlopes slopes = Slopes({0, 1, 2}, values);
        for (const double derivative : {-2000.0, -7.5, 0.0, 1.2, 2.0, 90.0, 3000.0}) {
            const double left = Math::AutoFromLeftDerivative(slopes, derivative);
            EXPECT_NEAR(Math::LeftDerivativeFromAuto(slopes, left), derivative, 1e-8);
            const double right = Math::AutoFromRightDerivative(slopes, derivative);
            EXPECT_NEAR(Math::RightDerivativeFromAuto(slopes, right), derivative, 1e-8);
        }
    }
    const FbxNeighbourSlopes even = Slopes({0, 1, 2}, {0, 2, 4});
    EXPECT_NEAR(Math::AutoFromLeftDerivative(even, 2), 0, 1e-9);
    EXPECT_NEAR(Math::AutoFromRightDerivative(even, 2), 0, 1e-9);
}

TEST(KeyTangents, ConvertToTensionContinuityAndBiasAndBack) {
    struct Case {
        std::array<float, 3> values;
        double left, right;
    };
    const Case cases[] = {
        {{0, 1, 2}, 0.5, 1.5}, {{0, 1, 2}, 1, 1}, {{0, 1, 2}, 3, 3}, {{0, 1, 4}, 1, 2.5}, {{5, 1, 4}, 2, 2},
    };
    for (const Case& c : cases) {
        const FbxNeighbourSlopes slopes = Slopes({0, 1, 2}, c.values);
        const auto [left, right] =
            Math::DerivativesFromTCB(slopes, Math::TCBFromDerivatives(slopes, {c.left, c.right}));
        EXPECT_NEAR(left, c.left, 1e-9);
        EXPECT_NEAR(right, c.right, 1e-9);
    }
    // These have no solution; the numbers must stay finite.
    for (const Case& c : {Case{{0, 0, 0}, 1, 2}, {{0, 1, 4}, 2, 1}, {{0, 1, 2}, 1, -1}}) {
        const FbxKeyTCB tcb = Math::TCBFromDerivatives(Slopes({0, 1, 2}, c.values), {c.left, c.right});
        EXPECT_TRUE(std::isfinite(tcb.tension + tcb.continuity + tcb.bias));
    }
}

}  // namespace
}  // namespace fbxkit
