#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/documents/document_info.h"
#include "fbxkit/documents/thumbnail.h"
#include "fbxkit/fileio/import_events.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/scene/global_settings.h"
#include "tests/support/loaded_scene.h"

namespace fbxkit {
namespace {

using test::FbxBlob;
using test::FbxField;
using test::Link;
using test::LoadedScene;
using test::Properties;
using test::SceneFields;
using test::SceneObject;

FbxField Document(std::int64_t id, const std::string& name, const std::string& type, std::int64_t rootNode,
                  std::vector<FbxField> block = {}) {
    block.push_back({"RootNode", {rootNode}});
    return {"Document", {id, name, type}, std::move(block)};
}

TEST(Fbx7Documents, CanBeInsideEachOther) {
    FbxField chair = SceneObject("Model", 7, "Lib::Chair");
    chair.values.insert(chair.values.end(), {"Doc", std::int64_t{200}});
    const LoadedScene loaded(SceneFields(
        {chair, SceneObject("Model", 8, "Lib::Lamp"), SceneObject("Model", 9, "Table")},
        {Link("OO", 200, 100), Link("OO", 100, 200), Link("OO", 300, 200), Link("OO", 200, 300),
         Link("OO", 9, 101), Link("OO", 7, 301)},
        {{"Documents",
          {},
          {{"Count", {1}},
           Document(100, "Main", "Scene", 101, {Properties({{"P", {"Season", "KString", "", "U", "May"}}})}),
           Document(200, "Lib", "Unheard", -1),
           Document(300, "Deep", "Unheard", 301)}}}));
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    EXPECT_STREQ(loaded.scene->GetName(), "Main");
    EXPECT_EQ(loaded.scene->FindProperty("Season").Get<FbxUtf8String>(), "May");
    EXPECT_EQ(loaded.Find<FbxNode>("Table")->GetParentNode(), loaded.scene->GetRootNode());
    EXPECT_NE(loaded.Find<FbxNode>("Lib::Lamp"), nullptr)
        << "a member of the outermost document keeps its name";

    const FbxDocument* library = loaded.Find<FbxDocument>("Lib");
    ASSERT_NE(library, nullptr);
    EXPECT_FALSE(library->Is<FbxScene>());
    const FbxScene* deep = library->FindSrcObject<FbxScene>("Deep");
    ASSERT_NE(deep, nullptr) << "a document with a root node is a scene";
    const FbxNode* ownChair = library->FindSrcObject<FbxNode>("Chair");
    ASSERT_NE(ownChair, nullptr);
    EXPECT_EQ(ownChair->GetParentNode(), deep->GetRootNode());
    EXPECT_EQ(loaded.scene->FindDocument(), nullptr) << "no document is inside itself";
}

/// The outermost document needn't be a scene itself.
TEST(Fbx7Documents, ScenesInsideOthersHaveTheirOwnSettings) {
    FbxField settings = SceneObject("GlobalSettings", 1, "", "",
                                    {Properties({{"P", {"UnitScaleFactor", "double", "Number", "", 7.0}}})});
    settings.values.insert(settings.values.end(), {"Doc", std::int64_t{200}});
    LoadedScene loaded(SceneFields(
        {settings}, {Link("OO", 200, 100)},
        {{"Documents",
          {},
          {{"Count", {2}}, Document(100, "Main", "Scene", 101), Document(200, "Inner", "Scene", 201)}}}));
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    const auto unitOf = [](const FbxScene& scene) {
        return scene.GetGlobalSettings()->GetUnitScale().GetScaleFactor();
    };
    EXPECT_EQ(unitOf(*loaded.scene), 1);
    EXPECT_EQ(unitOf(*loaded.Find<FbxScene>("Inner")), 7);

    FbxDocument* document = FbxDocument::Create(loaded.manager.get(), "");
    ASSERT_TRUE(loaded.importer->Import(document)) << loaded.Message();
    EXPECT_EQ(unitOf(*document->FindSrcObject<FbxScene>("Inner")), 7);
}

TEST(Fbx7Documents, OneMustBeThere) {
    const LoadedScene loaded(SceneFields({}, {}, {{"Documents", {}, {{"Count", {0}}}}}));
    EXPECT_FALSE(loaded.isRead);
    EXPECT_EQ(loaded.Status().GetCode(), kStatusInvalidFile);
}

TEST(Fbx7Documents, TellWhoMadeThem) {
    const FbxBlob pixels(64 * 64 * 3, std::byte{9});
    const FbxField info = {
        "SceneInfo",
        {"GlobalInfo", "UserData"},
        {{"Type", {"UserData"}},
         {"Thumbnail",
          {},
          {{"Format", {0}}, {"Size", {64}}, {"ImageEncoding", {0}}, {"ImageData", {pixels}}}},
         {"MetaData", {}, {{"Title", {"A house"}}, {"Author", {"Ann"}}}},
         Properties({{"P", {"LastSaved", "Compound", "", ""}},
                     {"P", {"LastSaved|ApplicationName", "KString", "", "", "Builder"}}})}};
    LoadedScene loaded(SceneFields({}), {.headerFields = {info}});
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    const FbxDocumentInfo* found = loaded.scene->GetDocumentInfo();
    EXPECT_EQ(found->title, "A house");
    EXPECT_EQ(found->author, "Ann");
    EXPECT_EQ(found->LastSavedApplicationName().Get(), "Builder");
    ASSERT_NE(found->GetThumbnail(), nullptr);
    EXPECT_EQ(found->GetThumbnail()->GetSizeInBytes(), 64 * 64 * 3);
    EXPECT_EQ(found->GetThumbnail()->GetImageData()[64 * 64 * 3 - 1], 9);
    EXPECT_EQ(loaded.importer->GetSceneInfo()->title, "A house");
}

TEST(Fbx7Documents, CanHaveAPreviewImageOfAnySize) {
    const FbxField thumbnail = {"Thumbnail",
                                {},
                                {{"Format", {1}},
                                 {"Size", {FbxThumbnail::kCustomSize}},
                                 {"ImageData", {FbxBlob(150 * 120 * 4, std::byte{9})}},
                                 Properties({{"P", {"CustomWidth", "int", "Integer", "", 150}},
                                             {"P", {"CustomHeight", "int", "Integer", "", 120}}})}};
    const FbxField info = {"SceneInfo", {"GlobalInfo", "UserData"}, {{"Type", {"UserData"}}, thumbnail}};
    LoadedScene loaded(SceneFields({}), {.headerFields = {info}});
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    FbxThumbnail* found = loaded.scene->GetDocumentInfo()->GetThumbnail();
    ASSERT_NE(found, nullptr);
    ASSERT_EQ(found->GetSizeInBytes(), 150 * 120 * 4);
    EXPECT_EQ(found->GetImageData()[150 * 120 * 4 - 1], 9);
}

TEST(Fbx7References, StandForObjectsOfOtherDocuments) {
    FbxField inner = SceneObject("Model", 2, "Copy");
    inner.values.insert(inner.values.end(), {"ReferenceTo", "inside"});
    FbxField outer = SceneObject("Model", 3, "Guest");
    outer.values.insert(outer.values.end(), {"ReferenceTo", "outside"});
    const FbxField stretched = Properties({{"P", {"Lcl Scaling", "Lcl Scaling", "", "A", 3.0, 3.0, 3.0}}});
    const std::vector<std::byte> file = test::WriteFbxFile(SceneFields(
        {SceneObject("Model", 1, "Original", "", {stretched}), inner, outer}, {},
        {{"References",
          {},
          {{"Reference", {"inside", "Internal"}, {{"Object", {std::int64_t{1}, "Model::Original"}}}},
           {"Reference", {"outside", "External"}, {{"Object", {"Model::Sofa"}}, {"DocumentPath", {"Depot"}}}},
           {"FilePathUrl", {"depot.fbx"}, {{"ObjectType", {"Scene"}}, {"DocumentPath", {"Depot"}}}}}}}));

    const LoadedScene alone(file);
    EXPECT_TRUE(alone.isRead) << "missing objects are no reason to read nothing";
    EXPECT_EQ(alone.Message(), "Unresolved external references");
    EXPECT_EQ(alone.Find<FbxNode>("Copy")->LclScaling().Get().x, 3);

    LoadedScene loaded(file);
    FbxScene* depot = FbxScene::Create(loaded.manager.get(), "Depot");
    FbxNode* sofa = FbxNode::CreateInContainer(depot, "Sofa");
    sofa->LclTranslation().Set({5, 6, 7});
    std::string announced;
    loaded.scene->GetEventHandlers().Add<FbxEventReferencedDocument>(
        [&](const FbxEventReferencedDocument& event) {
            announced = FbxUtf8StringConcat(event.documentName, ' ', event.objectType, ' ', event.filePath);
        });
    ASSERT_TRUE(loaded.importer->Import(loaded.scene)) << loaded.Message();
    EXPECT_TRUE(loaded.Status().IsSuccess()) << loaded.Message();
    EXPECT_EQ(loaded.Find<FbxNode>("Guest")->LclTranslation().Get().y, 6);
    EXPECT_EQ(announced, "Depot Scene depot.fbx");
}

TEST(Fbx7References, ShareTheShapeOfAMesh) {
    const auto load = [](int pointCount, int copyCount, const LoadedScene::Settings& settings = {}) {
        const std::vector<double> points(static_cast<std::size_t>(pointCount) * 3, 2.0);
        std::vector<FbxField> objects = {SceneObject(
            "Geometry", 1, "Original", "Mesh",
            {{"Vertices", {points}}, {"PolygonVertexIndex", {std::vector<std::int32_t>{0, 1, ~2}}}})};
        for (int i = 0; i < copyCount; ++i) {
            objects.push_back(SceneObject("Geometry", 2 + i, "Copy" + std::to_string(i), "Mesh"));
            objects.back().values.insert(objects.back().values.end(), {"ReferenceTo", "shape"});
        }
        objects.back().block = {{"Vertices", {std::vector<double>{5, 5, 5}}}};
        return std::make_unique<LoadedScene>(
            SceneFields(std::move(objects), {},
                        {{"References",
                          {},
                          {{"Reference",
                            {"shape", "Internal"},
                            {{"Object", {std::int64_t{1}, "Geometry::Original"}}}}}}}),
            test::FbxWriteOptions{}, settings);
    };
    const auto loaded = load(3, 2);
    ASSERT_TRUE(loaded->isRead) << loaded->Message();
    EXPECT_EQ(loaded->Find<FbxMesh>("Copy0")->GetControlPointsCount(), 3);
    EXPECT_EQ(loaded->Find<FbxMesh>("Copy0")->PolygonSizeAt(0), 3);
    EXPECT_EQ(loaded->Find<FbxMesh>("Copy1")->GetControlPointsCount(), 1) << "it has points of its own";

    const auto hostile = load(10'000, 20, test::SpendReserve);
    ASSERT_NE(hostile->Find<FbxMesh>("Copy18"), nullptr);
    EXPECT_EQ(hostile->Find<FbxMesh>("Copy18")->GetControlPointsCount(), 0);
    EXPECT_EQ(hostile->importer->GetMissingContent(),
              "The scene is too large: shapes that meshes share are missing");
}

}  // namespace
}  // namespace fbxkit
