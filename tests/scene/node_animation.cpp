// Nodes in a scene at a time: curves, layers and targets.
#include <gtest/gtest.h>

#include "fbxkit/animation/anim_evaluator.h"
#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/mathematics/matrix4.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

class NodeAnimation : public testing::Test {
protected:
    static FbxTimeValue Seconds(double seconds) { return FbxTimeValue::FromSeconds(seconds); }
    FbxNode* Node(FbxNode* parent = nullptr) {
        FbxNode* node = FbxNode::CreateInContainer(scene, "node");
        (parent ? parent : scene->GetRootNode())->AddChildNode(node);
        return node;
    }
    FbxAnimLayer* Layer() {
        FbxAnimLayer* layer = FbxAnimLayer::CreateInContainer(scene, "layer");
        stack->ConnectSrcObject(layer);
        return layer;
    }
    /// Lets a channel go from one value to another in a straight line, from second 1 to second 3.
    static FbxAnimCurve* Animate(FbxPropertyRef property, FbxAnimLayer* layer, int channel, float from,
                                 float to) {
        FbxAnimCurveNode* curveNode = layer->CreateCurveNode(property);
        FbxAnimCurve* curve = curveNode->CreateCurve("curve", channel);
        curve->AppendKey(Seconds(1), from);
        curve->AppendKey(Seconds(3), to);
        for (const int key : {0, 1}) curve->KeySetInterpolation(key, kKeyLinear);
        return curve;
    }
    static double X(const FbxNode* node, FbxTimeValue time) {
        return node->ComputeGlobalTransformAt(time).rows[3].x;
    }

    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxScene* scene = FbxScene::Create(manager.get(), "scene");
    FbxAnimStack* stack = FbxAnimStack::CreateInContainer(scene, "stack");
};

TEST_F(NodeAnimation, CurvesMoveNodesAtFiniteTimes) {
    FbxNode* parent = Node();
    FbxNode* child = Node(parent);
    child->LclTranslation().Set({1, 7, 0});
    EXPECT_EQ(parent->GetEvaluator(), scene->GetEvaluator());
    EXPECT_EQ(X(child, Seconds(2)), 1);

    FbxAnimLayer* layer = Layer();
    FbxAnimCurve* curve = Animate(parent->LclTranslation(), layer, 0, 10, 20);
    EXPECT_EQ(X(child, FbxTimeInfinite), 1);
    EXPECT_DOUBLE_EQ(X(child, Seconds(2)), 16);
    EXPECT_DOUBLE_EQ(X(child, Seconds(3)), 21);
    EXPECT_EQ(child->ComputeGlobalTransformAt(Seconds(3)).rows[3].y, 7);

    curve->KeySetValue(1, 100);
    EXPECT_DOUBLE_EQ(X(child, Seconds(3)), 21);  // keys change without notice
    scene->GetEvaluator()->Reset();
    EXPECT_DOUBLE_EQ(X(child, Seconds(3)), 101);
    layer->Mute().Set(true);
    EXPECT_EQ(X(child, Seconds(1)), 1);

    layer->Mute().Set(false);
    stack->SetLocalTimeSpan({Seconds(1), Seconds(2)});
    EXPECT_DOUBLE_EQ(X(child, Seconds(9)), 56);
}

TEST_F(NodeAnimation, LayersCombineByWhatTheyAnimate) {
    FbxNode* node = Node();
    FbxAnimLayer* base = Layer();
    FbxAnimLayer* upper = Layer();
    for (FbxAnimLayer* layer : {base, upper}) {
        Animate(node->LclTranslation(), layer, 0, 3, 3);
        Animate(node->LclScaling(), layer, 0, 3, 3);
        Animate(node->Visibility(), layer, 0, 0.25, 0.25);
    }
    Animate(node->LclRotation(), base, 2, 90, 90);
    Animate(node->LclRotation(), upper, 0, 90, 90);
    const FbxTimeValue time = Seconds(1);
    EXPECT_EQ(node->GetLocalTranslationAt(time).x, 6);
    EXPECT_EQ(node->GetLocalScalingAt(time).x, 9);
    FbxAnimEvaluator* evaluator = node->GetEvaluator();
    const auto visibility = [&](FbxTimeValue at) {
        double value = 0;
        const FbxPropertyValue& entry = evaluator->GetPropertyEntry(node->Visibility(), at);
        FbxValueConvertTo(value, entry.GetData(), entry.GetTypeCode());
        return value;
    };
    EXPECT_EQ(visibility(time), 0.5);
    EXPECT_EQ(visibility(FbxTimeInfinite), 1);

    // The upper layer turns first: Y goes to Z, where the other one leaves it.
    const FbxVec4 y = node->ComputeGlobalTransformAt(time).rows[1];
    EXPECT_NEAR(y.z, 1, 1e-9);
}

TEST_F(NodeAnimation, RotationsTakeTheShortWayWhenAsked) {
    FbxNode *node = Node(), *other = Node();
    FbxAnimLayer* layer = Layer();
    Animate(node->LclRotation(), layer, 0, 0, 350);
    EXPECT_NEAR(node->GetLocalRotationAt(Seconds(2)).x, 175, 1e-4);
    node->QuaternionInterpolate().Set(2);
    node->UpdateTransformDataFromProperties();
    node->InvalidateTransform();
    EXPECT_NEAR(node->GetLocalRotationAt(Seconds(2)).x, -5, 1e-4);

    other->QuaternionInterpolate().Set(2);
    Animate(other->LclRotation(), layer, 0, 0, 350);
    EXPECT_NEAR(other->GetLocalRotationAt(Seconds(2)).x, -5, 1e-4) << "animated afterwards";
}

/// Only old files have them.
TEST_F(NodeAnimation, SphericRotationsAreEvaluatedAsEulerXYZ) {
    FbxAnimLayer* layers[] = {Layer(), Layer()};
    const auto evaluate = [&](int order) {
        FbxNode* node = Node();
        node->RotationOrder().Set(order);
        node->RotationActive().Set(true);
        node->UpdateTransformDataFromProperties();
        node->LclRotation().Set({20, 30, 40});
        for (FbxAnimLayer* layer : layers) Animate(node->LclRotation(), layer, 1, 60, 60);
        return FbxMatrix4(node->ComputeGlobalTransformAt(Seconds(1)));
    };
    EXPECT_TRUE(evaluate(kSphericXYZ).IsEqual(evaluate(kEulerXYZ)));
}

TEST_F(NodeAnimation, SpanCoversAllBelowTheNode) {
    FbxNode* node = Node();
    FbxTimeRange span;
    EXPECT_FALSE(node->GetAnimationSpan(span));
    Animate(Node(node)->LclTranslation(), Layer(), 0, 0, 1);
    EXPECT_TRUE(node->GetAnimationSpan(span));
    EXPECT_EQ(span, (FbxTimeRange{Seconds(1), Seconds(3)}));
    EXPECT_FALSE(Node()->GetAnimationSpan(span));
    EXPECT_FALSE(node->GetAnimationSpan(span, stack, 1));
}

TEST_F(NodeAnimation, NodesLookAtTheirTargets) {
    FbxNode* parent = Node();
    parent->LclTranslation().Set({0, 0, 5});
    parent->LclRotation().Set({10, 20, 30});
    parent->LclScaling().Set({2, 2, 2});
    FbxNode* node = Node(parent);
    node->LclScaling().Set({3, 1, 1});
    FbxNode* target = Node();
    target->LclTranslation().Set({0, 100, 5});
    node->SetLookAtTarget(target);

    const auto aimed = [&](bool force) {
        return node->ComputeGlobalTransformAt(FbxTimeInfinite, kSourcePivotSet, true, force);
    };
    const FbxTransformMatrix global = aimed(false);
    EXPECT_TRUE(global.rows[0].IsEqual3({0, 6, 0, 0}));  // its X axis, with its scaling
    EXPECT_TRUE(global.rows[3].IsEqual3({0, 0, 5, 0}));
    EXPECT_TRUE(global.HasNonNegativeDeterminant());

    FbxNode* up = Node();
    up->LclTranslation().Set({0, 0, 50});
    node->SetUpVectorTarget(up);
    EXPECT_TRUE(aimed(false).rows[1].IsEqual3({0, 0, 2, 0}));
    node->SetPostTargetRotation({90, 0, 0, 0});
    EXPECT_TRUE(aimed(true).rows[2].IsEqual3({0, 0, -2, 0}));

    // Its own child can't be looked at: it would turn with the node.
    FbxNode* child = Node(node);
    child->LclTranslation().Set({0, 1, 0});
    const FbxTransformMatrix plain =
        node->ComputeGlobalTransformAt(FbxTimeInfinite, kSourcePivotSet, false, true);
    node->SetLookAtTarget(child);
    EXPECT_EQ(aimed(true).CompareWithin(plain, 1e-12), 0);
}

// The evaluator of the manager knows no animation.
TEST_F(NodeAnimation, EvaluatorsDoNotMixTheirResults) {
    FbxNode* parent = Node();
    FbxNode* child = Node(parent);
    child->LclTranslation().Set({1, 0, 0});
    Animate(parent->LclTranslation(), Layer(), 0, 10, 20);
    EXPECT_DOUBLE_EQ(X(child, Seconds(2)), 16);
    manager->GetDefaultEvaluator<FbxAnimEvaluator>()->EvaluateNode(*parent, {.time = Seconds(2)});
    EXPECT_DOUBLE_EQ(child->ComputeLocalTransformAt(Seconds(2)).rows[3].x, 1);
}

// A scene's evaluator may go before the scene.
TEST_F(NodeAnimation, SceneForgetsItsEvaluator) {
    FbxNode* node = Node();
    scene->GetEvaluator()->Destroy();
    EXPECT_EQ(scene->GetEvaluator(), nullptr);
    EXPECT_EQ(X(node, FbxTimeInfinite), 0);
}

}  // namespace
}  // namespace fbxkit
