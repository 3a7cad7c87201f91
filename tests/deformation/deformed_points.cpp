// Where blend shapes and skins move control points.
#include <gtest/gtest.h>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/deformation/blend_shape.h"
#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/deformed_points.h"
#include "fbxkit/deformation/pose.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

using Mode = FbxClusterMode;
using Type = FbxSkinningType;

class DeformedPoints : public testing::Test {
protected:
    DeformedPoints() {
        stack->ConnectSrcObject(layer);
        mesh->InitControlPoints(static_cast<int>(points.size()));
        node->AddNodeAttribute(mesh);
        mesh->AddDeformer(skin);
        mesh->AddDeformer(blendShape);
    }

    FbxNode* AddNode(const FbxVec3& translation, const FbxVec3& rotation = {}, FbxNode* parent = nullptr) {
        FbxNode* added = FbxNode::CreateInContainer(scene, "");
        (parent ? parent : scene->GetRootNode())->AddChildNode(added);
        added->LclTranslation().Set(translation);
        added->LclRotation().Set(rotation);
        return added;
    }
    /// Adds a cluster whose link was at the origin when the points were bound.
    FbxCluster* AddCluster(FbxNode* link, double weight, Mode mode = Mode::kNormalize) {
        FbxCluster* cluster = FbxCluster::CreateInContainer(scene, "");
        cluster->SetMode(mode);
        cluster->ConnectLinkNode(link);
        cluster->AddIndexWeight(0, weight);
        skin->AddCluster(cluster);
        return cluster;
    }
    void AddTarget(FbxBlendShapeChannel* channel, const FbxVec4& place, double fullWeight) {
        FbxShape* shape = FbxShape::CreateInContainer(scene, "");
        shape->InitControlPoints(static_cast<int>(points.size()));
        shape->SetControlPointAt(place, 0);
        channel->AddTargetShape(shape, fullWeight);
    }
    FbxVec4 Skinned(const FbxVec4& point, const FbxTransformMatrix* global = nullptr,
                    const FbxPose* pose = nullptr) {
        points[0] = point;
        EXPECT_TRUE(evaluator.Init(node, mesh));
        EXPECT_TRUE(evaluator.ApplySkin(points, time, global, pose));
        return points[0];
    }
    void ClearSkin() {
        for (FbxCluster* cluster : skin->GetSrcObjects<FbxCluster>()) cluster->Destroy();
    }

    const std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxScene* scene = FbxScene::Create(manager.get(), "");
    FbxAnimStack* stack = FbxAnimStack::CreateInContainer(scene, "");
    FbxAnimLayer* layer = FbxAnimLayer::CreateInContainer(scene, "");
    FbxNode* node = AddNode({});
    FbxMesh* mesh = FbxMesh::CreateInContainer(scene, "");
    FbxSkin* skin = FbxSkin::CreateInContainer(scene, "");
    FbxBlendShape* blendShape = FbxBlendShape::CreateInContainer(scene, "");
    const FbxTimeValue time = FbxTimeValue::FromSeconds(1);
    std::vector<FbxVec4> points{3};
    FbxDeformedPointsEvaluator evaluator;
};

void ExpectPoint(const FbxVec4& point, const FbxVec4& expected, std::string_view what = "") {
    EXPECT_TRUE(point.IsEqual3(expected)) << what << ": " << point.x << ", " << point.y << ", " << point.z;
    EXPECT_EQ(point.w, expected.w) << what;
}

TEST_F(DeformedPoints, NeedAnAnimatedSceneAndAGeometryOfTheNode) {
    EXPECT_FALSE(evaluator.Init(AddNode({}), mesh));
    EXPECT_FALSE(evaluator.Init(node, nullptr));
    EXPECT_TRUE(evaluator.Init(node, mesh));
    layer->Destroy();
    EXPECT_FALSE(evaluator.Init(node, mesh));
    EXPECT_FALSE(evaluator.ApplyBlendShapes(points, time));
    EXPECT_FALSE(evaluator.ApplySkin(points, time));
}

TEST_F(DeformedPoints, FollowAnimatedChannelsThroughTheirTargets) {
    FbxBlendShapeChannel* channel = FbxBlendShapeChannel::CreateInContainer(scene, "");
    blendShape->AddChannel(channel);
    AddTarget(channel, {10, 0, 0, 1}, 50);
    const auto moved = [&] {
        points[0] = {0, 2, 0, 1};
        EXPECT_TRUE(evaluator.ApplyBlendShapes(points, time));
        return points[0];
    };
    ASSERT_TRUE(evaluator.Init(node, mesh));
    channel->DeformPercent().Set(50);
    ExpectPoint(moved(), {0, 2, 0, 1}, "not animated");

    FbxAnimCurve* curve = layer->CreateCurveNode(channel->DeformPercent())->CreateCurve("DeformPercent");
    ExpectPoint(moved(), {0, 2, 0, 1}, "no keys");
    curve->AppendKey(time, 50);
    ExpectPoint(moved(), {5, 1, 0, 1}, "one target");
    curve->KeySetValue(0, 51);
    ExpectPoint(moved(), {0, 2, 0, 1}, "beyond the last target");

    AddTarget(channel, {0, 0, 8, 1}, 100);
    const struct {
        float percentage;
        FbxVec4 place;
    } cases[] = {{25, {5, 1, 0, 1}}, {50, {10, 0, 0, 1}}, {75, {5, 0, 4, 1}}, {100, {0, 0, 8, 1}}};
    for (const auto& c : cases) {
        curve->KeySetValue(0, c.percentage);
        ExpectPoint(moved(), c.place, std::to_string(c.percentage));
    }
    channel->GetTargetShape(1)->SetControlPointCount(1);
    ExpectPoint(moved(), {0, 2, 0, 1}, "a target that lacks points");
}

TEST_F(DeformedPoints, FollowClustersByTheirMode) {
    // The link has moved by 8 and turned by 90 degrees: x goes to y.
    FbxNode* link = AddNode({8, 0, 0}, {0, 0, 90});
    const struct {
        Type type;
        Mode mode;
        FbxVec4 place;
    } cases[] = {
        {Type::kLinear, Mode::kNormalize, {8, 2, 0, 5}},
        {Type::kRigid, Mode::kTotalOne, {5, 1, 0, 5}},
        {Type::kLinear, Mode::kAdditive, {5, 1, 0, 5}},
        {Type::kDualQuaternion, Mode::kNormalize, {8, 2, 0, 5}},
        {Type::kDualQuaternion, Mode::kTotalOne, {5, 1, 0, 5}},
        {Type::kDualQuaternion, Mode::kAdditive, {8, 2, 0, 5}},
        {static_cast<Type>(7), Mode::kNormalize, {2, 0, 0, 5}},
    };
    for (const auto& c : cases) {
        AddCluster(link, 0.5, c.mode);
        skin->SetSkinningType(c.type);
        const std::string what = std::to_string(int(c.type)) + " " + std::to_string(int(c.mode));
        ExpectPoint(Skinned({2, 0, 0, 5}), c.place, what);
        ClearSkin();
    }
    ExpectPoint(Skinned({2, 0, 0, 5}), {2, 0, 0, 5}, "no clusters");
}

TEST_F(DeformedPoints, AreSharedByClusters) {
    // Half way between no turn and one of 180 degrees, a sum of matrices collapses and a rotation doesn't.
    AddCluster(AddNode({}), 1);
    AddCluster(AddNode({}, {0, 0, 180}), 1);
    ExpectPoint(Skinned({2, 0, 1, 1}), {0, 0, 1, 1});
    skin->SetSkinningType(Type::kDualQuaternion);
    ExpectPoint(Skinned({2, 0, 1, 1}), {0, 2, 1, 1});

    skin->SetSkinningType(Type::kBlend);
    ExpectPoint(Skinned({2, 0, 1, 1}), {0, 0, 1, 1}, "without a blend weight");
    for (const std::int32_t index : {-1, 0, 3}) skin->AddBlendIndexWeight(index, 0.25);
    ExpectPoint(Skinned({2, 0, 1, 1}), {0, 0.5, 1, 1});

    // Quaternions of turns by more than 180 degrees from each other have to be subtracted.
    ClearSkin();
    skin->SetSkinningType(Type::kDualQuaternion);
    AddCluster(AddNode({}, {0, 0, 170}), 1);
    AddCluster(AddNode({}, {0, 0, -170}), 1);
    ExpectPoint(Skinned({2, 0, 1, 1}), {-2, 0, 1, 1});
}

TEST_F(DeformedPoints, IgnoreIndicesOutsideTheGeometry) {
    FbxCluster* cluster = AddCluster(AddNode({1, 0, 0}), 1);
    cluster->SetIndexesAndWeights({-1, 3, INT32_MIN, INT32_MAX, 1, 2}, {1, 1, 1, 1, 0, 1});
    for (const Type type : {Type::kLinear, Type::kDualQuaternion, Type::kBlend}) {
        skin->SetSkinningType(type);
        skin->SetBlendArrays({-1, 3, 2}, {1, 1});
        std::fill(points.begin(), points.end(), FbxVec4());
        ExpectPoint(Skinned({}), {});
        ExpectPoint(points[1], {}, "weight 0");
        ExpectPoint(points[2], {1, 0, 0, 0});
    }
}

TEST_F(DeformedPoints, StartFromWhereTheyWereBound) {
    node->SetGeometricTranslation(kSourcePivotSet, {0, 0, 1, 0});
    FbxNode* link = AddNode({0, 5, 0});
    FbxCluster* cluster = AddCluster(link, 1);
    cluster->SetTransform({{10, 0, 0, 0}, {}, {2, 2, 2, 0}});
    cluster->SetTransformLink({{0, 4, 0, 0}, {}, {1, 1, 1, 0}});
    ExpectPoint(Skinned({1, 0, 0, 1}), {12, 1, 2, 1});
    const FbxTransformMatrix global({0, 1, 0, 0}, {}, {2, 2, 2, 0});
    ExpectPoint(Skinned({1, 0, 0, 1}, &global), {6, 0, 1, 1});

    // Against an associate model only the difference counts, and that is for the geometry's own space.
    FbxNode* model = AddNode({0, 3, 0});
    cluster->SetMode(Mode::kAdditive);
    cluster->ConnectAssociateModel(model);
    ExpectPoint(Skinned({1, 0, 0, 1}), {1, -1, 0, 1});
    cluster->SetAssociateModelTransform({{0, 2, 0, 0}, {}, {1, 1, 1, 0}});
    ExpectPoint(Skinned({1, 0, 0, 1}), {1, 0, 0, 1});
}

TEST_F(DeformedPoints, TakeNodesFromAPose) {
    FbxNode* parent = AddNode({100, 0, 0});
    FbxNode* link = AddNode({0, 100, 0}, {}, parent);
    AddCluster(link, 1);
    FbxPose* pose = FbxPose::CreateInContainer(scene, "");
    const auto at = [](double x, double y) { return FbxMatrix4({x, y, 0, 0}, {}, {1, 1, 1, 0}); };
    ExpectPoint(Skinned({}, nullptr, pose), {100, 100, 0, 0}, "not in the pose");
    pose->AddNodeMatrix(link, at(0, 7), true);
    ExpectPoint(Skinned({}, nullptr, pose), {100, 7, 0, 0}, "relative to the parent");
    pose->AddNodeMatrix(parent, at(5, 0));
    ExpectPoint(Skinned({}, nullptr, pose), {5, 7, 0, 0}, "whose place is in the pose, too");
    pose->SetPoseKind(true);
    ExpectPoint(Skinned({}, nullptr, pose), {0, 7, 0, 0}, "bind poses have global matrices");
}

}  // namespace
}  // namespace fbxkit
