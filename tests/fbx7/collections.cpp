#include <gtest/gtest.h>

#include "fbxkit/documents/container.h"
#include "fbxkit/documents/display_layer.h"
#include "fbxkit/documents/scene_reference.h"
#include "fbxkit/documents/selection_set.h"
#include "fbxkit/object/selection_node.h"
#include "tests/support/loaded_scene.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit {
namespace {

using test::FbxBlob;
using test::FbxField;
using test::Link;
using test::LoadedScene;
using test::Properties;
using test::SceneFields;
using test::SceneObject;

FbxField Content(std::string_view text) {
    const auto* const bytes = reinterpret_cast<const std::byte*>(text.data());
    return {"Content", {FbxBlob(bytes, bytes + text.size())}};
}

FbxField Container(std::int64_t id, const std::string& name, const std::string& templateName,
                   std::vector<FbxField> contents) {
    contents.push_back(Properties({{"P", {"templateName", "KString", "", "", templateName}}}));
    return SceneObject("Container", id, name, "Container", std::move(contents));
}

TEST(Fbx7Collections, GroupObjects) {
    const LoadedScene loaded(SceneFields(
        {SceneObject("Model", 1, "Cube"),
         SceneObject("CollectionExclusive", 2, "Walls", "DisplayLayer",
                     {Properties({{"P", {"Freeze", "bool", "", "", 1}}})}),
         SceneObject("Collection", 3, "Doors", "SelectionSet",
                     {Properties({{"P", {"SelectionSetAnnotation", "KString", "", "", "all doors"}}})}),
         SceneObject("SelectionNode", 4, "Part", "",
                     {{"VertexIndexArray", {std::vector<std::int32_t>{5, 6}}}})},
        {Link("OO", 1, 2), Link("OO", 1, 4), Link("OO", 4, 3)}));
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    auto* cube = loaded.Find<FbxNode>("Cube");
    const auto* layer = loaded.Find<FbxDisplayLayer>("Walls");
    ASSERT_NE(layer, nullptr);
    EXPECT_TRUE(layer->Freeze().Get());
    EXPECT_TRUE(layer->IsMember(cube));

    const auto* set = loaded.Find<FbxSelectionSet>("Doors");
    ASSERT_NE(set, nullptr);
    EXPECT_EQ(set->SelectionSetAnnotation().Get(), "all doors");
    FbxDynArray<std::int32_t> vertices;
    set->GetVertexSelection(cube, vertices);
    EXPECT_EQ(vertices, FbxDynArray<std::int32_t>({5, 6}));
}

TEST(Fbx7Collections, SceneReferencesAreMembers) {
    const LoadedScene loaded(SceneFields(
        {SceneObject("SceneReference", 1, "Tower", "SceneReference",
                     {Properties({{"P", {"ReferenceFilePath", "KString", "", "", "tower.fbx"}}})})},
        {Link("OO", 1, 0)}));
    const auto* reference = loaded.Find<FbxSceneReference>("Tower");
    ASSERT_NE(reference, nullptr);
    EXPECT_EQ(reference->ReferenceFilePath().Get(), "tower.fbx");
    EXPECT_EQ(loaded.scene->GetRootNode()->GetSrcObject<FbxSceneReference>(), nullptr);
}

TEST(Fbx7Collections, TemplatesOfContainersAreWrittenOut) {
    const std::string_view tree =
        "<templates><template><extends template='maker.plant'/><extends template='../../none'/>"
        "</template></templates>";
    const TemporaryFolder folder;
    const std::vector<std::byte> bytes = test::WriteFbxFile(SceneFields(
        {Container(1, "Oak", "maker.trees.tree", {Content(tree), Content("plant"), Content("none")}),
         Container(2, "Other", "other.tree", {Content("other")}), Container(3, "Bare", "a.b", {})}));
    const std::string path = folder.Write("scene.fbx", bytes);
    {
        const LoadedScene loaded(path, [](FbxIOSettings& settings) {
            settings.WriteBool("Import|AdvOptGrp|FileFormat|Fbx|ExtractEmbeddedData", false);
        });
        EXPECT_EQ(loaded.Find<FbxContainer>("Oak")->TemplatePath().Get(), "");
        EXPECT_FALSE(folder.Has("scene.fbm"));
    }
    const LoadedScene loaded(path);
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    const auto pathOf = [&](const char* name) {
        return loaded.Find<FbxContainer>(name)->TemplatePath().Get();
    };
    EXPECT_EQ(pathOf("Oak"), folder.Path("scene.fbm/templates/maker/trees/tree.template"));
    EXPECT_EQ(pathOf("Other"), folder.Path("scene.fbm/templates/other/tree.template"));
    EXPECT_EQ(pathOf("Bare"), "");
    EXPECT_EQ(folder.Read("scene.fbm/templates/maker/trees/tree.template"), tree);
    EXPECT_EQ(folder.Read("scene.fbm/templates/maker/plant.template"), "plant");
    EXPECT_EQ(folder.Read("scene.fbm/templates/none.template"), "none");
    EXPECT_EQ(folder.Read("scene.fbm/templates/other/tree.template"), "other");
}

}  // namespace
}  // namespace fbxkit
