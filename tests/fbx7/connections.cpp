#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/documents/document_info.h"
#include "fbxkit/geometry/mesh.h"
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

TEST(Fbx7Connections, JoinObjectsAndProperties) {
    const LoadedScene loaded(
        SceneFields({SceneObject("Model", 1, "A"), SceneObject("Model", 2, "B")},
                    {
                        Link("OO", 1, 0),
                        Link("OO", 1, 0),  // again
                        Link("OD", 2, 1),
                        Link("OP", 1, 2, "Lcl Scaling"),
                        Link("OP", 1, 2, "No such property"),
                        {"C", {"PO", std::int64_t{1}, "Lcl Rotation", std::int64_t{2}}},
                        {"C", {"PP", std::int64_t{1}, "Visibility", std::int64_t{2}, "Lcl Translation"}},
                        {"C", {"EP", std::int64_t{2}, "LookAtProperty"}},
                        Link("OO", 99, 2),
                        Link("OOO", 2, 0),
                        Link("XX", 2, 0),
                    }));
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    const FbxNode* a = loaded.Find<FbxNode>("A");
    const FbxNode* b = loaded.Find<FbxNode>("B");
    EXPECT_EQ(loaded.scene->GetRootNode()->GetChildNodeCount(), 1);
    EXPECT_EQ(b->GetParentNode(), a);
    EXPECT_EQ(b->LclScaling().GetSrcObject(), a);
    EXPECT_EQ(b->RootProperty().GetSrcProperty(), a->LclRotation());
    EXPECT_EQ(b->LclTranslation().GetSrcProperty(), a->FindProperty("Visibility"));
    EXPECT_EQ(b->FindProperty("LookAtProperty").GetSrcObject(), loaded.scene);
    EXPECT_EQ(b->RootProperty().GetSrcCount(), 1);
}

/// Without one that counts, a node would show nothing.
TEST(Fbx7Connections, NodesUseTheirFirstAttributeWhenTheFileChoosesNone) {
    const auto choice = [](int index) {
        return Properties({{"P", {"DefaultAttributeIndex", "int", "Integer", "", index}}});
    };
    std::vector<FbxField> fields = SceneFields(
        {SceneObject("Model", 1, "Silent"), SceneObject("Model", 2, "Choosy", "", {choice(1)}),
         SceneObject("NodeAttribute", 3, "Eye", "Camera"), SceneObject("Geometry", 4, "Shape", "Mesh")},
        {Link("OO", 4, 1), Link("OO", 3, 1), Link("OO", 3, 2), Link("OO", 4, 2)});
    fields[0].block = {{"ObjectType", {"Model"}, {{"PropertyTemplate", {"FbxNode"}, {choice(-1)}}}}};
    const LoadedScene loaded(fields);
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    const FbxMesh* const mesh = loaded.Find<FbxMesh>("Shape");
    EXPECT_EQ(loaded.Find<FbxNode>("Silent")->GetNodeAttribute(), mesh);
    EXPECT_EQ(loaded.Find<FbxNode>("Choosy")->GetNodeAttribute(), mesh);
}

FbxField EmbeddedFile(const char* name, int size, const std::string& content,
                      std::vector<FbxField> consumers = {}) {
    const auto bytes = std::as_bytes(std::span(content));
    return {"File",
            {},
            {{"Filename", {name}},
             {"Content", {size}, {{"BinaryData", {FbxBlob(bytes.begin(), bytes.end())}}}},
             {"Consumers", {}, std::move(consumers)}}};
}

TEST(Fbx7EmbeddedFiles, LandBesideTheFileAndTellTheirUsers) {
    const TemporaryFolder folder;
    const std::vector<FbxField> fields = SceneFields(
        {SceneObject("Model", 1, "User", "",
                     {Properties({{"P", {"Files", "KString", "", "U", "a.txt|old/b.txt|c.txt"}}})})},
        {},
        {{"Embedding",
          {},
          {EmbeddedFile("b.txt", 5, "hello", {{"Consumer", {std::int64_t{1}, "Files", 1}}}),
           EmbeddedFile("../../up.txt", 2, "no"), EmbeddedFile("/tmp/meshloom-absolute.txt", 2, "no")}}});
    const LoadedScene loaded(folder.Write("scene.fbx", test::WriteFbxFile(fields)));
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    EXPECT_EQ(folder.Read("scene.fbm/b.txt"), "hello");
    EXPECT_EQ(loaded.Find<FbxNode>("User")->FindProperty("Files").Get<FbxUtf8String>(), "a.txt|b.txt|c.txt");
    EXPECT_FALSE(folder.Has("up.txt"));
    EXPECT_FALSE(std::filesystem::exists("/tmp/meshloom-absolute.txt"));
    EXPECT_TRUE(
        FbxUtf8String(loaded.scene->GetDocumentInfo()->DocumentEmbeddedUrl().Get()).Find("scene.fbm") > 0);

    const TemporaryFolder other;
    const LoadedScene without(
        other.Write("scene.fbx", test::WriteFbxFile(fields)), [](FbxIOSettings& settings) {
            settings.WriteBool("Import|AdvOptGrp|FileFormat|Fbx|ExtractEmbeddedData", false);
        });
    EXPECT_TRUE(without.isRead);
    EXPECT_FALSE(other.Has("scene.fbm"));
}

TEST(Fbx7EmbeddedFiles, KeepTheirNamesWhereTooManyUseThem) {
    std::string names = "a";
    for (int i = 0; i < 10'000; ++i) names += "|a";
    const std::vector<FbxField> users(1000, {"Consumer", {std::int64_t{1}, "Files", 1}});
    const LoadedScene loaded(
        SceneFields({SceneObject("Model", 1, "User", "",
                                 {Properties({{"P", {"Files", "KString", "", "U", names}}})})},
                    {}, {{"Embedding", {}, {{"File", {}, {{"Filename", {"b"}}, {"Consumers", {}, users}}}}}}),
        {}, test::SpendReserve);
    EXPECT_TRUE(loaded.isRead) << loaded.Message();
    EXPECT_EQ(loaded.importer->GetMissingContent(),
              "The scene is too large: names of embedded files are missing");
}

TEST(Fbx7EmbeddedFiles, CostOnlyThemselvesWhenDamaged) {
    const TemporaryFolder folder;
    FbxField file = EmbeddedFile("cut.txt", 9, "begin");
    file.block[1].block.push_back({"BinaryData", {FbxBlob()}});
    const std::vector<FbxField> files = {file, EmbeddedFile("short.txt", 9, "begin"),
                                         EmbeddedFile("whole.txt", 5, "hello")};
    const LoadedScene loaded(
        folder.Write("scene.fbx", test::WriteFbxFile(SceneFields({}, {}, {{"Embedding", {}, files}}))));
    EXPECT_TRUE(loaded.isRead);
    EXPECT_EQ(loaded.Message(), "Error decoding binary data chunk. The file may be corrupted.");
    EXPECT_EQ(folder.Read("scene.fbm/whole.txt"), "hello");
    EXPECT_FALSE(folder.Has("scene.fbm/cut.txt"));
    EXPECT_FALSE(folder.Has("scene.fbm/short.txt"));
}

}  // namespace
}  // namespace fbxkit
