#include <gtest/gtest.h>

#include "fbxkit/mathematics/dual_quaternion.h"
#include "fbxkit/mathematics/quaternion.h"
#include "fbxkit/mathematics/transform_matrix.h"

namespace fbxkit {
namespace {

const double kHalfRoot = std::sqrt(0.5);

::testing::AssertionResult Near(const FbxQuat& a, const FbxQuat& b, double tolerance = 1e-15) {
    if (CompareDoublesWithin({a.AsDoubles(), 4}, {b.AsDoubles(), 4}, tolerance) == 0) {
        return ::testing::AssertionSuccess();
    }
    return ::testing::AssertionFailure()
           << "(" << a.x << ", " << a.y << ", " << a.z << ", " << a.w << ") not (" << b.x << ", " << b.y
           << ", " << b.z << ", " << b.w << ")";
}

TEST(Quaternion, FromAxisAndAngle) {
    EXPECT_TRUE(Near({FbxVec4(0, 0, 1, 0), 90}, {0, 0, kHalfRoot, kHalfRoot}));
    EXPECT_TRUE(Near({FbxVec4(0, 0, 2, 0), 90}, {0, 0, 0.894427190999916, 0.447213595499958}));
}

TEST(Quaternion, ProductAppliesTheRightSideFirst) {
    const FbxQuat aboutX({1, 0, 0, 0}, 90), aboutZ({0, 0, 1, 0}, 90);
    FbxTransformMatrix expected;
    expected.SetRotationPartEuler({90, 0, 90, 0});
    FbxTransformMatrix m;
    m.SetRotationPartQuat(aboutZ.Product(aboutX));
    EXPECT_EQ(m.CompareWithin(expected, 1e-15), 0);
}

TEST(Quaternion, NormalizingNothingGivesZero) {
    FbxQuat q(0, 0, 0, 1e-17);
    q.Normalize();
    EXPECT_TRUE(Near(q, {0, 0, 0, 0}));
    q.Set(0, 3, 0, 4);
    q.Normalize();
    EXPECT_TRUE(Near(q, {0, 0.6, 0, 0.8}));
}

TEST(Quaternion, SlerpTakesTheShorterArc) {
    const FbxQuat identity, halfTurn(0, 0, 1, 0), quarterTurn(0, 0, kHalfRoot, kHalfRoot);
    EXPECT_TRUE(Near(identity.Slerp(halfTurn, 0.5), quarterTurn));
    const FbxQuat eighthTurn({0, 0, 1, 0}, 45);
    EXPECT_TRUE(Near(identity.Slerp(quarterTurn, 0.5), eighthTurn));
    EXPECT_TRUE(Near(identity.Slerp(quarterTurn.Negated(), 0.5), eighthTurn));

    const FbxQuat close({0, 0, 1, 0}, 0.05);
    EXPECT_TRUE(Near(identity.Slerp(close, 0.25), identity.Scaled(0.75).Sum(close.Scaled(0.25)), 0));
}

TEST(Quaternion, SlerpBetweenOppositesStaysARotation) {
    EXPECT_TRUE(Near(FbxQuat(1, 0, 0, 0).Slerp({-1, 0, 0, 0}, 0.5), {0, 1, 0, 0}));
    EXPECT_TRUE(Near(FbxQuat().Slerp({0, 0, 0, -1}, 0.3), {0, 0, 0, -1}));

    const FbxQuat q(0.5, -0.5, 0.1, 0.7);
    EXPECT_TRUE(Near(q.Slerp(q.Negated(), 0), q));
    EXPECT_TRUE(Near(q.Slerp(q.Negated(), 1), q.Negated()));
    for (const double fraction : {0.25, 0.5, 0.75}) {
        EXPECT_NEAR(q.Slerp(q.Negated(), fraction).Length(), 1, 1e-15);
    }
}

TEST(Quaternion, TurnsOneVectorTowardsAnother) {
    FbxTransformMatrix m;
    m.SetRotationPartQuat(FbxQuat::FromTwoVectors({2, 0, 0, 0}, {0, 3, 3, 0}));
    const FbxVec4 turned = m.TransformPoint({1, 0, 0, 1});
    EXPECT_TRUE(turned.IsEqual3({0, kHalfRoot, kHalfRoot, 0}));
}

TEST(DualQuaternion, MovesPointsRigidly) {
    const FbxDualQuat moved(FbxQuat(), {1, 2, 3, 0});
    EXPECT_TRUE(Near(moved.dual, {0.5, 1, 1.5, 0}));
    EXPECT_TRUE(moved.TransformPoint({}).IsEqual3({1, 2, 3, 1}));
    EXPECT_TRUE(FbxDualQuat().TransformPoint({4, 5, 6, 0}).IsEqual3({4, 5, 6, 1}));

    const FbxVec4 corner =
        FbxDualQuat({0, 0, kHalfRoot, kHalfRoot}, {10, 0, 0, 0}).TransformPoint({1, 0, 0, 1});
    EXPECT_NEAR(corner.x, 10, 1e-12);
    EXPECT_NEAR(corner.y, 1, 1e-12);
    EXPECT_EQ(corner.w, 1);
}

TEST(DualQuaternion, BlendOfEqualMotionsIsThatMotion) {
    const FbxDualQuat bone(FbxQuat({0, 0.6, 0.8, 0}, 70), {1, 2, 3, 0});
    FbxDualQuat blend = bone;
    for (int i = 0; i < 3; ++i) blend.AddInPlace(bone);
    blend.Normalize();
    EXPECT_TRUE(Near(blend.real, bone.real));
    EXPECT_TRUE(Near(blend.dual, bone.dual));

    blend.SubtractInPlace(blend);
    blend.dual = {1, 2, 3, 4};
    blend.Normalize();
    EXPECT_TRUE(Near(blend.dual, {1, 2, 3, 4}));
}

}  // namespace
}  // namespace fbxkit
