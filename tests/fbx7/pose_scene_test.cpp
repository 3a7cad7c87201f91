#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/fileio/fbx/fbx7_engine.h"
#include "fbxkit/fileio/fbx/fbx7_pose_scene.h"
#include "tests/fbx_fields/opened_file.h"
#include "tests/support/loaded_scene.h"

namespace fbxkit {
namespace {

using test::FbxField;
using test::Link;
using test::Numbers;
using test::SceneFields;
using test::SceneObject;
using testing::ElementsAre;

/// Reads the "PoseScene" at the top of a file.
struct PoseSceneFile : test::OpenedFile {
    PoseSceneFile(std::vector<FbxField> block, int version)
        : OpenedFile({{"PoseScene", {}, std::move(block)}}, {.version = version}) {
        EXPECT_TRUE(isOpen) << Message();
    }
    bool Read() {
        FbxV7ReadEngine engine(*FbxImporter::Create(manager.get(), ""), file,
                               *FbxScene::Create(manager.get(), "Outer"));
        return ReadPoseScene(engine, *scene);
    }

    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxScene* scene = FbxScene::Create(manager.get(), "");
};

TEST(Fbx7PoseScene, HasNodesUnderTheirParents) {
    const auto node = [](const char* name, const char* parent, double x) {
        return FbxField{"PoseNode",
                        {},
                        {{"Node", {name}},
                         {"Parent", {parent}},
                         {"P", {"a", "Lcl Translation", "", "A", x, 0.0, 0.0}},
                         {"P", {"b", "Lcl Rotation", "", "A", 0.0, x, 0.0}}}};
    };
    PoseSceneFile file({{"NbPoseNodes", {2'000'000'000}},
                        node("Hips", "RootNode", 1),
                        node("Arm", "Hips", 2),
                        node("Arm", "Arm", 3)},
                       7300);
    ASSERT_TRUE(file.Read());
    const FbxNode* hips = file.scene->GetRootNode()->GetChildNodeAt(0);
    ASSERT_EQ(hips->GetChildNodeCount(), 1);
    const FbxNode* arm = hips->GetChildNodeAt(0);
    EXPECT_THAT(Numbers(arm->LclTranslation().Get()), ElementsAre(2, 0, 0));
    ASSERT_EQ(arm->GetChildNodeCount(), 1) << "the second one is below the first, not below itself";
    EXPECT_THAT(Numbers(arm->GetChildNodeAt(0)->LclRotation().Get()), ElementsAre(0, 3, 0));
}

TEST(Fbx7PoseScene, IsADocumentInOlderFiles) {
    const std::vector<FbxField> document = SceneFields({SceneObject("Model", 1, "Hips")}, {Link("OO", 1, 0)});
    PoseSceneFile file(document, 7200);
    ASSERT_TRUE(file.Read());
    ASSERT_EQ(file.scene->GetRootNode()->GetChildNodeCount(), 1);
    EXPECT_STREQ(file.scene->GetRootNode()->GetChildNodeAt(0)->GetName(), "Hips");
    EXPECT_FALSE(file.file.GetPoseSectionFlag());

    PoseSceneFile nested(document, 7200);
    nested.file.SetPoseSectionFlag(true);
    EXPECT_FALSE(nested.Read()) << "a document within a document within a document";
}

}  // namespace
}  // namespace fbxkit
