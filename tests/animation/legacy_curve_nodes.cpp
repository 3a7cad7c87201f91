#include "fbxkit/animation/legacy_curve_node.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/animation/legacy_curve_node_type.h"
#include "fbxkit/animation/rotation_interpolation.h"

namespace fbxkit {
namespace {

using testing::DoubleNear;
using testing::ElementsAre;
using testing::Pointwise;

FbxTimeValue At(double seconds) {
    return FbxTimeValue::FromSeconds(seconds);
}

/// Linear, with a key a second. A single value is a curve without keys.
Owned<KFCurve> Curve(const std::vector<float>& values) {
    Owned<KFCurve> curve = MakeOwned<KFCurve>();
    if (values.size() == 1) curve->SetDefaultValue(values[0]);
    for (std::size_t i = 0; values.size() > 1 && i < values.size(); ++i) {
        curve->AppendKey(At(static_cast<double>(i)), values[i]);
        curve->KeySetInterpolation(static_cast<int>(i), kKeyLinear);
    }
    return curve;
}

void Fill(FbxLegacyCurveNode& node, const std::vector<std::vector<float>>& channels) {
    for (std::size_t i = 0; i < channels.size(); ++i) {
        FbxLegacyCurveNode* child = node.GetChild(static_cast<int>(i));
        if (!child) child = &node.AddChild(MakeOwned<FbxLegacyCurveNode>(std::string(1, "XYZW"[i])));
        child->ReplaceCurve(Curve(channels[i]));
    }
}

std::vector<double> Evaluate(const FbxLegacyCurveNode& node, double seconds) {
    double values[16];
    return {values, values + node.Evaluate(At(seconds), values)};
}

TEST(LegacyCurveTypes, AreFoundByTheirNames) {
    const auto types = FbxLegacyCurveNodeType::GetRegistered();
    EXPECT_EQ(types.size(), 47U);
    for (const FbxLegacyCurveNodeType& type : types)
        EXPECT_EQ(FbxLegacyCurveNodeType::Find(type.GetName()), &type) << type.GetName();
    EXPECT_STREQ(FbxLegacyCurveNodeType::Find("Trigger")->GetName(), "Action");
    EXPECT_FALSE(FbxLegacyCurveNodeType::Find("lcl rotation"));
    EXPECT_STREQ(FbxLegacyCurveNodeType::Find("ColorAndAlpha")->GetBaseType().GetName(), "Vector4");
    EXPECT_STREQ(FbxLegacyCurveNodeType::Find("Color")->GetChannelName(1), "g");
    EXPECT_STREQ(FbxLegacyCurveNodeType::Find("Translation UV")->GetChannelName(2), "?");
    EXPECT_STREQ(FbxLegacyCurveNodeType::Find("Vector")->GetChannelName(-1), "?");
    EXPECT_FALSE(FbxLegacyCurveNodeType::Find("Matrix")->GetChannelName(3));
    EXPECT_EQ(FbxLegacyCurveNodeType::Find("Matrix")->GetValueSize(), 128U);
    EXPECT_EQ(FbxLegacyCurveNodeType::Find("Time")->GetValueSize(), 8U);
}

TEST(LegacyCurveTypes, WriteAndReadValues) {
    struct Case {
        const char* type;
        const char* text;
        std::vector<double> value;  // empty when the text isn't one
        const char* written = nullptr;
    };
    const Case cases[] = {
        {"Number", "2.5", {2.5}, "2.50"},
        {"Number", "none", {0}, "0.00"},
        {"Vector", "{1,2.5,-3}", {1, 2.5, -3}, "{1.00,2.50,-3.00}"},
        {"Vector", "{ 1, 2, 3}junk", {1, 2, 3}, "{1.00,2.00,3.00}"},
        {"Vector", "{1 ,2,3}", {}},
        {"Vector", "{1,2}", {}},
        {"Vector", "{1,2,3", {}},
        {"Vector", "1,2,3}", {}},
        {"Time", "30", {1}, "30"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.text);
        const FbxLegacyCurveNodeType& type = *FbxLegacyCurveNodeType::Find(c.type);
        std::vector<double> value(std::max<std::size_t>(c.value.size(), 3));
        EXPECT_EQ(type.FromText(c.text, value), !c.value.empty());
        if (c.value.empty()) continue;
        value.resize(c.value.size());
        EXPECT_EQ(value, c.value);
        EXPECT_EQ(type.ToText(value), c.written);
    }
}

TEST(LegacyCurveNodes, GetAFourthChannelAsQuaternions) {
    FbxLegacyCurveNode node("R", nullptr, FbxLegacyLayerType::kRotation);
    Fill(node, {{0}, {0}, {0}});
    node.SetLayerType(FbxLegacyLayerType::kQuaternion);
    ASSERT_EQ(node.GetChildCount(), 4);
    EXPECT_EQ(node.IndexOfChildByName("w"), 3);
    node.SetLayerType(FbxLegacyLayerType::kRotation);
    EXPECT_EQ(node.GetChildCount(), 3);
}

TEST(LegacyCurveNodes, AreTreesThatCanBeChanged) {
    FbxLegacyCurveNode root("Transform");
    for (const char* name : {"C", "a"}) root.AddChildSorted(MakeOwned<FbxLegacyCurveNode>(name));
    EXPECT_EQ(root.AddChildSorted(MakeOwned<FbxLegacyCurveNode>("b")), 1);
    const auto* const type = FbxLegacyCurveNodeType::Find("Lcl Rotation");
    FbxLegacyCurveNode& turn = root.GetChild(2)->AddChild(MakeOwned<FbxLegacyCurveNode>("turn", type));
    EXPECT_EQ(root.FindChildByName("R"), &turn);
    EXPECT_EQ(root.FindChildByName("TURN"), &turn);
    EXPECT_EQ(root.FindChildByName("r"), nullptr);
    EXPECT_EQ(root.FindChildByType(*type), nullptr) << "only direct channels";
    EXPECT_EQ(root.GetChild(2)->FindChildByType(*type), &turn);
    EXPECT_TRUE(root.IsChild(turn, true));
    EXPECT_FALSE(root.IsChild(turn));
    EXPECT_EQ(root.IndexOfChild(turn), -1);
    EXPECT_EQ(root.IndexOfChild(*turn.GetParent()), 2);
    const Owned<FbxLegacyCurveNode> removed = root.RemoveChildAt(0);
    EXPECT_EQ(removed->GetName(), "a");
    EXPECT_EQ(removed->GetParent(), nullptr);
    EXPECT_EQ(root.IndexOfChildByName("c"), 1);
    root.Clear();
    EXPECT_EQ(root.GetChildCount(), 0);
}

TEST(LegacyCurveNodes, CombineLayersByTheirType) {
    struct Case {
        FbxLegacyLayerType type;
        std::vector<std::vector<float>> base, layer;
        std::vector<double> result;
    };
    const float half = std::sqrt(0.5F);
    const Case cases[] = {
        {FbxLegacyLayerType::kTranslation, {{1}, {2}, {3}}, {{5}, {0}, {1}}, {6, 2, 4}},
        {FbxLegacyLayerType::kScaling, {{2}, {1}, {1}}, {{3}, {1}, {0.5F}}, {6, 1, 0.5}},
        // The layer turns about x first.
        {FbxLegacyLayerType::kRotation, {{0}, {0}, {90}}, {{90}, {0}, {0}}, {90, 0, 90}},
        {FbxLegacyLayerType::kQuaternion,
         {{0}, {0}, {half}, {half}},
         {{half}, {0}, {0}, {half}},
         {90, 0, 90}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(static_cast<int>(c.type));
        FbxLegacyCurveNode node("N", nullptr, c.type);
        Fill(node, c.base);
        const std::vector<double> alone = Evaluate(node, 0);
        FbxLegacyCurveNode& layer = node.CreateNextLayer();
        EXPECT_THAT(Evaluate(node, 0), Pointwise(DoubleNear(1e-4), alone))
            << "an empty layer changes nothing";
        Fill(layer, c.layer);
        EXPECT_THAT(Evaluate(node, 0), Pointwise(DoubleNear(1e-4), c.result));
    }
}

TEST(LegacyCurveNodes, FollowTheirTimeWarp) {
    const auto timeWarp =
        std::make_shared<FbxLegacyCurveNode>("Warp", FbxLegacyCurveNodeType::Find("TimeWarp"));
    EXPECT_TRUE(timeWarp->GetUserName().IsEmpty());
    timeWarp->ReplaceCurve(Curve({2}));
    FbxLegacyCurveNode node("X");
    node.ReplaceCurve(Curve({0, 10, 20, 30}));
    EXPECT_THAT(Evaluate(node, 1), ElementsAre(10));
    node.SetTimeWarp(timeWarp);
    EXPECT_THAT(Evaluate(node, 1), ElementsAre(20));
}

TEST(LegacyCurveNodes, TurnTheShortWay) {
    FbxLegacyCurveNode node("R", nullptr, FbxLegacyLayerType::kRotation);
    Fill(node, {{0, 0}, {0, 0}, {0, 350}});
    EXPECT_THAT(Evaluate(node, 0.5), Pointwise(DoubleNear(1e-4), {0.0, 0.0, 175.0}));
    node.SetQuaternionInterpolation(static_cast<int>(FbxRotationInterpolation::kShortestArc));
    EXPECT_THAT(Evaluate(node, 0.5), Pointwise(DoubleNear(1e-4), {0.0, 0.0, -5.0}));
}

TEST(LegacyCurveNodes, TakeKeysOfOthersWithoutJumps) {
    FbxLegacyCurveNode node("R", nullptr, FbxLegacyLayerType::kRotation);
    Fill(node, {{0, 0, 0, 0, 0}, {0, 0, 0, 0, 0}, {700, 710, 720, 730, 740}});
    FbxLegacyCurveNode source("R", nullptr, FbxLegacyLayerType::kRotation);
    Fill(source, {{0, 0, 0, 0}, {0, 0, 0, 0}, {0, 350, 365, 380}});
    EXPECT_EQ(node.GetKeyCount(), 15);
    EXPECT_TRUE(node.AllKeysInterpolated(kKeyLinear));
    EXPECT_FALSE(node.AllKeysInterpolated(kKeyConstant));

    node.ReplaceKeyRange(source, {At(1), At(2)});
    EXPECT_THAT(node.GetChild(2)->GetCurve()->GetKeyValues(), ElementsAre(700, 710, 725, 730, 740));

    FbxLegacyCurveNode plain("P");
    Fill(plain, {{1, 2}, {3, 4}});
    plain.ReplaceKeyRange(source, FbxTimeRange::Infinite());
    EXPECT_THAT(plain.GetChild(0)->GetCurve()->GetKeyValues(), ElementsAre(1, 2)) << "other channels";
}

}  // namespace
}  // namespace fbxkit
