// Stacks, layers and curve nodes, and how properties find their curves.
#include "fbxkit/animation/curve_node.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/object/take_record.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

using testing::ElementsAre;

class CurveNodes : public testing::Test {
protected:
    FbxAnimLayer* AddLayer(FbxAnimStack* owner, const char* name) {
        FbxAnimLayer* layer = FbxAnimLayer::CreateInContainer(scene, name);
        owner->ConnectSourceMember(layer);
        return layer;
    }

    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxScene* scene = FbxScene::Create(manager.get(), "Scene");
    FbxAnimStack* stack = FbxAnimStack::CreateInContainer(scene, "Take 001");
    FbxAnimLayer* layer = AddLayer(stack, "Base");
    FbxAnimLayer* upperLayer = AddLayer(stack, "Upper");
    FbxNode* node = FbxNode::CreateInContainer(scene, "Arm");
};

std::vector<std::string> ChannelNames(const FbxAnimCurveNode& curveNode) {
    std::vector<std::string> names;
    for (const FbxPropertyRef& channel : curveNode.GetChannels()) names.push_back(channel.GetName());
    return names;
}

TEST_F(CurveNodes, HaveAChannelForEachNumberOfTheProperty) {
    node->LclTranslation().Set({1, 2, 3});
    FbxAnimCurveNode* translation = FbxGetCurveNode(node->LclTranslation(), layer, true);
    ASSERT_TRUE(translation);
    EXPECT_STREQ(translation->GetName(), "T");
    EXPECT_THAT(ChannelNames(*translation), ElementsAre("X", "Y", "Z"));
    EXPECT_EQ(translation->GetChannelProperty(2).Get<double>(), 3);
    EXPECT_EQ(translation->GetAnimatedTransform(), FbxAnimatedTransform::kTranslation);
    EXPECT_TRUE(node->LclTranslation().HasFlag(FbxPropertyFlag::kAnimated));

    struct Case {
        FbxValueType type;
        std::vector<std::string> channels;
    };
    const Case cases[] = {
        {kBoolType, {"Own"}},
        {kEnumType, {"Own"}},
        {kVector2Type, {"X", "Y"}},
        {kColorType, {"X", "Y", "Z"}},
        {kColorAndAlphaType, {"X", "Y", "Z", "W"}},
        {kKStringType, {}},
    };
    for (const Case& c : cases) {
        FbxPropertyRef property = node->RootProperty().CreateChild("Own", c.type);
        EXPECT_FALSE(FbxGetCurveNode(property, layer, true)) << "not animatable";
        property.ModifyFlag(FbxPropertyFlag::kAnimatable, true);
        const FbxAnimCurveNode* made = FbxGetCurveNode(property, layer, true);
        ASSERT_TRUE(made);
        EXPECT_EQ(ChannelNames(*made), c.channels) << c.type.GetName();
    }
}

/// Files group the channels below a compound property.
TEST_F(CurveNodes, FindTheChannelsThatAFileGaveThem) {
    auto* curveNode = FbxAnimCurveNode::CreateInContainer(scene, "R");
    FbxPropertyRef group = curveNode->RootProperty().CreateChild("d", kCompoundType);
    for (const char* axis : {"X", "Y"}) group.CreateChild(axis, kNumberType);
    EXPECT_THAT(ChannelNames(*curveNode), ElementsAre("X", "Y"));
    EXPECT_EQ(curveNode->GetChannelIndex("Y"), 1);
    EXPECT_EQ(curveNode->GetChannelIndex("y"), -1);
    EXPECT_EQ(curveNode->GetChannelIndex(""), 0);
    EXPECT_FALSE(curveNode->GetChannelProperty(2).IsValid());
    EXPECT_FALSE(curveNode->GetChannelProperty(-1).IsValid());
}

TEST_F(CurveNodes, BelongToOneLayerEach) {
    const FbxPropertyRef rotation = node->LclRotation();
    EXPECT_FALSE(FbxGetCurveNode(rotation, layer));
    FbxAnimCurveNode* base = FbxGetCurveNode(rotation, layer, true);
    FbxAnimCurveNode* upper = FbxGetCurveNode(rotation, upperLayer, true);
    EXPECT_NE(base, upper);
    EXPECT_EQ(FbxGetCurveNode(rotation, layer, true), base);
    EXPECT_EQ(FbxGetCurveNode(rotation, upperLayer), upper);
    EXPECT_EQ(FbxGetCurveNodeInStack(rotation), base);
    EXPECT_EQ(FbxGetCurveNodeInCurrentLayer(rotation), base);

    EXPECT_FALSE(FbxIsAnimated(rotation));
    FbxGetCurve(rotation, upperLayer, "R", "Y", true)->AppendKey({}, 5);
    EXPECT_FALSE(FbxIsAnimated(rotation));
    EXPECT_TRUE(FbxIsAnimated(rotation, upperLayer));
    EXPECT_EQ(FbxGetCurve(rotation, upperLayer, "R", "Y"), upper->GetCurve(1));
    EXPECT_FALSE(FbxGetCurve(rotation, upperLayer, "R", "Q", true));
}

TEST_F(CurveNodes, GiveAndTakeCurves) {
    node->LclTranslation().Set({1, 2, 3});
    FbxAnimCurveNode* curveNode = FbxGetCurveNode(node->LclTranslation(), layer, true);
    FbxAnimCurve* curve = curveNode->CreateCurve("height", 1);
    ASSERT_TRUE(curve);
    EXPECT_EQ(curve->GetDefaultValue(), 2);
    EXPECT_FALSE(curveNode->IsAnimated());
    FbxTimeRange range = {FbxTimeInfinite, FbxTimeMinusInfinite};
    EXPECT_FALSE(curveNode->GetAnimationInterval(range));

    curve->AppendKey(FbxTimeValue(10), 1);
    curve->AppendKey(FbxTimeValue(30), 2);
    EXPECT_TRUE(curveNode->IsAnimated());
    EXPECT_TRUE(curveNode->GetAnimationInterval(range));
    EXPECT_EQ(range, (FbxTimeRange{FbxTimeValue(10), FbxTimeValue(30)}));

    EXPECT_TRUE(curveNode->DisconnectFromChannel(curve, 1));
    EXPECT_FALSE(curveNode->DisconnectFromChannel(curve, 1));
    EXPECT_FALSE(curveNode->ConnectToChannel(curve, 3));
    EXPECT_TRUE(curveNode->ConnectToChannel(curve, 2));
    EXPECT_TRUE(curveNode->ConnectToChannel(curve, 2));
    EXPECT_EQ(curveNode->GetCurveCount(2), 1);
    EXPECT_EQ(curve->KeyGetCount(), 2);
}

TEST_F(CurveNodes, EndWhenTheyLieInARing) {
    auto* first = FbxAnimCurveNode::CreateInContainer(scene, "first");
    auto* second = FbxAnimCurveNode::CreateInContainer(scene, "second");
    first->ConnectSrcObject(second);
    second->ConnectSrcObject(first);
    EXPECT_FALSE(first->IsAnimated(true));
    second->CreateChannelsFor(node->LclTranslation());
    FbxAnimCurve* curve = first->CreateCurveByName("second", "Z");
    ASSERT_TRUE(curve);
    EXPECT_EQ(second->GetCurve(2), curve);
    curve->AppendKey({}, 1);
    EXPECT_TRUE(first->IsAnimated(true));
    EXPECT_FALSE(first->IsAnimated());
}

TEST_F(CurveNodes, AreCollectedByStackAndByObject) {
    FbxAnimCurve* shared = FbxGetCurve(node->LclTranslation(), upperLayer, "T", "X", true);
    FbxGetCurveNode(node->LclTranslation(), upperLayer)->ConnectToChannel(shared, 1);
    FbxAnimCurve* own = FbxGetCurve(node->LclRotation(), layer, "R", "X", true);
    auto* other = FbxNode::CreateInContainer(scene, "Leg");
    FbxAnimCurve* foreign = FbxGetCurve(other->LclRotation(), layer, "R", "X", true);
    EXPECT_THAT(FbxAnimCollectStackCurves(*stack), ElementsAre(own, foreign, shared));
    EXPECT_THAT(FbxAnimCollectObjectCurves(*node, *stack), ElementsAre(own, shared));
}

TEST_F(CurveNodes, AreClonedWithTheirSettings) {
    FbxAnimCurve* curve = FbxGetCurve(node->LclRotation(), layer, "R", "X", true);
    curve->AppendKey(FbxTimeValue(3), 4);
    auto* clone = static_cast<FbxAnimCurve*>(curve->Clone(FbxObject::kDeepClone, scene));
    EXPECT_EQ(clone->KeyGetValue(0), 4);
    FbxAnimCurve* bare = FbxAnimCurve::Create(manager.get(), "bare");
    curve->SetColor({1, 0.5F, 0});
    bare->CopyFrom(*curve, false);
    EXPECT_EQ(bare->KeyGetCount(), 0);
    EXPECT_EQ(bare->GetColor(), curve->GetColor());

    FbxAnimCurveNode* curveNode = FbxGetCurveNode(node->LclRotation(), layer);
    EXPECT_FALSE(curveNode->SetQuaternionInterpolation(5));
    EXPECT_TRUE(curveNode->SetQuaternionInterpolation(2));
    auto* nodeClone = static_cast<FbxAnimCurveNode*>(curveNode->Clone(FbxObject::kDeepClone, scene));
    EXPECT_EQ(nodeClone->GetQuaternionInterpolation(), 2);
    EXPECT_EQ(nodeClone->GetAnimatedTransform(), FbxAnimatedTransform::kRotation);
    EXPECT_THAT(ChannelNames(*nodeClone), ElementsAre("X", "Y", "Z"));
}

TEST_F(CurveNodes, FollowTheTakeRecordOfTheirStack) {
    FbxTakeRecord take;
    take.comments = "walks";
    take.localTimeSpan = {FbxTimeValue(5), FbxTimeValue(2)};
    take.referenceTimeSpan = {FbxTimeValue(1), FbxTimeValue(9)};
    stack->ResetFromTakeRecord(take);
    EXPECT_EQ(stack->GetLocalTimeSpan(), take.localTimeSpan);
    EXPECT_EQ(stack->GetReferenceTimeSpan(), take.referenceTimeSpan);
    EXPECT_EQ(stack->Description().Get(), "walks");
}

}  // namespace
}  // namespace fbxkit
