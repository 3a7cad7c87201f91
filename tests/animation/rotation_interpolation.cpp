#include "fbxkit/animation/rotation_interpolation.h"

#include <gtest/gtest.h>

#include <vector>

#include "fbxkit/animation/kf_curve.h"
#include "fbxkit/mathematics/rotation_order.h"

namespace fbxkit {
namespace {

using Interpolation = FbxRotationInterpolation;

constexpr Interpolation kWholeRotations[] = {Interpolation::kAlongTangents, Interpolation::kShortestArc,
                                             Interpolation::kSmooth, Interpolation::kSmoothOrConstant};

FbxTimeValue Seconds(double seconds) {
    return FbxTimeValue::FromSeconds(seconds);
}

/// Three curves with a key each second.
class Rotation {
public:
    explicit Rotation(const std::vector<FbxVec4>& keys, const FbxKeyTangents& tangents = {}) {
        for (int key = 0; key < static_cast<int>(keys.size()); ++key) {
            for (int axis = 0; axis < 3; ++axis) {
                curves[axis].KeySetAll(key, Seconds(key), static_cast<float>(keys[key][axis]), tangents);
            }
        }
    }
    FbxVec4 At(double seconds, Interpolation interpolation, int order = kEulerXYZ) const {
        const FbxTimeValue time = Seconds(seconds);
        FbxVec4 angles;
        for (int axis = 0; axis < 3; ++axis) angles[axis] = curves[axis].Evaluate(time);
        FbxInterpolateRotation({&curves[0], &curves[1], &curves[2]}, order, interpolation, time, angles);
        return angles;
    }

    KFCurve curves[3];
};

struct Tangents {
    const char* name;
    void (*apply)(KFCurve&, int key);
};
constexpr Tangents kTangents[] = {
    {"automatic", [](KFCurve&, int) {}},
    {"linear", [](KFCurve& curve, int key) { curve.KeySetInterpolation(key, kKeyLinear); }},
    {"TCB",
     [](KFCurve& curve, int key) { curve.KeySetTCB(key, curve.KeyGetTime(key), curve.KeyGetValue(key)); }},
    {"by the user",
     [](KFCurve& curve, int key) {
         const auto slope = static_cast<float>(curve.KeyGetRightDerivative(key));
         curve.KeySetAll(key, curve.KeyGetTime(key), curve.KeyGetValue(key),
                         {.mode = kKeyTangentUser, .rightSlope = slope, .nextLeftSlope = slope});
     }},
};

TEST(RotationInterpolation, EvenTurnsStayEven) {
    for (const Tangents& tangents : kTangents) {
        Rotation rotation({{0, 0, 0, 0}, {0, 0, 30, 0}, {0, 0, 60, 0}, {0, 0, 90, 0}});
        for (KFCurve& curve : rotation.curves) {
            for (int key = 0; key < 4; ++key) tangents.apply(curve, key);
            curve.SetPreExtrapolation({FbxExtrapolationMode::kKeepSlope});
            curve.SetPostExtrapolation({FbxExtrapolationMode::kKeepSlope});
        }
        for (const Interpolation interpolation : kWholeRotations) {
            for (const double time : {0.25, 0.5, 1.0, 1.5, 1.75, 2.5}) {
                const FbxVec4 angles = rotation.At(time, interpolation);
                EXPECT_NEAR(angles.z, 30 * time, 0.1)
                    << tangents.name << ' ' << static_cast<int>(interpolation) << " at " << time;
                EXPECT_NEAR(angles.x, 0, 1e-4);
            }
        }
    }
}

TEST(RotationInterpolation, NothingTurnsBetweenEqualKeys) {
    const FbxVec4 angles(40, 50, 60, 0);
    for (const Tangents& tangents : kTangents) {
        Rotation rotation({angles, angles, angles});
        for (KFCurve& curve : rotation.curves) {
            for (int key = 0; key < 3; ++key) tangents.apply(curve, key);
        }
        for (const Interpolation interpolation : kWholeRotations) {
            for (int order = kEulerXYZ; order <= kSphericXYZ; ++order) {
                EXPECT_TRUE(rotation.At(0.3, interpolation, order).Distance3(angles) < 1e-4)
                    << tangents.name << ' ' << static_cast<int>(interpolation) << " order " << order;
            }
        }
    }
}

TEST(RotationInterpolation, TakesTheShortWay) {
    const Rotation rotation({{0, 0, 0, 0}, {0, 0, 350, 0}});
    EXPECT_NEAR(rotation.At(0.5, Interpolation::kEachAngle).z, 175, 1e-4);
    EXPECT_NEAR(rotation.At(0.5, Interpolation::kShortestArc).z, -5, 1e-4);
    EXPECT_NEAR(rotation.At(0.5, Interpolation::kSmooth).z, -5, 1e-4);
    EXPECT_EQ(rotation.At(1, Interpolation::kShortestArc).z, 350) << "at a key";
    EXPECT_EQ(rotation.At(7, Interpolation::kShortestArc).z, 350) << "behind the keys";
}

TEST(RotationInterpolation, ConstantKeysHoldTheirRotation) {
    const std::vector<FbxVec4> keys = {{0, 0, 10, 0}, {0, 0, 50, 0}};
    const Rotation held(keys, {.interpolation = kKeyConstant, .mode = 0});
    EXPECT_NEAR(held.At(0.5, Interpolation::kSmoothOrConstant).z, 10, 1e-4);
    EXPECT_NEAR(held.At(0.5, Interpolation::kAlongTangents).z, 10, 1e-4);
    EXPECT_NEAR(held.At(0.5, Interpolation::kSmooth).z, 30, 1e-4);
    const Rotation ahead(keys, {.interpolation = kKeyConstant, .mode = kKeyConstantNext});
    EXPECT_NEAR(ahead.At(0.5, Interpolation::kSmoothOrConstant).z, 50, 1e-4);
}

TEST(RotationInterpolation, NeedsOnlyTheCurveAboutX) {
    const Rotation rotation({{0, 0, 0, 0}, {80, 0, 0, 0}});
    for (const Interpolation interpolation : kWholeRotations) {
        FbxVec4 angles(40, 0, 90, 0);
        FbxInterpolateRotation({&rotation.curves[0], nullptr, nullptr}, kEulerXYZ, interpolation,
                               Seconds(0.5), angles);
        EXPECT_TRUE(angles.Distance3({40, 0, 90, 0}) < 1e-4) << static_cast<int>(interpolation);

        angles = {1, 2, 3, 0};
        FbxInterpolateRotation({nullptr, &rotation.curves[0], nullptr}, kEulerXYZ, interpolation,
                               Seconds(0.5), angles);
        EXPECT_TRUE(angles.IsEqual3({1, 2, 3, 0}));
    }
}

}  // namespace
}  // namespace fbxkit
