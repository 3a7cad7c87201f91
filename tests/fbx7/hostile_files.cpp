#include <gtest/gtest.h>

#include "fbxkit/scene/camera_settings.h"
#include "tests/fbx7/mesh_fields.h"

namespace fbxkit {
namespace {

using test::FbxField;
using test::Link;
using test::LoadedScene;
using test::SceneFields;
using test::SceneObject;

TEST(Fbx7HostileFiles, NodesBelowThemselvesAreRefused) {
    const std::vector<FbxField> objects = {SceneObject("Model", 1, "A"), SceneObject("Model", 2, "B"),
                                           SceneObject("Model", 3, "C")};
    const LoadedScene shared(
        SceneFields(objects, {Link("OO", 1, 0), Link("OO", 2, 0), Link("OO", 3, 1), Link("OO", 3, 2)}));
    EXPECT_TRUE(shared.isRead) << "two parents are no cycle: " << shared.Message();

    const std::vector<FbxField> cyclic =
        SceneFields(objects, {Link("OO", 1, 0), Link("OO", 2, 1), Link("OO", 3, 2), Link("OO", 1, 3)});
    const LoadedScene loaded(cyclic);
    EXPECT_FALSE(loaded.isRead);
    EXPECT_EQ(loaded.Message(), "Cycle(s) detected in the scene graph");
    EXPECT_EQ(loaded.scene->GetRootNode()->GetChildNodeCount(), 0);

    const LoadedScene relaxed(cyclic, {}, test::RelaxChecks);
    EXPECT_TRUE(relaxed.isRead) << relaxed.Message();
}

TEST(Fbx7HostileFiles, VeryDeepTreesAreRead) {
    constexpr int kDepth = 50'000;
    std::vector<FbxField> objects;
    std::vector<FbxField> links;
    for (int i = 1; i <= kDepth; ++i) {
        objects.push_back(SceneObject("Model", i, "N"));
        links.push_back(Link("OO", i, i - 1));
    }
    const LoadedScene loaded(SceneFields(std::move(objects), std::move(links)));
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    int depth = 0;
    for (const FbxNode* node = loaded.scene->GetRootNode()->GetChildNodeAt(0); node;
         node = node->GetChildNodeAt(0)) {
        ++depth;
    }
    EXPECT_EQ(depth, kDepth);
}

/// A type or subtype can be the name of any class.
TEST(Fbx7HostileFiles, ObjectsOfUnexpectedClassesDoNoHarm) {
    std::vector<FbxField> objects;
    std::vector<FbxField> links;
    std::int64_t id = 1;
    for (const char* type : {"Model", "NodeAttribute", "Geometry", "Material", "Texture", "Video", "Deformer",
                             "Pose", "Document", "Constraint", "GlobalSettings", "Odd"}) {
        for (const char* subType : {"", "Mesh", "FbxScene", "FbxImporter", "FbxIOSettings", "FbxNode",
                                    "FbxLibrary", "FbxAnimEvaluator", "FbxObject"}) {
            objects.push_back(SceneObject(type, id, type, subType));
            links.push_back(Link("OO", id, 0));
            links.push_back(Link("OO", id, id));
            links.push_back(Link("OO", id, id - 1));
            links.push_back(Link("OO", 1, id));
            ++id;
        }
    }
    const LoadedScene loaded(SceneFields(objects, links), {}, test::RelaxChecks);
    EXPECT_TRUE(loaded.isRead) << loaded.Message();
}

TEST(Fbx7HostileFiles, CutFilesEndWithAMessage) {
    const std::vector<std::byte> whole = test::WriteFbxFile(
        SceneFields({SceneObject("Model", 1, "A"), SceneObject("Model", 2, "B")}, {Link("OO", 1, 0)}));
    for (std::size_t size = 0; size < whole.size() - 200; size += 7) {
        const LoadedScene loaded(std::vector<std::byte>(whole.begin(), whole.begin() + std::ptrdiff_t(size)));
        EXPECT_FALSE(loaded.isRead) << size;
        EXPECT_NE(loaded.Message(), "") << size;
    }
}

TEST(Fbx7HostileFiles, TextsWithoutTheirEndAreRefused) {
    std::vector<std::byte> text = test::WriteFbxFile(
        SceneFields({SceneObject("Model", 1, "A")}, {Link("OO", 1, 0)}), {.isAscii = true});
    EXPECT_TRUE(LoadedScene(text).isRead);
    while (text.back() != std::byte{'}'}) text.pop_back();
    text.pop_back();
    EXPECT_EQ(LoadedScene(text).Status().GetCode(), kStatusInvalidFile);
    EXPECT_TRUE(LoadedScene(text, test::RelaxChecks).isRead) << "as far as it goes";
}

}  // namespace
}  // namespace fbxkit
