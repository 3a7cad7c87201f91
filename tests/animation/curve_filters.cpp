#include "fbxkit/animation/curve_filters.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <numbers>

#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/legacy_curve_node.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/mathematics/rotation_order.h"
#include "fbxkit/registration/kit.h"

namespace fbxkit {
namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;

class CurveFilters : public testing::Test {
protected:
    FbxAnimCurve* MakeCurve(const std::vector<std::pair<double, float>>& keys,
                            std::uint32_t interpolation = kKeyLinear) {
        FbxAnimCurve* curve = FbxAnimCurve::Create(manager.get(), "");
        for (const auto& [time, value] : keys) {
            curve->KeySetAll(curve->KeyGetCount(), FbxTimeValue::FromSeconds(time), value,
                             {.interpolation = interpolation});
        }
        return curve;
    }
    /// Keys at 0, 1, 2 ... seconds.
    FbxAnimCurve* MakeValues(const std::vector<float>& values, std::uint32_t interpolation = kKeyLinear) {
        std::vector<std::pair<double, float>> keys;
        for (const float value : values) keys.emplace_back(static_cast<double>(keys.size()), value);
        return MakeCurve(keys, interpolation);
    }

    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxResultStatus status;
};

std::vector<double> Seconds(const KFCurve& curve) {
    std::vector<double> seconds;
    for (const std::int64_t time : curve.GetKeyTimes()) seconds.push_back(FbxTimeValue(time).GetSeconds());
    return seconds;
}
std::vector<float> Values(const KFCurve& curve) {
    return {curve.GetKeyValues().begin(), curve.GetKeyValues().end()};
}

TEST_F(CurveFilters, ShiftAndScaleTime) {
    struct Case {
        double shift, scale;
        std::vector<double> expected;
        const char* message;
    };
    const Case cases[] = {
        {1, 1, {2, 4}, ""},
        {0, 2, {2, 6}, ""},
        {1, 2, {4, 8}, ""},
        {1, -1, {2, 4}, ""},
        {0, 1, {1, 3}, "No key were changed by filter"},
        {0, -1, {1, 3}, "No key were changed by filter"},
    };
    for (const Case& c : cases) {
        FbxAnimCurve* curve = MakeCurve({{1, 0}, {3, 0}});
        FbxTimeShiftAndScaleFilter filter;
        filter.SetShift(FbxTimeValue::FromSeconds(c.shift));
        filter.SetScale(c.scale);
        EXPECT_EQ(filter.ApplyToCurve(*curve, &status), !*c.message);
        EXPECT_EQ(Seconds(*curve), c.expected);
        EXPECT_EQ(status.GetMessage(), c.message);
    }
}

TEST_F(CurveFilters, KeepShiftedTimesWithinTheRangeOfTime) {
    FbxAnimCurve* curve = FbxAnimCurve::Create(manager.get(), "");
    for (const std::int64_t time : {-INT64_MAX, std::int64_t{0}, INT64_MAX - 5, INT64_MAX}) {
        curve->AppendKey(FbxTimeValue(time), 0);
    }
    FbxTimeShiftAndScaleFilter filter;
    filter.SetShift(FbxTimeValue(100));
    filter.ApplyToCurve(*curve);
    EXPECT_THAT(curve->GetKeyTimes(), ElementsAre(-INT64_MAX, 100, INT64_MAX, INT64_MAX));
    filter.SetScale(1e30);
    filter.ApplyToCurve(*curve);
    EXPECT_THAT(curve->GetKeyTimes(), ElementsAre(-INT64_MAX, INT64_MAX, INT64_MAX, INT64_MAX));
}

TEST_F(CurveFilters, SynchroniseKeys) {
    KFCurve* const curves[] = {MakeCurve({{0, 0}, {2, 4}}), MakeCurve({{1, 7}}), MakeCurve({{1, 1}, {1, 2}}),
                               MakeValues({})};
    FbxKeySyncFilter filter;
    EXPECT_TRUE(filter.NeedApplyToCurves(curves, &status));
    EXPECT_EQ(status.GetMessage(), "Key count is different in the Curves to be filtered");
    EXPECT_TRUE(filter.ApplyToCurves(curves, &status));
    EXPECT_EQ(status.GetMessage(), "");
    for (const KFCurve* curve : curves) EXPECT_THAT(Seconds(*curve), ElementsAre(0, 1, 1, 2));
    EXPECT_THAT(Values(*curves[0]), ElementsAre(0, 2, 2, 4));
    EXPECT_THAT(Values(*curves[1]), ElementsAre(7, 7, 7, 7));
    EXPECT_THAT(Values(*curves[2]), ElementsAre(1, 1, 2, 2));
    EXPECT_FALSE(filter.NeedApplyToCurves(curves));

    // One tick apart, as rounding leaves them, and outside of the time span.
    KFCurve* const close[] = {MakeCurve({{0, 0}, {1, 0}, {5, 0}}), MakeCurve({{0, 0}, {1, 0}})};
    close[1]->KeySetTime(1, close[1]->KeyGetTime(1) + FbxTimeValue(1));
    filter.SetTimeSpan({FbxTimeMinusInfinite, FbxTimeValue::FromSeconds(4)});
    filter.ApplyToCurves(close);
    EXPECT_EQ(close[0]->KeyGetCount(), 4);
    EXPECT_EQ(close[1]->KeyGetCount(), 3);
    EXPECT_FALSE(filter.ApplyToCurves({close, 1}, &status));
    EXPECT_EQ(status.GetMessage(), "No key were changed by filter");
}

TEST_F(CurveFilters, UnrollRotations) {
    KFCurve* const curves[] = {MakeValues({170, -170, 170}), MakeValues({0, 0, 0}),
                               MakeCurve({{0, 0}, {2, 0}})};
    FbxUnrollFilter filter;
    EXPECT_TRUE(filter.ApplyToCurves(curves));
    EXPECT_THAT(Values(*curves[0]), ElementsAre(170, 190, 170));
    EXPECT_THAT(Values(*curves[2]), ElementsAre(0, 0, 0));
    EXPECT_FALSE(filter.ApplyToCurves({curves, 2}, &status));
    EXPECT_EQ(status.GetMessage(), "Works only on rotation CurveNodes");

    KFCurve* const longer[] = {MakeValues({170, -170, -160, 170}), MakeValues({0, 0, 0, 0}),
                               MakeValues({0, 0, 0, 0})};
    filter.SetTimeSpan({FbxTimeValue(), FbxTimeValue::FromSeconds(1)});
    EXPECT_TRUE(filter.ApplyToCurves(longer));
    EXPECT_THAT(Values(*longer[0]), ElementsAre(170, 190, 200, 530)) << "no new jump behind the span";
}

TEST_F(CurveFilters, ReduceConstantKeys) {
    struct Case {
        const char* name;
        std::vector<float> values;
        FbxConstantKeyOptions options;
        std::vector<float> expected;
    };
    const Case cases[] = {
        {"constant", {5, 5, 5, 5}, {}, {}},
        {"constant, one stays", {5, 5, 5, 5}, {.keepOne = true}, {5}},
        {"constant, ends stay", {5, 5, 5, 5}, {.keepEnds = true}, {5, 5}},
        {"one key, both ends", {5}, {.keepEnds = true}, {5}},
        {"step at the end", {0, 0, 0, 0, 1}, {}, {0, 0, 1}},
        {"step in the middle", {0, 0, 0, 0, 1, 1, 1, 1}, {}, {0, 0, 1, 1}},
        {"slope", {0, 1, 2, 3}, {}, {0, 1, 2, 3}},
        {"slow slope", {0, 0.008f, 0.016f, 0.024f}, {}, {0, 0.008f, 0.016f, 0.024f}},
    };
    for (const Case& c : cases) {
        for (const std::uint32_t interpolation : {kKeyLinear, kKeyConstant}) {
            FbxAnimCurve* curve = MakeValues(c.values, interpolation);
            FbxConstantKeyReducerFilter filter;
            filter.SetSettings({.keys = c.options});
            EXPECT_TRUE(filter.ApplyToCurve(*curve));
            EXPECT_THAT(Values(*curve), ElementsAreArray(c.expected)) << c.name;
            if (c.expected.empty()) {
                EXPECT_EQ(curve->Evaluate({}), c.values[0]);
            }
        }
    }
    // A cubic curve only has level tangents where its neighbours agree.
    FbxAnimCurve* wave = MakeValues({0, 0, 0, 0, 0, 9}, kKeyCubic);
    FbxConstantKeyReducerFilter().ApplyToCurve(*wave);
    EXPECT_THAT(Values(*wave), ElementsAre(0, 0, 0, 9));
}

TEST_F(CurveFilters, ReduceKeysThatAreOutOfOrder) {
    FbxAnimCurve* curve = MakeCurve({{4, 1}, {0, 0}, {1, 0}, {3, 0}, {2, 0}});
    FbxConstantKeyReducerFilter filter;
    filter.SetTimeSpan({FbxTimeValue::FromSeconds(4), FbxTimeValue()});
    EXPECT_FALSE(filter.ApplyToCurve(*curve, &status)) << "the span ends before it starts";
    EXPECT_EQ(status.GetMessage(), "Invalid Time Span. No key were changed by filter");
    filter.Reset();
    EXPECT_TRUE(filter.ApplyToCurve(*curve));
    EXPECT_THAT(Seconds(*curve), ElementsAre(2, 3, 4));
}

TEST_F(CurveFilters, KeepTheKeysThatACubicCurveNeeds) {
    struct Case {
        std::vector<float> values, expected;
    };
    const Case cases[] = {
        {{0, 1, 2, 3, 4, 5}, {0, 5}},
        {{0, 0, 0, 5, 0, 0, 0}, {0, 0, 0, 5, 0, 0, 0}},
        // A curve without the middle key would meet it, but not rest around it.
        {{-10, 0, 0, 0, 10}, {-10, 0, 0, 0, 10}},
        {{1, 9}, {1, 9}},
        {{}, {}},
    };
    for (const auto& [values, expected] : cases) {
        FbxAnimCurve* curve = MakeValues(values, kKeyCubic);
        FbxBezierKeyReducerFilter filter;
        filter.SetPrecision(0.1);
        EXPECT_EQ(filter.ApplyToCurve(*curve, &status), values.size() > 1);
        EXPECT_THAT(Values(*curve), ElementsAreArray(expected));
        for (std::size_t i = 0; i < values.size(); ++i)
            EXPECT_NEAR(curve->Evaluate(FbxTimeValue::FromSeconds(static_cast<double>(i))), values[i], 0.101);
    }
}

TEST_F(CurveFilters, LeaveKeysOutsideOfTheirSpan) {
    FbxAnimCurve* line = MakeValues({0, 1, 2, 3, 4, 5, 6, 7}, kKeyCubic);
    FbxBezierKeyReducerFilter filter;
    filter.SetPrecision(0.1);
    filter.SetTimeSpan({FbxTimeValue::FromSeconds(2), FbxTimeValue::FromSeconds(5)});
    EXPECT_TRUE(filter.ApplyToCurve(*line));
    EXPECT_THAT(Values(*line), ElementsAre(0, 1, 2, 5, 6, 7));
    EXPECT_NEAR(line->Evaluate(FbxTimeValue::FromSeconds(5.5)), 5.5, 0.1);
}

/// Half a turn about y, on which x and z jump by half a turn where y passes 90 degrees.
TEST_F(CurveFilters, FollowRotationsThroughGimbalLock) {
    KFCurve* curves[] = {MakeValues({0, 180}), MakeValues({0, 0}), MakeValues({0, 180})};
    FbxGimbleKillerFilter filter;
    ASSERT_TRUE(filter.ApplyToCurves(curves, &status)) << status.GetMessage().GetText();
    EXPECT_GE(curves[0]->KeyGetCount(), 3);
    const FbxRotationOrderValue order;
    double previous = 0;
    for (int key = 0; key < curves[0]->KeyGetCount(); ++key) {
        const FbxVec4 angles(curves[0]->KeyGetValue(key), curves[1]->KeyGetValue(key),
                             curves[2]->KeyGetValue(key), 0);
        const double turn = std::acos(std::clamp(order.AnglesToMatrix(angles).rows[0].x, -1.0, 1.0));
        EXPECT_GE(turn, previous - 1e-4) << "goes on in one direction";
        previous = turn;
    }
    EXPECT_NEAR(previous, std::numbers::pi, 1e-3);
    EXPECT_FALSE(filter.ApplyToCurves({curves, 2}, &status));

    KFCurve* uneven[] = {MakeValues({0, 180, 0}), MakeValues({0, 0}), MakeValues({0, 180})};
    filter.SetKeySync(false);
    EXPECT_FALSE(filter.ApplyToCurves(uneven, &status));
    EXPECT_EQ(status.GetMessage(), "Keys are not synchronized");
    filter.Reset();
    EXPECT_TRUE(filter.ApplyToCurves(uneven, &status));
}

TEST_F(CurveFilters, JudgeCurveNodesByTheirProperty) {
    const auto reduce = [&](FbxValueType type, std::uint32_t interpolation) {
        FbxAnimCurveNode* node = FbxAnimCurveNode::Create(manager.get(), "");
        const FbxPropertyRef property = node->RootProperty().CreateChild("driven", type);
        node->CreateChannelsFor(property);
        node->SetTransformKindFromProperty(property);
        FbxAnimCurve* curve = MakeValues({0, 0.003f, 0}, interpolation);
        node->ConnectToChannel(curve, 1);
        const bool isApplied = FbxConstantKeyReducerFilter().ApplyToCurveNode(node);
        return std::pair(isApplied, curve->KeyGetCount());
    };
    EXPECT_EQ(reduce(kLclTranslationType, kKeyLinear), std::pair(true, 3));
    EXPECT_EQ(reduce(kLclScalingType, kKeyLinear), std::pair(true, 0));
    EXPECT_EQ(reduce(kLclScalingType, kKeyConstant), std::pair(false, 3));
}

TEST_F(CurveFilters, TakeTheNodesOfOldFilesToo) {
    FbxLegacyCurveNode rotation("R", nullptr, FbxLegacyLayerType::kRotation);
    for (const std::vector<float>& values : {std::vector<float>{170, -170, 170}, {0, 0, 0}, {0, 0, 0}}) {
        Owned<KFCurve> keys = MakeOwned<KFCurve>();
        keys->CopyFrom(*MakeValues(values));
        rotation.AddChild(MakeOwned<FbxLegacyCurveNode>("")).ReplaceCurve(std::move(keys));
    }
    EXPECT_FALSE(FbxKeySyncFilter().NeedApplyToNode(rotation));
    EXPECT_TRUE(FbxUnrollFilter().ApplyToNode(rotation, &status));
    EXPECT_THAT(Values(*rotation.GetChild(0)->GetCurve()), ElementsAre(170, 190, 170));
    EXPECT_TRUE(FbxConstantKeyReducerFilter().ApplyToNode(rotation, &status));
    EXPECT_EQ(rotation.GetKeyCount(), 3) << "only x moves";
    EXPECT_TRUE(FbxKeySyncFilter().NeedApplyToNode(rotation));

    FbxLegacyCurveNode transform("Transform");
    for (const char* name : {"T", "S", "other"}) {
        FbxLegacyCurveNode& part = transform.AddChild(MakeOwned<FbxLegacyCurveNode>(name));
        Owned<KFCurve> keys = MakeOwned<KFCurve>();
        keys->CopyFrom(*MakeValues({0, 0.003F, 0}));
        part.AddChild(MakeOwned<FbxLegacyCurveNode>("X")).ReplaceCurve(std::move(keys));
    }
    FbxConstantKeyReducerFilter().ApplyToNode(*transform.GetChild(0)->GetChild(0));
    EXPECT_TRUE(FbxConstantKeyReducerFilter().ApplyToNode(transform, &status));
    EXPECT_EQ(transform.GetChild(0)->GetKeyCount(), 3) << "translations need more precision";
    EXPECT_EQ(transform.GetKeyCount(), 3);
    EXPECT_FALSE(FbxConstantKeyReducerFilter().ApplyToNode(FbxLegacyCurveNode("empty"), &status));

    rotation.SetLayerType(FbxLegacyLayerType::kPlain);
    EXPECT_FALSE(FbxUnrollFilter().ApplyToNode(rotation, &status));
    EXPECT_FALSE(FbxGimbleKillerFilter().ApplyToNode(rotation, &status));
    EXPECT_EQ(status.GetMessage(), "Not a Rotation node");
}

}  // namespace
}  // namespace fbxkit
