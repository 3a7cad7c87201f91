#include <gmock/gmock.h>

#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/object/clone_map.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

using ::testing::ElementsAre;

class Skins : public ::testing::Test {
protected:
    FbxSkin& MakeSkin(int clusterCount) {
        FbxSkin& skin = *FbxSkin::Create(manager.get(), "Skin");
        for (int i = 0; i < clusterCount; ++i) {
            FbxCluster* cluster = FbxCluster::Create(manager.get(), "Cluster");
            cluster->ConnectLinkNode(FbxNode::Create(manager.get(), "Bone"));
            cluster->AddIndexWeight(i, 0.5);
            skin.AddCluster(cluster);
        }
        return skin;
    }

    const std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
};

TEST_F(Skins, GiveCopiesAndClonesClustersOfTheirOwn) {
    const FbxSkin& skin = MakeSkin(3);
    FbxSkin& copy = *FbxSkin::Create(manager.get(), "Copy");
    copy.Copy(skin);
    FbxCloneMap clones;
    const FbxSkin* clone = skin.Clone(FbxObject::kDeepClone, nullptr, &clones)->As<FbxSkin>();

    for (const FbxSkin* other : {&std::as_const(copy), clone}) {
        ASSERT_EQ(other->GetClusterCount(), 3);
        for (int i = 0; i < 3; ++i) {
            const FbxCluster *cluster = other->GetCluster(i), *original = skin.GetCluster(i);
            EXPECT_NE(cluster, original);
            EXPECT_EQ(cluster->GetLinkNode(), original->GetLinkNode());
            EXPECT_THAT(cluster->GetIndexes(), ElementsAre(i));
            EXPECT_THAT(cluster->GetWeights(), ElementsAre(0.5));
        }
    }
    EXPECT_EQ(clones.at(skin.GetCluster(1)).clone, clone->GetCluster(1));
}

TEST_F(Skins, ClampBlendWeightsThatAreAddedOneByOne) {
    FbxSkin& skin = MakeSkin(0);
    skin.AddBlendIndexWeight(4, -0.2);
    skin.AddBlendIndexWeight(-1, 0.5);
    skin.AddBlendIndexWeight(5, 1.3);
    EXPECT_THAT(skin.GetBlendIndexes(), ElementsAre(4, 5));
    EXPECT_THAT(skin.GetBlendWeights(), ElementsAre(0, 1));
}

TEST_F(Skins, LetOnlyTheirOwnClustersGo) {
    FbxSkin& skin = MakeSkin(2);
    FbxCluster* cluster = skin.GetCluster(0);
    EXPECT_EQ(skin.RemoveCluster(cluster), cluster);
    EXPECT_EQ(skin.RemoveCluster(cluster), nullptr);
    EXPECT_EQ(skin.GetClusterCount(), 1);
}

TEST_F(Skins, ClustersHaveAsManyWeightsAsIndices) {
    FbxCluster& cluster = *FbxCluster::Create(manager.get(), "Cluster");
    cluster.SetIndexesAndWeights({3, 1, 4}, {0.25});
    EXPECT_THAT(cluster.GetWeights(), ElementsAre(0.25, 0, 0));
    cluster.SetIndexesAndWeights({3}, {0.25, 0.5});
    cluster.AddIndexWeight(-1, 1);
    cluster.AddIndexWeight(7, 1.7);
    EXPECT_THAT(cluster.GetIndexes(), ElementsAre(3, 7));
    EXPECT_THAT(cluster.GetWeights(), ElementsAre(0.25, 1.7));
}

TEST_F(Skins, ClustersKeepBindTransformsWithoutShear) {
    FbxCluster& cluster = *FbxCluster::Create(manager.get(), "Cluster");
    const FbxTransformMatrix plain({1, 2, 3, 0}, {10, 20, 30, 0}, {2, 2, 4, 0});
    cluster.SetTransform(plain);
    EXPECT_TRUE(cluster.GetTransform().IsEqual(plain));

    FbxTransformMatrix sheared;
    sheared.SetRow(1, {0.5, 1, 0, 0});
    cluster.SetTransformLink(sheared);
    const FbxTransformMatrix& link = cluster.GetTransformLink();
    EXPECT_NEAR(link.GetRow(0).Dot3(link.GetRow(1)), 0, 1e-12);

    EXPECT_FALSE(cluster.HasTransformParent());
    cluster.SetTransformParent(plain);
    EXPECT_TRUE(cluster.HasTransformParent());
}

TEST_F(Skins, ClustersForgetTheirNodesWhenTheyAreReset) {
    FbxCluster& cluster = *MakeSkin(1).GetCluster(0);
    FbxNode* model = FbxNode::Create(manager.get(), "Model");
    cluster.ConnectAssociateModel(FbxNode::Create(manager.get(), "Former"));
    cluster.ConnectAssociateModel(model);
    EXPECT_EQ(cluster.GetAssociateModel(), model);
    EXPECT_EQ(cluster.GetAssociateModelName(), "Model");
    EXPECT_EQ(cluster.GetLinkName(), "Bone");

    cluster.SetMode(FbxClusterMode::kTotalOne);
    cluster.Reset();
    EXPECT_EQ(cluster.GetAssociateModel(), nullptr);
    EXPECT_EQ(cluster.GetLinkNode(), nullptr);
    EXPECT_EQ(cluster.GetLinkName(), "");
    EXPECT_EQ(cluster.GetMode(), FbxClusterMode::kAdditive);
    EXPECT_EQ(cluster.GetIndexCount(), 0);
}

}  // namespace
}  // namespace fbxkit
