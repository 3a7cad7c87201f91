#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/object/clone_map.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/rigging/character.h"
#include "fbxkit/rigging/character_pose.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

class CharacterPoses : public testing::Test {
protected:
    FbxCharacterPose& MakePose() { return *FbxCharacterPose::CreateInContainer(&scene, "Pose"); }
    /// The hips stand at (0, 5, 0), below a node that is at (1, 0, 0).
    static void PlaceHips(const FbxCharacterPose& pose) {
        FbxNode* above = FbxNode::CreateInContainer(pose.GetPoseScene(), "Above");
        FbxNode* hips = FbxNode::CreateInContainer(pose.GetPoseScene(), "Hips");
        pose.GetRootNode()->AddChildNode(above);
        above->AddChildNode(hips);
        above->LclTranslation().Set({1, 0, 0});
        hips->LclTranslation().Set({0, 5, 0});
        FbxCharacterLinkEntry link;
        link.node = hips;
        link.translationOffset = {0, 0, 2};
        pose.GetCharacter()->AssignLink(kHipsLink, link);
    }

    const std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxScene& scene = *FbxScene::Create(manager.get(), "Scene");
};

TEST_F(CharacterPoses, SayWhereLinksAre) {
    const FbxCharacterPose& pose = MakePose();
    EXPECT_STREQ(pose.GetCharacter()->GetName(), "PoseCharacter");
    EXPECT_EQ(scene.GetCharacterCount(), 0) << "that one isn't in the scene of the pose";
    PlaceHips(pose);

    FbxTransformMatrix offset, global;
    FbxVec4 translation, rotation, scaling;
    ASSERT_TRUE(pose.GetLinkOffset(kHipsLink, offset));
    ASSERT_TRUE(pose.GetLinkLocalTransform(kHipsLink, translation, rotation, scaling));
    ASSERT_TRUE(pose.GetLinkGlobalTransform(kHipsLink, global));
    EXPECT_EQ(offset.GetTranslation().z, 2);
    EXPECT_EQ(translation.y, 5);
    EXPECT_EQ(scaling.x, 1);
    EXPECT_EQ(global.GetTranslation().x, 1);

    EXPECT_FALSE(pose.GetLinkOffset(kReferenceLink, offset));
    EXPECT_FALSE(pose.GetLinkLocalTransform(kReferenceLink, translation, rotation, scaling));
    EXPECT_FALSE(pose.GetLinkGlobalTransform(kReferenceLink, global));
    EXPECT_EQ(offset.GetTranslation().z, 2);
}

TEST_F(CharacterPoses, HaveTheirScenesToThemselves) {
    const int sceneCount = manager->DocumentCount();
    FbxCharacterPose& pose = MakePose();
    PlaceHips(pose);
    FbxCharacterPose& copy = MakePose();
    copy.Copy(pose);
    EXPECT_EQ(copy.GetPoseScene(), nullptr);
    EXPECT_EQ(copy.GetCharacter(), nullptr);
    EXPECT_EQ(copy.GetRootNode(), nullptr);
    EXPECT_EQ(copy.ResetPoseScene(), -1);

    FbxCloneMap map;
    map[&pose];
    FbxObject* clone = pose.Clone(FbxObject::kDeepClone, &scene, &map);
    EXPECT_EQ(pose.Clone(FbxObject::kDeepClone, &scene, &map), clone) << "made before";
    const auto* clonedPose = clone->As<FbxCharacterPose>();
    ASSERT_NE(clonedPose->GetCharacter(), nullptr);
    EXPECT_NE(clonedPose->GetCharacter(), pose.GetCharacter());
    const FbxNode* clonedHips = clonedPose->GetRootNode()->GetChildNodeAt(0)->GetChildNodeAt(0);
    EXPECT_EQ(clonedPose->GetCharacter()->GetLink(kHipsLink)->node, clonedHips);
    EXPECT_NE(pose.GetCharacter()->GetLink(kHipsLink)->node, clonedHips);

    EXPECT_EQ(pose.ResetPoseScene(), 0);
    EXPECT_EQ(pose.GetRootNode()->GetChildNodeCount(), 0);
    scene.Clear();
    EXPECT_EQ(manager->DocumentCount(), sceneCount) << "poses take their scenes along";
}

}  // namespace
}  // namespace fbxkit
