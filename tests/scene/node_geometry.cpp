// Where the meshes of a node are.
#include <gtest/gtest.h>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/deformation/blend_shape.h"
#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

class NodeGeometry : public testing::Test {
protected:
    FbxMesh* AddMesh(std::initializer_list<FbxVec4> points, Vector<std::int32_t> triangles = {}) {
        FbxMesh* mesh = FbxMesh::Create(manager.get(), "mesh");
        mesh->InitControlPoints(static_cast<int>(points.size()));
        std::copy(points.begin(), points.end(), mesh->GetControlPoints().begin());
        mesh->SetUniformPolygons(std::move(triangles), 3);
        node->AddNodeAttribute(mesh);
        return mesh;
    }
    void ExpectBox(const FbxVec4& expectedMinimum, const FbxVec4& expectedMaximum,
                   FbxTimeValue time = FbxTimeInfinite) {
        FbxVec4 minimum, maximum, centre;
        ASSERT_TRUE(node->ComputeBoundingBox(minimum, maximum, centre, time));
        EXPECT_TRUE(minimum.IsEqual3(expectedMinimum)) << minimum.x << ", " << minimum.y << ", " << minimum.z;
        EXPECT_TRUE(maximum.IsEqual3(expectedMaximum)) << maximum.x << ", " << maximum.y << ", " << maximum.z;
        EXPECT_TRUE(centre.IsEqual3(minimum.Sum(maximum).Scaled(0.5)));
    }

    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxNode* node = FbxNode::Create(manager.get(), "node");
};

TEST_F(NodeGeometry, BoxFollowsTransformAndGeometricOffset) {
    FbxVec4 minimum, maximum, centre;
    EXPECT_FALSE(node->ComputeBoundingBox(minimum, maximum, centre));
    AddMesh({});
    EXPECT_FALSE(node->ComputeBoundingBox(minimum, maximum, centre));

    AddMesh({{-1, -1, -1, 1}, {1, 1, 1, 1}});
    node->LclTranslation().Set({10, 0, 0});
    node->LclRotation().Set({0, 0, 90});
    ExpectBox({9, -1, -1, 0}, {11, 1, 1, 0});
    node->SetGeometricTranslation(kSourcePivotSet, {0, 5, 0, 0});  // before the rotation
    ExpectBox({4, -1, -1, 0}, {6, 1, 1, 0});
    AddMesh({{0, 0, 7, 1}});
    ExpectBox({4, -1, -1, 0}, {6, 1, 7, 0});
}

TEST_F(NodeGeometry, RayHitsTheNearestTriangle) {
    // The second triangle is farther away, the third one names a point that isn't there.
    AddMesh({{-1, -1, 0, 1}, {1, -1, 0, 1}, {0, 1, 0, 1}, {-1, -1, -3, 1}, {1, -1, -3, 1}, {0, 1, -3, 1}},
            {3, 4, 5, 0, 1, 2, 0, 1, 99});
    node->LclTranslation().Set({0, 0, 1});
    const FbxVec4 towards(0, 0, -1, 0);
    FbxVec4 hit;
    EXPECT_TRUE(node->ComputeRayIntersection(hit, {0, 0, 5, 1}, towards));
    EXPECT_TRUE(hit.IsEqual3({0, 0, 1, 0}));
    EXPECT_EQ(hit.w, 1);
    EXPECT_TRUE(node->ComputeRayIntersection(hit, {0, 0, 5, 1}, towards, true));
    EXPECT_TRUE(node->ComputeRayIntersection(hit, {0, 0, -9, 1}, {0, 0, 1, 0}));
    EXPECT_TRUE(hit.IsEqual3({0, 0, -2, 0}));
    EXPECT_FALSE(node->ComputeRayIntersection(hit, {0, 0, -9, 1}, {0, 0, 1, 0}, true));
    EXPECT_FALSE(node->ComputeRayIntersection(hit, {5, 0, 5, 1}, towards));
}

TEST_F(NodeGeometry, DeformersCountAtFiniteTimes) {
    FbxScene* scene = FbxScene::Create(manager.get(), "scene");
    node = FbxNode::CreateInContainer(scene, "node");
    node->LclTranslation().Set({10, 0, 0});
    node->LclScaling().Set({2, 2, 2});
    FbxMesh* mesh = AddMesh({{0, 0, 0, 1}, {1, 0, 0, 1}, {0, 1, 0, 1}}, {0, 1, 2});
    FbxSkin* skin = FbxSkin::Create(manager.get(), "skin");
    mesh->AddDeformer(skin);
    const FbxTimeValue time = FbxTimeValue::FromSeconds(1);
    ExpectBox({10, 0, 0, 0}, {12, 2, 0, 0}, time);  // without an animation layer

    FbxAnimStack* stack = FbxAnimStack::CreateInContainer(scene, "stack");
    FbxAnimLayer* layer = FbxAnimLayer::CreateInContainer(scene, "layer");
    stack->ConnectSrcObject(layer);
    ExpectBox({10, 0, 0, 0}, {12, 2, 0, 0}, time);  // without clusters

    // The bone has moved by 5 since it was bound. It takes the first two points along.
    FbxNode* bone = FbxNode::CreateInContainer(scene, "bone");
    bone->LclTranslation().Set({0, 0, 5});
    FbxCluster* cluster = FbxCluster::Create(manager.get(), "cluster");
    cluster->SetMode(FbxClusterMode::kNormalize);
    cluster->SetTransform(node->ComputeGlobalTransformAt());
    cluster->ConnectLinkNode(bone);
    cluster->SetIndexesAndWeights({0, 1}, {1, 1});
    skin->AddCluster(cluster);
    ExpectBox({10, 0, 0, 0}, {12, 2, 5, 0}, time);
    ExpectBox({10, 0, 0, 0}, {12, 2, 0, 0});
    FbxVec4 hit;
    EXPECT_TRUE(node->ComputeRayIntersection(hit, {10.5, 0.5, 9, 1}, {0, 0, -1, 0}, false, time));
    EXPECT_TRUE(hit.IsEqual3({10.5, 0.5, 3.75, 0}));

    // What follows the bone doesn't vanish with the node.
    cluster->AddIndexWeight(2, 1);
    node->LclScaling().Set({0, 0, 0});
    ExpectBox({10, 0, 5, 0}, {12, 2, 5, 0}, time);

    skin->Destroy();
    node->LclScaling().Set({2, 2, 2});
    FbxBlendShape* blendShape = FbxBlendShape::Create(manager.get(), "face");
    FbxBlendShapeChannel* channel = FbxBlendShapeChannel::CreateInContainer(scene, "mouth");
    FbxShape* shape = FbxShape::Create(manager.get(), "smile");
    mesh->AddDeformer(blendShape);
    blendShape->AddChannel(channel);
    channel->AddTargetShape(shape);
    shape->InitControlPoints(3);
    shape->SetControlPointAt({0, 0, 7, 1}, 2);
    layer->CreateCurveNode(channel->DeformPercent())->CreateCurve("DeformPercent")->AppendKey(time, 100);
    ExpectBox({10, 0, 0, 0}, {10, 0, 14, 0}, time);
}

TEST_F(NodeGeometry, GettersLookForTheirKind) {
    auto* other = FbxNodeAttribute::Create(manager.get(), "other");
    node->AddNodeAttribute(other);
    EXPECT_EQ(node->GetGeometry(), nullptr);
    EXPECT_EQ(node->GetMesh(), nullptr);
    FbxMesh* mesh = AddMesh({});
    EXPECT_EQ(node->GetMesh(), mesh);
    EXPECT_EQ(node->GetGeometry(), nullptr);  // only the default attribute
    node->SetDefaultAttributeIndex(1);
    EXPECT_EQ(node->GetGeometry(), mesh);
    EXPECT_EQ(node->GetNurbs(), nullptr);
}

}  // namespace
}  // namespace fbxkit
