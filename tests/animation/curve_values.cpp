// What curves amount to at a time, whatever is done to their keys.
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <random>
#include <string>
#include <vector>

#include "fbxkit/animation/kf_curve.h"

namespace fbxkit {
namespace {

FbxTimeValue Seconds(double seconds) {
    return FbxTimeValue::FromSeconds(seconds);
}

KFCurve MakeCurve(std::initializer_list<std::pair<double, float>> keys, const FbxKeyTangents& tangents) {
    KFCurve curve;
    for (const auto& [time, value] : keys)
        curve.KeySetAll(curve.KeyGetCount(), Seconds(time), value, tangents);
    return curve;
}

constexpr FbxKeyTangents kLinear = {.interpolation = kKeyLinear};
constexpr FbxKeyTangents kStepped = {.interpolation = kKeyConstant, .mode = 0};
constexpr FbxKeyTangents kSteppedAhead = {.interpolation = kKeyConstant, .mode = kKeyConstantNext};

FbxKeyTangents User(float right, float nextLeft) {
    return {.mode = kKeyTangentUser, .rightSlope = right, .nextLeftSlope = nextLeft};
}

TEST(CurveValue, FollowsTheInterpolationOfTheKeyBefore) {
    const auto keys = {std::pair{0.0, 0.0f}, {1.0, 1.0f}, {2.0, 3.0f}};
    KFCurve tcb = MakeCurve(keys, {});
    for (int i = 0; i < 3; ++i) tcb.KeySetTCB(i, tcb.KeyGetTime(i), tcb.KeyGetValue(i));
    KFCurve tenseTcb = tcb;
    tenseTcb.KeySetTCB(1, Seconds(1), 1, 1);
    KFCurve clamped = MakeCurve(keys, {.mode = kKeyTangentAuto | kKeyTangentClampProgressive});
    KFCurve weighted = MakeCurve({{0, 0}, {1, 1}}, {.mode = kKeyTangentUser,
                                                    .weighted = kKeyWeightedMask,
                                                    .rightWeight = 0.75f,
                                                    .nextLeftWeight = 0.75f});
    struct Case {
        const char* name;
        KFCurve curve;
        double time;
        double expected;
    };
    // Between the first two keys, the automatic tangents have the slopes 1 and 1.5.
    const Case cases[] = {
        {"default", KFCurve(), 1, 0},
        {"one key", MakeCurve({{1, 5}}, User(3, 3)), 7, 5},
        {"stepped", MakeCurve(keys, kStepped), 1.75, 1},
        {"stepped ahead", MakeCurve(keys, kSteppedAhead), 1.25, 3},
        {"stepped ahead, at the key", MakeCurve(keys, kSteppedAhead), 1, 1},
        {"linear", MakeCurve(keys, kLinear), 1.75, 2.5},
        {"user", MakeCurve(keys, User(4, -4)), 0.5, 1.5},
        {"automatic", MakeCurve(keys, {}), 0.5, 0.4375},
        {"TCB", tcb, 0.5, 0.4375},
        {"TCB, full tension", tenseTcb, 0.5, 0.625},
        {"clamped", clamped, 0.5, 0.3125},
        // x(s) = 2.25s - 3.75s^2 + 2.5s^3 = 0.5 at s = 0.5, and 0.328125 at s = 0.25.
        {"weighted, halfway", weighted, 0.5, 0.5},
        {"weighted", weighted, 0.3671875, 0.15625},
        {"weighted, symmetric", weighted, 1 - 0.3671875, 1 - 0.15625},
    };
    for (const Case& c : cases) {
        EXPECT_NEAR(c.curve.Evaluate(Seconds(c.time)), c.expected, 2e-5) << c.name;
    }
}

TEST(CurveValue, GoesOnBeyondTheKeysAsItsExtrapolationSays) {
    using enum FbxExtrapolationMode;
    struct Case {
        FbxExtrapolation extrapolation;
        std::array<float, 6> expected;  // at -2.5, -0.5, 0, 3.5, 4.5 and 6.5 seconds
    };
    const Case cases[] = {
        {{kConstant}, {10, 10, 10, 14, 14, 14}},
        {{kRepeat}, {13, 13, 10, 13, 11, 11}},
        {{kMirror}, {13, 11, 10, 11, 11, 13}},
        {{kKeepSlope}, {5, 9, 10, 17, 19, 23}},
        {{kRepeatRelative}, {5, 9, 10, 17, 19, 23}},
        {{kRepeat, 1}, {10, 13, 10, 13, 14, 14}},
        {{kMirror, 1}, {14, 11, 10, 11, 10, 10}},
        {{kRepeatRelative, 1}, {6, 9, 10, 17, 18, 18}},
        {{static_cast<FbxExtrapolationMode>(77)}, {10, 10, 10, 14, 14, 14}},
    };
    for (const Case& c : cases) {
        KFCurve curve = MakeCurve({{0, 10}, {2, 14}}, kLinear);
        curve.SetPreExtrapolation(c.extrapolation);
        curve.SetPostExtrapolation(c.extrapolation);
        const double times[] = {-2.5, -0.5, 0, 3.5, 4.5, 6.5};
        for (std::size_t i = 0; i < c.expected.size(); ++i) {
            EXPECT_NEAR(curve.Evaluate(Seconds(times[i])), c.expected[i], 1e-5)
                << "mode " << static_cast<int>(c.extrapolation.mode) << " at " << times[i];
        }
        EXPECT_EQ(curve.Evaluate(FbxTimeInfinite), 14);
        EXPECT_EQ(curve.Evaluate(FbxTimeMinusInfinite), 10);
    }
}

/// Curves with every kind of tangent on uneven keys.
std::vector<std::pair<std::string, KFCurve>> MakeCurvesOfAllKinds() {
    const auto keys = {std::pair{0.0, 1.0f}, {0.5, 4.0f}, {1.25, 3.0f}, {1.5, -2.0f}, {3.0, -1.5f}};
    std::vector<std::pair<std::string, KFCurve>> curves = {
        {"stepped", MakeCurve(keys, kStepped)},
        {"stepped ahead", MakeCurve(keys, kSteppedAhead)},
        {"linear", MakeCurve(keys, kLinear)},
        {"automatic", MakeCurve(keys, {})},
        {"leaning", MakeCurve(keys, {.rightSlope = 60, .nextLeftSlope = -30})},
        {"steep", MakeCurve(keys, {.rightSlope = 550, .nextLeftSlope = -510})},
        {"clamped", MakeCurve(keys, {.mode = kKeyTangentAuto | kKeyTangentClamp})},
        {"progressively clamped", MakeCurve(keys, {.mode = kKeyTangentAuto | kKeyTangentClampProgressive})},
        {"user", MakeCurve(keys, User(2, -3))},
        {"broken", MakeCurve(keys, {.mode = kKeyTangentBreak, .rightSlope = 1, .nextLeftSlope = 7})},
        {"weighted", MakeCurve(keys, {.mode = kKeyTangentUser,
                                      .rightSlope = 2,
                                      .nextLeftSlope = -3,
                                      .weighted = kKeyWeightedMask,
                                      .rightWeight = 0.6f,
                                      .nextLeftWeight = 0.2f})},
    };
    KFCurve tcb = MakeCurve(keys, {});
    for (int i = 0; i < 5; ++i) tcb.KeySetTCB(i, tcb.KeyGetTime(i), tcb.KeyGetValue(i), 0.2f, -0.1f, 0.3f);
    curves.emplace_back("TCB", tcb);
    KFCurve mixed = MakeCurve(keys, {});
    mixed.KeySetAll(1, Seconds(0.5), 4, kLinear);
    mixed.KeySetAll(2, Seconds(1.25), 3, User(5, 5));
    curves.emplace_back("mixed", mixed);
    for (auto& [name, curve] : curves) {
        curve.SetPreExtrapolation({FbxExtrapolationMode::kKeepSlope});
        curve.SetPostExtrapolation({FbxExtrapolationMode::kKeepSlope});
    }
    return curves;
}

void ExpectSameValues(const KFCurve& curve, const KFCurve& expected, float factor, const std::string& name) {
    int hint = 0;
    for (double time = -0.5; time < 3.5; time += 0.01) {
        const float wanted = factor * expected.Evaluate(Seconds(time));
        ASSERT_NEAR(curve.Evaluate(Seconds(time), &hint), wanted, 2e-4) << name << " at " << time;
    }
}

TEST(CurveValue, IsScaledEverywhereWhenTheKeysAre) {
    for (const auto& [name, curve] : MakeCurvesOfAllKinds()) {
        for (const float factor : {-1.0f, 2.54f, 0.01f}) {
            KFCurve scaled = curve;
            scaled.ScaleValues(factor);
            ExpectSameValues(scaled, curve, factor, name + " by " + std::to_string(factor));
        }
        if (name == "steep") continue;
        KFCurve mirrored = curve;
        for (int i = 0; i < curve.KeyGetCount(); ++i) {
            mirrored.ScaleKeyValue(i, -1);
            mirrored.ScaleKeyTangents(i, -1);
        }
        ExpectSameValues(mirrored, curve, -1, name + " key by key");
    }
}

TEST(CurveValue, StaysWhenAKeyIsInserted) {
    for (const auto& [name, curve] : MakeCurvesOfAllKinds()) {
        KFCurve all = curve;
        std::vector<std::int64_t> times;
        for (const double time : {-0.25, 0.1, 0.2, 0.7, 1.3, 1.5, 2.9, 3.25}) {
            times.push_back(Seconds(time).GetTicks());
            KFCurve changed = curve;
            const int index = changed.KeyInsert(Seconds(time));
            EXPECT_EQ(changed.KeyGetTime(index), Seconds(time));
            EXPECT_EQ(changed.KeyGetCount(), curve.KeyGetCount() + (time != 1.5));
            ExpectSameValues(changed, curve, 1, name + " with a key at " + std::to_string(time));
        }
        all.KeyInsertAll(times);
        ExpectSameValues(all, curve, 1, name + " with all keys");
    }
}

/// The last key has one slope for both sides, and a key behind it needs another.
TEST(CurveValue, StaysBetweenTheOldKeysWhenAKeyIsInsertedBehindThem) {
    KFCurve curve = MakeCurve({{0, 0}, {1, 2}}, {});
    curve.KeySetAll(2, Seconds(2), 5, User(7, 0));
    KFCurve changed = curve;
    changed.KeyInsert(Seconds(3));
    for (double time = 0; time <= 2; time += 0.125) {
        EXPECT_NEAR(changed.Evaluate(Seconds(time)), curve.Evaluate(Seconds(time)), 1e-5);
    }
}

TEST(CurveValue, HasTheDerivativeThatItsValuesShow) {
    for (const auto& [name, curve] : MakeCurvesOfAllKinds()) {
        for (const double time : {-0.2, 0.3, 1.3, 2.0, 3.2}) {
            constexpr double kStep = 1e-3;
            const double rise =
                double{curve.Evaluate(Seconds(time + kStep))} - curve.Evaluate(Seconds(time - kStep));
            EXPECT_NEAR(curve.EvaluateRightDerivative(Seconds(time)), rise / (2 * kStep), 0.02)
                << name << time;
            EXPECT_EQ(curve.EvaluateRightDerivative(Seconds(time)),
                      curve.EvaluateLeftDerivative(Seconds(time)));
        }
    }
}

TEST(CurveValue, OfAClampedTangentIsNotWhatItsNumberSays) {
    const KFCurve curve = MakeCurve({{0, 0.0f}, {1, 1.0f}, {2, 11.0f}},
                                    {.mode = kKeyTangentAuto | kKeyTangentClampProgressive});
    EXPECT_NEAR(curve.KeyGetRightDerivative(1), 3, 1e-6);
    EXPECT_EQ(curve.GetRightAuto(1), 0);
    EXPECT_NEAR(curve.GetRightAuto(1, true), -2.5 / 0.045, 1e-3);
    EXPECT_NEAR(curve.GetLeftAuto(1, true), 2.5 / 0.045, 1e-3);
}

/// Files may hold keys in any order, with any flags, at the ends of time.
TEST(CurveValue, IsFiniteForAnyKeys) {
    std::mt19937_64 random(5);
    constexpr std::int64_t kTimes[] = {INT64_MIN,     -INT64_MAX,    -1,       0, 1, 2,
                                       1'000'000'000, INT64_MAX - 1, INT64_MAX};
    constexpr float kValues[] = {0, 1, -3e38f, 3e38f, 1e-40f};
    for (int round = 0; round < 3000; ++round) {
        KFCurve curve;
        const int count = static_cast<int>(random() % 7);
        for (int i = 0; i < count; ++i) {
            FbxAnimCurveKeyRecord key;
            key.SetTime(FbxTimeValue(kTimes[random() % std::size(kTimes)]));
            key.SetValue(kValues[random() % std::size(kValues)]);
            key.SetFlags(static_cast<std::uint32_t>(random()));
            curve.KeySet(i, key);
        }
        curve.SetPostExtrapolation(
            {static_cast<FbxExtrapolationMode>(random() % 6), static_cast<int>(random() % 3)});
        curve.SetPreExtrapolation(curve.GetPostExtrapolation());
        int hint = static_cast<int>(random());
        for (const std::int64_t ticks : kTimes) {
            const FbxTimeValue time(ticks);
            ASSERT_TRUE(std::isfinite(curve.Evaluate(time, &hint)));
            ASSERT_TRUE(std::isfinite(curve.EvaluateLeftDerivative(time, &hint)));
            ASSERT_LT(curve.KeyFind(time, &hint), std::max(count, 1));
            ASSERT_LT(curve.KeyFindExtrapolated(time), std::max(count, 1));
        }
        curve.KeyInsert(FbxTimeValue(5));
        curve.ScaleValues(-1);
        ASSERT_TRUE(std::isfinite(curve.Evaluate(FbxTimeValue(3))));
    }
}

}  // namespace
}  // namespace fbxkit
