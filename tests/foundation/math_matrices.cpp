#include <gtest/gtest.h>

#include <type_traits>

#include "fbxkit/mathematics/matrix4.h"
#include "fbxkit/mathematics/transform_matrix.h"

namespace fbxkit {
namespace {

static_assert(std::is_trivially_copyable_v<FbxTransformMatrix> && sizeof(FbxTransformMatrix) == 128);
static_assert(std::is_trivially_copyable_v<FbxMatrix4> && sizeof(FbxMatrix4) == 128);

constexpr FbxVec4 kOne(1, 1, 1, 0);

::testing::AssertionResult Near(const FbxVec4& a, const FbxVec4& b, double tolerance = 1e-9) {
    if (CompareDoublesWithin({a.AsDoubles(), 4}, {b.AsDoubles(), 4}, tolerance) == 0) {
        return ::testing::AssertionSuccess();
    }
    return ::testing::AssertionFailure()
           << "(" << a.x << ", " << a.y << ", " << a.z << ", " << a.w << ") not (" << b.x << ", " << b.y
           << ", " << b.z << ", " << b.w << ")";
}

// The turn about one axis, by the right-hand rule for row vectors.
FbxTransformMatrix Turn(int axis, double degrees) {
    const double angle = degrees * kRadiansPerDegree;
    const int next = (axis + 1) % 3, last = (axis + 2) % 3;
    FbxTransformMatrix m;
    m.rows[next][next] = m.rows[last][last] = std::cos(angle);
    m.rows[next][last] = std::sin(angle);
    m.rows[last][next] = -std::sin(angle);
    return m;
}

TEST(TransformMatrix, EulerAnglesComeBackInEveryOrder) {
    const FbxVec4 triples[] = {{10, 20, 30, 0}, {-170, 89, 100, 0}, {179, -80, -179, 0}, {0, -45, 0, 0}};
    for (int order = 0; order < 6; ++order) {
        for (const FbxVec4& angles : triples) {
            SCOPED_TRACE(::testing::Message() << "order " << order << ", first angle " << angles.x);
            const auto [first, second, third] = FbxEulerOrderAxes[order];
            FbxTransformMatrix m(kOne, kOne, kOne);
            m.SetRotationPartEulerOrdered(angles, order);
            const FbxTransformMatrix expected =
                Turn(third, angles.z).Product(Turn(second, angles.y)).Product(Turn(first, angles.x));
            EXPECT_EQ(m.CompareWithin(expected, 1e-15), 0);
            EXPECT_TRUE(Near(m.RotationPartToEulerOrdered(order), angles));
        }
    }
}

TEST(TransformMatrix, UnknownOrderCountsAsXYZ) {
    for (const int order : {-1, 6}) {
        FbxTransformMatrix m({5, 5, 5, 0}, {}, kOne), expected;
        m.SetRotationPartEulerOrdered({10, 20, 30, 0}, order);
        expected.SetRotationPartEuler({10, 20, 30, 0});
        EXPECT_EQ(m.CompareWithin(expected, 1e-15), 0);
        EXPECT_TRUE(Near(m.RotationPartToEulerOrdered(order), {10, 20, 30, 0}));
    }
}

TEST(TransformMatrix, GimbalLockFoldsTheThirdAngleIntoTheFirst) {
    FbxTransformMatrix m;
    m.SetRotationPartEuler({30, 90, 20, 0});
    EXPECT_TRUE(Near(m.RotationPartToEuler(), {10, 90, 0, 0}));
}

TEST(TransformMatrix, ProductAppliesTheArgumentFirst) {
    const FbxTransformMatrix move({10, 0, 0, 0}, {}, kOne), grow({}, {}, {2, 2, 2, 0});
    const FbxVec4 point(1, 0, 0, 1);
    EXPECT_TRUE(Near(move.Product(grow).TransformPoint(point), {12, 0, 0, 1}));
    EXPECT_TRUE(Near(grow.Product(move).TransformPoint(point), {22, 0, 0, 1}));
    EXPECT_TRUE(Near(move.TransformPoint({1, 2, 3, 0}), {11, 2, 3, 0}));

    FbxTransformMatrix twice = move;
    twice.MultiplyInPlace(twice);
    EXPECT_TRUE(Near(twice.GetTranslation(), {20, 0, 0, 0}));
}

TEST(TransformMatrix, InverseUndoesScalingRotationAndTranslation) {
    const FbxTransformMatrix m({1, -2, 3, 0}, {10, 20, 30, 0}, {2, -3, 0.5, 0});
    EXPECT_EQ(m.Product(m.Inverted()).CompareWithin({}, 1e-14), 0);
    EXPECT_EQ(m.Inverted().Product(m).CompareWithin({}, 1e-14), 0);
    EXPECT_TRUE(FbxTransformMatrix({1, 2, 3, 0}, {}, {1, 0, 1, 0}).Inverted().IsIdentity(0));
}

TEST(TransformMatrix, TinyScalingHasAnInverseOfItsOwn) {
    const FbxVec4 millimetersInKilometers(1e-6, 1e-6, 1e-6, 0);
    const FbxTransformMatrix m({}, {}, millimetersInKilometers);
    EXPECT_TRUE(m.Product(FbxInverseScaling(millimetersInKilometers)).IsIdentity(1e-12));
    EXPECT_EQ(FbxMatrix4(m).Product(FbxMatrix4(m).Inverse()).CompareWithin({}, 1e-12), 0);
    EXPECT_TRUE(Near(FbxInverseScaling({2, 0, 4, 0}).GetScaling(), {0.5, 1, 0.25, 0}));
}

TEST(TransformMatrix, TakesApartWhatItComposed) {
    const FbxVec4 translation(1, 2, 3, 0), rotation(10, 20, 30, 0), scaling(2, 3, 4, 0);
    FbxTransformMatrix m;
    m.SetScalingKeep(scaling);
    m.SetRotationEulerKeep(rotation);
    m.SetTranslationKeep(translation);
    EXPECT_EQ(m.CompareWithin({translation, rotation, scaling}, 1e-14), 0);
    EXPECT_TRUE(Near(m.GetTranslation(), translation));
    EXPECT_TRUE(Near(m.GetRotationEuler(), rotation));
    EXPECT_TRUE(Near(m.GetScaling(), scaling));
    EXPECT_TRUE(Near(FbxQuatToEulerDegrees(m.GetRotationQuat()), rotation));

    FbxTransformMatrix byQuaternion = m;
    byQuaternion.SetRotationQuatKeep(m.GetRotationQuat().Scaled(3));
    EXPECT_EQ(m.CompareWithin(byQuaternion, 1e-14), 0);
}

TEST(TransformMatrix, MirrorIsThreeNegativeScalingsAndAHalfTurn) {
    const FbxTransformMatrix mirror({}, {}, {-1, 1, 1, 0});
    EXPECT_TRUE(Near(mirror.GetScaling(), {-1, -1, -1, 0}));
    EXPECT_TRUE(Near(mirror.GetRotationEuler(), {180, 0, 0, 0}));
    const FbxTransformMatrix again({}, mirror.GetRotationEuler(), mirror.GetScaling());
    EXPECT_EQ(again.CompareWithin(mirror, 1e-15), 0);
}

// An object hidden by a zero scaling would otherwise come back as NaN for good.
TEST(TransformMatrix, ZeroScalingKeepsTheRotationFinite) {
    const FbxVec4 rotation(10, 20, 30, 0);
    for (const FbxVec4& scaling : {FbxVec4(0, 2, 2, 0), FbxVec4(2, 0, 2, 0), FbxVec4(2, 2, 0, 0)}) {
        EXPECT_TRUE(Near(FbxTransformMatrix({}, rotation, scaling).GetRotationEuler(), rotation));
    }
    FbxTransformMatrix hidden({1, 2, 3, 0}, rotation, {});
    hidden.SetScalingKeep(kOne);
    EXPECT_TRUE(hidden.IsEqual({{1, 2, 3, 0}, {}, kOne}));
    EXPECT_EQ(hidden.rows[0].x, 1);
}

// Each diagonal element in turn is the largest, and the trace is negative.
TEST(TransformMatrix, HalfTurnsSurviveTheQuaternion) {
    for (const FbxVec4& rotation : {FbxVec4(170, 5, 5, 0), FbxVec4(5, 170, 5, 0), FbxVec4(5, 5, 170, 0)}) {
        FbxTransformMatrix m, again;
        m.SetRotationPartEuler(rotation);
        again.SetRotationPartQuat(m.RotationPartToQuat());
        EXPECT_EQ(m.CompareWithin(again, 1e-14), 0);
    }
}

TEST(TransformMatrix, InterpolatesByTheShorterWay) {
    const FbxTransformMatrix from({5, 0, 0, 0}, {0, 0, 170, 0}, {2, 2, 2, 0}), to({}, {0, 0, -170, 0}, kOne);
    EXPECT_TRUE(from.InterpolateRotation(to, 0.25).IsEqual({{}, {0, 0, 175, 0}, kOne}));
    // These half turns are almost the same, yet their quaternions come out opposite.
    FbxTransformMatrix a, b;
    a.SetRotationPartQuat({1.0001, -1, 0, 0});
    b.SetRotationPartQuat({1, -1.0001, 0, 0});
    ASSERT_LT(a.GetRotationQuat().Dot(b.GetRotationQuat()), -0.999999);
    EXPECT_EQ(a.InterpolateRotation(b, 0.5).CompareWithin(a, 1e-3), 0);
}

TEST(TransformMatrix, ComparesWithinATolerance) {
    FbxTransformMatrix m;
    m.rows[1].x = 5e-7;
    EXPECT_TRUE(m.IsEqual({}));
    EXPECT_FALSE(m.IsIdentity(0));
    m.rows[1].x = 2e-6;
    EXPECT_TRUE(m.IsNotEqual({}));
    m.rows[1].x = -0.0;
    EXPECT_FALSE(m.IsIdentity(0));
    EXPECT_TRUE(m.IsIdentity(1e-15));
}

TEST(Matrix4, ProductAndInverseUseEveryColumn) {
    const FbxMatrix4 m(0, 2, 0, 1, 1, 0, 3, 0, 0, 5, 1, 2, 4, 0, 0, 1);
    EXPECT_EQ(m.Product(m.Inverse()).CompareWithin({}, 1e-12), 0);
    EXPECT_EQ(m.Inverse().Product(m).CompareWithin({}, 1e-12), 0);
    EXPECT_EQ(m.Transposed().rows[3].y, 0);
    EXPECT_EQ(m.Transposed().rows[3].z, 2);

    FbxMatrix4 singular = m;
    singular.rows[2] = {};
    EXPECT_EQ(singular.Inverse().CompareWithin({}, 0), 0);

    const FbxTransformMatrix move({10, 0, 0, 0}, {}, kOne), grow({}, {}, {2, 2, 2, 0});
    EXPECT_TRUE(FbxMatrix4(move).Product(grow).IsEqual(move.Product(grow)));
}

TEST(Matrix4, ProjectiveTransformDividesByW) {
    FbxMatrix4 m({4, 6, 8, 0}, {}, kOne);
    m.rows[3].w = 2;
    EXPECT_TRUE(Near(m.TransformPointProjective({1, 1, 1, 77}), {2.5, 3.5, 4.5, 1}));
}

TEST(Matrix4, LookAtPutsTheTargetOnMinusZ) {
    FbxMatrix4 view;
    view.SetLookAt({0, 0, 5, 1}, {0, 0, 0, 1}, {0, 1, 0, 0});
    EXPECT_TRUE(Near(view.TransformPointProjective({0, 0, 0, 1}), {0, 0, -5, 1}));
    EXPECT_TRUE(Near(view.TransformPointProjective({0, 0, 5, 1}), {0, 0, 0, 1}));

    view.SetLookAt({7, 0, 0, 1}, {2, 0, 0, 1}, {0, 1, 0, 0});
    EXPECT_TRUE(Near(view.TransformPointProjective({2, 1, 0, 1}), {0, 1, -5, 1}));
    EXPECT_TRUE(Near(view.TransformPointProjective({2, 0, -3, 1}), {3, 0, -5, 1}));
}

}  // namespace
}  // namespace fbxkit
