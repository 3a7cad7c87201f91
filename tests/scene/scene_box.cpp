#include "fbxkit/scene/scene_box.h"

#include <gtest/gtest.h>

#include <cmath>

#include "fbxkit/geometry/mesh.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

class SceneBox : public testing::Test {
protected:
    FbxNode* MakeNode(const FbxVec3& low, const FbxVec3& high) {
        FbxNode* node = FbxNode::CreateInContainer(&scene, "");
        FbxMesh* mesh = FbxMesh::CreateInContainer(&scene, "");
        mesh->SetControlPointAt(low, 0);
        mesh->SetControlPointAt(high, 1);
        node->AddNodeAttribute(mesh);
        scene.GetRootNode()->AddChildNode(node);
        return node;
    }
    bool Compute(bool selectedOnly = false) {
        return FbxComputeSceneBox(scene, minimum, maximum, centre, selectedOnly);
    }
    void ExpectBox(const FbxVec4& low, const FbxVec4& high) {
        EXPECT_TRUE(minimum.IsEqual3(low) && maximum.IsEqual3(high));
        EXPECT_TRUE(centre.IsEqual3(low.Sum(high).Scaled(0.5)));
    }

    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxScene& scene = *FbxScene::Create(manager.get(), "");
    FbxVec4 minimum, maximum, centre;
};

TEST_F(SceneBox, HoldsAllMeshesThatAreShown) {
    EXPECT_FALSE(Compute());
    FbxNode* first = MakeNode({0, 0, 0}, {1, 1, 1});
    MakeNode({2, -1, 0}, {3, 0, 5});
    MakeNode({-100, -100, -100}, {0, 0, 0})->Show().Set(false);
    MakeNode({NAN, 0, 0}, {NAN, 0, 0});
    MakeNode({0, 0, 0}, {1, 1, 1})->LclTranslation().Set({INFINITY, 0, 0});
    EXPECT_TRUE(Compute());
    ExpectBox({0, -1, 0, 0}, {3, 1, 5, 0});

    EXPECT_FALSE(Compute(true));
    first->SetTagFlag(true);
    EXPECT_TRUE(Compute(true));
    ExpectBox({0, 0, 0, 0}, {1, 1, 1, 0});
    EXPECT_EQ(FbxGeometryFarthestControlPoint(*first).y, 1);
}

TEST_F(SceneBox, PlacesASharedMeshWithEachNode) {
    FbxNode* first = MakeNode({0, 0, 0}, {1, 1, 1});
    FbxNode* second = FbxNode::CreateInContainer(&scene, "");
    second->AddNodeAttribute(first->GetNodeAttribute());
    second->LclTranslation().Set({10, 0, 0});
    EXPECT_TRUE(Compute());
    ExpectBox({0, 0, 0, 0}, {11, 1, 1, 0});
}

}  // namespace
}  // namespace fbxkit
