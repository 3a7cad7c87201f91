#include <gtest/gtest.h>

#include "fbxkit/deformation/pose.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

FbxMatrix4 At(double x) {
    return FbxTransformMatrix({x, 0, 0, 0}, {}, {1, 1, 1, 0});
}

class Poses : public ::testing::Test {
protected:
    FbxPose& MakePose(bool isBind) {
        FbxPose& pose = *FbxPose::CreateInContainer(&scene, "Pose");
        pose.SetPoseKind(isBind);
        return pose;
    }
    FbxNode* MakeNode() { return FbxNode::CreateInContainer(&scene, "Node"); }

    const std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxScene& scene = *FbxScene::Create(manager.get(), "Scene");
};

TEST_F(Poses, AnswerQuestionsAboutMissingEntries) {
    FbxPose& pose = MakePose(false);
    EXPECT_STREQ(pose.GetTypeName(), "RestPose");
    EXPECT_EQ(pose.AddNodeMatrix(nullptr, {}), -1);
    EXPECT_EQ(pose.GetEntryNode(5), nullptr);
    EXPECT_TRUE(pose.GetEntryMatrix(5).IsEqual({}));
    EXPECT_FALSE(pose.IsEntryLocal(5));
    EXPECT_FALSE(pose.SetEntryMatrix(5, At(1)));
    pose.RemoveEntry(5);
}

TEST_F(Poses, HaveOneMatrixForEachNode) {
    FbxPose& pose = MakePose(true);
    FbxNode* node = MakeNode();
    pose.AddNodeMatrix(MakeNode(), At(0));
    EXPECT_EQ(pose.AddNodeMatrix(node, At(1), true), 1);
    EXPECT_EQ(pose.AddNodeMatrix(node, At(2)), 1);
    EXPECT_EQ(pose.AddNodeMatrix(node, At(1), true, false), 1);
    EXPECT_EQ(pose.AddNodeMatrix(node, At(2), true, false), -1);
    EXPECT_TRUE(pose.GetEntryMatrix(1).IsEqual(At(1)));
    EXPECT_TRUE(pose.IsEntryLocal(1));
    EXPECT_EQ(pose.GetEntryCount(), 2);
    node->SetName("Hand");
    EXPECT_EQ(pose.FindNameIndex("Hand"), 1);
    EXPECT_EQ(pose.FindNameIndex("Node", true), 0);
    EXPECT_EQ(pose.FindNameIndex("Foot"), -1);
    EXPECT_FALSE(pose.Nodes().ConnectSrcObject(MakeNode())) << "without a matrix";
    EXPECT_FALSE(pose.Nodes().ConnectSrcObject(node)) << "a second time";
    EXPECT_EQ(pose.GetEntryCount(), 2);
}

TEST_F(Poses, AgreeWithOtherBindPosesWhenAsked) {
    FbxNode* node = MakeNode();
    for (const bool isBind : {true, false}) {
        FbxPose &first = MakePose(isBind), &second = MakePose(isBind);
        first.AddNodeMatrix(node, At(1));
        EXPECT_EQ(second.AddNodeMatrix(node, At(2), false, false), isBind ? -1 : 0);
    }
    EXPECT_EQ(FbxPose::FindPosesInManager(*node).size(), 3u);
    EXPECT_EQ(FbxPose::FindPosesInScene(scene, *node, FbxPose::Kind::kBind).size(), 1u);
}

/// What the conversions of axes and units do to each entry. With fewer nodes a list isn't long enough to have
/// holes.
TEST_F(Poses, MoveEntriesToTheEndWhenTheyAreMadeAnew) {
    constexpr int kCount = 10000;
    FbxPose& pose = MakePose(true);
    std::vector<FbxNode*> nodes;
    for (int i = 0; i < kCount; ++i) {
        nodes.push_back(MakeNode());
        pose.AddNodeMatrix(nodes.back(), At(i));
    }
    for (int i = kCount - 1; i >= 0; --i) {
        FbxNode* node = pose.GetEntryNode(i);
        const FbxMatrix4 matrix = pose.GetEntryMatrix(i);
        pose.RemoveEntry(i);
        EXPECT_EQ(pose.AddNodeMatrix(node, matrix), kCount - 1);
    }
    ASSERT_EQ(pose.GetEntryCount(), kCount);
    for (int i = 0; i < kCount; i += 999) {
        const int original = kCount - 1 - i;
        EXPECT_EQ(pose.GetEntryNode(i), nodes[original]);
        EXPECT_TRUE(pose.GetEntryMatrix(i).IsEqual(At(original)));
        EXPECT_EQ(pose.FindNodeIndex(nodes[original]), i);
    }
}

TEST_F(Poses, ForgetNodesThatAreDestroyed) {
    FbxPose& pose = MakePose(true);
    FbxNode *first = MakeNode(), *second = MakeNode(), *third = MakeNode();
    for (FbxNode* node : {first, second, third}) pose.AddNodeMatrix(node, At(node == third));
    first->Destroy();
    EXPECT_EQ(pose.GetEntryCount(), 2);
    EXPECT_EQ(pose.GetEntryNode(0), second);
    EXPECT_EQ(pose.FindNodeIndex(third), 1);
    EXPECT_TRUE(pose.GetEntryMatrix(1).IsEqual(At(1)));

    const FbxPose* clone = pose.Clone(FbxObject::kDeepClone, &scene)->As<FbxPose>();
    EXPECT_TRUE(clone->IsBindPose());
    EXPECT_EQ(clone->GetEntryNode(1), third);
    EXPECT_TRUE(clone->GetEntryMatrix(1).IsEqual(At(1)));
}

}  // namespace
}  // namespace fbxkit
