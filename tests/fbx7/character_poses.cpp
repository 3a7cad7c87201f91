#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/rigging/character.h"
#include "fbxkit/rigging/character_pose.h"
#include "tests/support/loaded_scene.h"

namespace fbxkit {
namespace {

using test::FbxField;
using test::Link;
using test::LoadedScene;
using test::Numbers;
using test::SceneFields;
using test::SceneObject;
using testing::ElementsAre;

FbxField Pose(std::int64_t id, std::vector<FbxField> poseScene) {
    return SceneObject("Pose", id, "Crouch", "CharacterPose", {{"PoseScene", {}, std::move(poseScene)}});
}

TEST(Fbx7CharacterPoses, HaveNodesAndACharacter) {
    const auto node = [](const char* name, const char* parent, double x) {
        return FbxField{"PoseNode",
                        {},
                        {{"Node", {name}},
                         {"Parent", {parent}},
                         {"P", {"a", "Lcl Translation", "", "A", x, 0.0, 0.0}},
                         {"P", {"b", "Lcl Rotation", "", "+H", 0.0, x, 0.0}}}};
    };
    const LoadedScene loaded(
        SceneFields({Pose(1, {{"NbPoseNodes", {2'000'000'000}},
                              node("Hips", "RootNode", 1),
                              node("Arm", "Hips", 2),
                              node("Arm", "Arm", 3),
                              {"REFERENCE", {}, {{"NAME", {"Ground"}}, {"TOFFSETX", {4.0}}}}}),
                     SceneObject("Pose", 2, "Empty", "CharacterPose")}));
    ASSERT_EQ(loaded.scene->GetCharacterPoseCount(), 1) << "a pose without a scene is none";
    EXPECT_EQ(loaded.scene->GetRootNode()->GetChildNodeCount(), 0);
    const auto* pose = loaded.Find<FbxCharacterPose>("Crouch");
    const FbxNode* hips = pose->GetRootNode()->GetChildNodeAt(0);
    ASSERT_EQ(hips->GetChildNodeCount(), 1);
    const FbxNode* arm = hips->GetChildNodeAt(0);
    EXPECT_THAT(Numbers(arm->LclTranslation().Get()), ElementsAre(2, 0, 0));
    EXPECT_TRUE(arm->LclTranslation().HasFlag(FbxPropertyFlag::kAnimatable));
    EXPECT_FALSE(arm->LclRotation().HasFlag(FbxPropertyFlag::kAnimatable));
    EXPECT_TRUE(arm->LclRotation().HasFlag(FbxPropertyFlag::kHidden));
    ASSERT_EQ(arm->GetChildNodeCount(), 1) << "the second one is below the first, not below itself";
    EXPECT_THAT(Numbers(arm->GetChildNodeAt(0)->LclRotation().Get()), ElementsAre(0, 3, 0));

    const FbxCharacterLinkEntry* reference = pose->GetCharacter()->GetLink(kReferenceLink);
    ASSERT_NE(reference, nullptr);
    EXPECT_EQ(reference->templateName, "Ground");
    EXPECT_EQ(reference->translationOffset.x, 4);
}

/// Each level costs a whole import, so a file can't nest them any deeper.
TEST(Fbx7CharacterPoses, AreDocumentsInOlderFiles) {
    const std::vector<FbxField> innermost =
        SceneFields({SceneObject("Model", 1, "Finger")}, {Link("OO", 1, 0)});
    const std::vector<FbxField> document =
        SceneFields({SceneObject("Model", 1, "Hips"), SceneObject("Constraint", 2, "Body", "Character"),
                     Pose(3, innermost)},
                    {Link("OO", 1, 0), Link("OP", 1, 2, "HipsLink")});
    const LoadedScene loaded(SceneFields({Pose(1, document), SceneObject("Model", 2, "Hips")}),
                             {.version = 7200});
    EXPECT_EQ(loaded.scene->GetCharacterCount(), 0);
    const auto* pose = loaded.Find<FbxCharacterPose>("Crouch");
    ASSERT_NE(pose, nullptr);
    ASSERT_EQ(pose->GetRootNode()->GetChildNodeCount(), 1);
    const FbxCharacterLinkEntry* hips = pose->GetCharacter()->GetLink(kHipsLink);
    ASSERT_NE(hips, nullptr);
    EXPECT_EQ(hips->node, pose->GetRootNode()->GetChildNodeAt(0));
    EXPECT_EQ(pose->GetPoseScene()->GetCharacterPoseCount(), 0);
}

TEST(Fbx7CharacterPoses, CostTheLoadWhatADocumentDoes) {
    std::vector<FbxField> poses;
    for (int i = 1; i <= 100; ++i) poses.push_back(Pose(i, {{"Version", {100}}}));
    const std::vector<FbxField> fields = SceneFields(std::move(poses));
    EXPECT_EQ(LoadedScene(fields, {.version = 7200}).scene->GetCharacterPoseCount(), 100);
    const LoadedScene loaded(fields, {.version = 7200}, test::SpendReserve);
    EXPECT_LT(loaded.scene->GetCharacterPoseCount(), 100);
    EXPECT_NE(loaded.importer->GetMissingContent(), "");
}

}  // namespace
}  // namespace fbxkit
