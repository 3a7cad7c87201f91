#include <gtest/gtest.h>

#include <random>

#include "fbxkit/mathematics/rotation_order.h"

namespace fbxkit {
namespace {

void ExpectVector(const FbxVec4& value, double x, double y, double z) {
    EXPECT_TRUE(value.IsEqual3({x, y, z, 0})) << value.x << ", " << value.y << ", " << value.z;
}

FbxVec4 RandomAngles(std::mt19937& random, double range) {
    std::uniform_real_distribution<double> angle(-range, range);
    return {angle(random), angle(random), angle(random), 0};
}

TEST(RotationOrder, AnglesAndMatricesConvertBothWays) {
    std::mt19937 random(5);
    for (int order = kEulerXYZ; order <= kSphericXYZ; ++order) {
        const FbxRotationOrderValue value(order);
        EXPECT_TRUE(value.AnglesToMatrix({}).IsIdentity(1e-15)) << order;
        for (int i = 0; i < 200; ++i) {
            const FbxVec4 angles = RandomAngles(random, 175);
            const FbxTransformMatrix matrix = value.AnglesToMatrix(angles);
            const FbxTransformMatrix again = value.AnglesToMatrix(value.MatrixToAngles(matrix));
            EXPECT_EQ(again.CompareWithin(matrix, 1e-9), 0)
                << order << ": " << angles.x << ", " << angles.y << ", " << angles.z;
        }
    }
}

TEST(RotationOrder, TurnsTheAxesInItsOrder) {
    const FbxVec4 x(1, 0, 0, 1), angles(0, 90, 90, 0);
    // Y first takes X to -Z, where Z leaves it; Z first takes it to Y, where Y leaves it.
    ExpectVector(FbxRotationOrderValue(kEulerXYZ).AnglesToMatrix(angles).TransformPoint(x), 0, 0, -1);
    ExpectVector(FbxRotationOrderValue(kEulerXZY).AnglesToMatrix(angles).TransformPoint(x), 0, 1, 0);
}

TEST(RotationOrder, SphericAnglesOfAHalfTurn) {
    FbxTransformMatrix halfTurn;
    halfTurn.rows[0].x = halfTurn.rows[1].y = -1;
    ExpectVector(FbxRotationOrderValue(kSphericXYZ).MatrixToAngles(halfTurn), 180, 180, 180);
}

TEST(RotationOrder, OnlyEulerOrdersWhereAskedFor) {
    FbxRotationOrderValue order;
    order.SetOrder(6);
    EXPECT_EQ(order.GetOrder(), 6);
    for (const int wrong : {6, -1, 77}) {
        order.SetEulerOrder(wrong);
        EXPECT_EQ(order.GetOrder(), 0);
    }
    // Whatever a file makes up must not lead outside the table of axes.
    EXPECT_TRUE(FbxRotationOrderValue(1234).AnglesToMatrix({0, 0, 0, 0}).IsIdentity(1e-15));
}

TEST(UnrolledAngles, StayCloseToThePrevious) {
    struct Case {
        FbxVec4 angles, previous, expected;
        bool turnsOver;
    };
    const Case cases[] = {
        {{0, 0, 0, 0}, {360, 0, 360, 0}, {360, 0, 360, 0}, false},
        {{190, 0, 0, 0}, {0, 0, 0, 0}, {-170, 0, 0, 0}, false},
        {{180, 170, 180, 0}, {0, 0, 0, 0}, {0, 10, 0, 0}, true},
    };
    for (const Case& unrolling : cases) {
        FbxVec4 angles = unrolling.angles;
        EXPECT_EQ(FbxUnrollEulerXYZ(angles, unrolling.previous), unrolling.turnsOver);
        ExpectVector(angles, unrolling.expected.x, unrolling.expected.y, unrolling.expected.z);
    }
    EXPECT_EQ(FbxClosestEquivalentAngle(10, 355), 370);
    EXPECT_EQ(FbxClosestEquivalentAngle(10, 190), 10);
    EXPECT_EQ(FbxWrapAngle360(-10), 350);
}

TEST(UnrolledAngles, AreTheSameRotation) {
    std::mt19937 random(6);
    for (int order = kEulerXYZ; order <= kSphericXYZ; ++order) {
        const FbxRotationOrderValue value(order);
        for (int i = 0; i < 200; ++i) {
            FbxVec4 angles = RandomAngles(random, 400);
            const int middle = order == kSphericXYZ ? 0 : FbxEulerOrderAxes[order][1];
            if (i % 2) angles[middle] = i % 4 == 1 ? 90 : -90;  // two axes turn about one line there
            const FbxTransformMatrix matrix = value.AnglesToMatrix(angles);
            value.UnrollToPrevious(angles, RandomAngles(random, 1000));
            EXPECT_EQ(value.AnglesToMatrix(angles).CompareWithin(matrix, 1e-9), 0) << order << ", " << i;
        }
    }
}

}  // namespace
}  // namespace fbxkit
