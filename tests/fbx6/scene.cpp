#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/animation/anim_evaluator.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/attributes/camera.h"
#include "fbxkit/attributes/camera_switcher.h"
#include "fbxkit/attributes/light.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/documents/document_info.h"
#include "fbxkit/fileio/import_events.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/surface_phong.h"
#include "tests/fbx6/text_scene.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit {
namespace {

using test::FbxField;
using test::LoadedScene;
using test::LoadText;
using test::Numbers;
using testing::ElementsAre;

FbxField Property(const std::string& name, const std::string& type, std::vector<test::FbxValue> values,
                  const std::string& flags = "") {
    FbxField field{"Property", {name, type, flags}};
    field.values.insert(field.values.end(), values.begin(), values.end());
    return field;
}

FbxField Model(const std::string& name, std::vector<FbxField> properties) {
    return {"Model",
            {"Model::" + name, "Null"},
            {{"Version", {232}}, {"Properties60", {}, std::move(properties)}}};
}

TEST(Fbx6Scene, IsTheSameInEveryEncoding) {
    const std::vector<FbxField> fields = {
        {"Document", {}, {{"Name", {"Yard"}}}},
        {"Definitions",
         {},
         {{"ObjectType", {"Model"}}, {"ObjectType", {"Gadget"}}, {"ObjectType", {"GlobalSettings"}}}},
        {"Objects",
         {},
         {Model("Arm",
                {Property("Lcl Translation", "Lcl Translation", {1.5, -2.0, 1e-3}, "A+"),
                 Property("Mood", "enum", {1, "calm~glad"}, "U"), Property("Depth", "int", {3, 1, 8}, "U")}),
          Model("Hand", {}),
          {"Gadget", {"Gadget::Odd", "Round"}, {{"Properties60", {}, {Property("Size", "double", {0.25})}}}},
          {"GlobalSettings", {}, {{"Properties60", {}, {Property("UnitScaleFactor", "double", {2.54})}}}}}},
        {"Connections",
         {},
         {{"Connect", {"OO", "Model::Arm", "Model::Scene"}},
          {"Connect", {"OO", "Model::Hand", "Model::Arm"}},
          {"Connect", {"OO", "Model::Hand", "Model::Arm"}},
          {"Connect", {"OP", "Gadget::Odd", "Model::Hand", "Lcl Scaling"}}}},
    };
    for (const test::FbxWriteOptions& options :
         {test::FbxWriteOptions{.name = "binary", .version = 6100},
          test::FbxWriteOptions{.name = "big-endian", .version = 6100, .isBigEndian = true},
          test::FbxWriteOptions{.name = "ASCII", .version = 6100, .isAscii = true}}) {
        SCOPED_TRACE(options.name);
        const LoadedScene loaded(fields, options);
        ASSERT_TRUE(loaded.isRead) << loaded.Message();
        EXPECT_TRUE(loaded.Status().GetHistory().empty());
        EXPECT_STREQ(loaded.scene->GetName(), "Yard");
        const FbxNode* arm = loaded.Find<FbxNode>("Arm");
        const FbxNode* hand = loaded.Find<FbxNode>("Hand");
        ASSERT_TRUE(arm && hand);
        EXPECT_EQ(arm->GetParentNode(), loaded.scene->GetRootNode());
        EXPECT_EQ(hand->GetParentNode(), arm);
        EXPECT_EQ(arm->GetChildNodeCount(), 1);
        EXPECT_THAT(Numbers(arm->LclTranslation().Get()), ElementsAre(1.5, -2, 1e-3));
        EXPECT_EQ(loaded.scene->GetGlobalSettings()->GetUnitScale().GetScaleFactor(), 2.54);

        const FbxPropertyRef mood = arm->FindProperty("Mood");
        EXPECT_EQ(mood.Get<std::int32_t>(), 1);
        EXPECT_STREQ(mood.GetEnumValue(1), "glad");
        EXPECT_EQ(arm->FindProperty("Depth").GetMaxLimit(), 8);

        const FbxObject* odd = loaded.Find<FbxObject>("Odd");
        ASSERT_NE(odd, nullptr) << "objects of unknown types are kept";
        EXPECT_EQ(odd->FindProperty("Size").Get<double>(), 0.25);
        EXPECT_EQ(hand->LclScaling().GetSrcObject(), odd);
    }
}

TEST(Fbx6Scene, HasWhatAnExporterWrites) {
    const LoadedScene loaded(std::string(MESHLOOM_EXAMPLES) + "/windmill.fbx");
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    EXPECT_TRUE(loaded.Status().GetHistory().empty());

    const FbxNode* tower = loaded.Find<FbxNode>("Tower");
    ASSERT_TRUE(tower && tower->GetMesh());
    EXPECT_EQ(tower->GetMesh()->CountPolygons(), 8);
    const auto* brick = tower->GetMaterial(0)->As<FbxSurfacePhong>();
    const auto* bricks = brick->DiffuseColor().GetSrcObject<FbxFileTexture>();
    ASSERT_NE(bricks, nullptr) << "the texture of the node moves to its material";
    EXPECT_TRUE(std::string_view(bricks->GetFileName()).ends_with("textures/bricks.png"));

    const FbxCamera* camera = loaded.Find<FbxNode>("Camera")->GetCamera();
    EXPECT_THAT(Numbers(camera->Position().Get()), ElementsAre(500, 300, 1200));
    EXPECT_EQ(camera->FieldOfView().Get(), 45);
    const FbxLight* sun = loaded.Find<FbxNode>("Sun")->GetLight();
    EXPECT_EQ(sun->LightType().Get(), FbxLight::Type::kInfinite);
    EXPECT_EQ(sun->Intensity().Get(), 120);

    ASSERT_NE(loaded.scene->FindAnimStackByName("Turn"), nullptr);
    FbxNode* sails = loaded.Find<FbxNode>("Sails");
    loaded.scene->SetCurrentAnimationStack(loaded.scene->FindAnimStackByName("Turn"));
    const FbxVec4 corner =
        sails->ComputeGlobalTransformAt(FbxTimeValue::FromSeconds(1)).TransformPoint({0, 100, 0, 1});
    EXPECT_NEAR(corner.x, -100, 1e-6)
        << "after a quarter of the time the sail that stood up lies to the left";
}

TEST(Fbx6Scene, ConnectsWhatNodesHadToTheirAttributes) {
    const auto loaded = LoadText(R"(
Definitions: {
    ObjectType: "Model" { }
    ObjectType: "Deformer" { }
    ObjectType: "Texture" { }
}
Objects: {
    Model: "Model::Body", "Mesh" {
        Vertices: 0,0,0,1,0,0,0,1,0
        PolygonVertexIndex: 0,1,-3
    }
    Model: "Model::View", "Camera" { }
    Model: "Model::Empty", "Gone" { }
    Deformer: "Deformer::Skin", "Skin" { }
    Deformer: "Deformer::Lost", "Skin" { }
    Texture: "Texture::Sky", "TextureVideoClip" { }
}
Connections: {
    Connect: "OO", "Model::Body", "Model::Scene"
    Connect: "OO", "Deformer::Skin", "Model::Body"
    Connect: "OO", "Deformer::Lost", "Model::Empty"
    Connect: "OP", "Texture::Sky", "Model::View", "Background Texture"
    Connect: "OO", "Texture::Nobody", "Model::View"
    Connect: "XX", "Texture::Sky", "Model::Body"
    Connect: "PO", "Texture::Nobody", "Path", "Model::View"
}
)");
    ASSERT_TRUE(loaded->isRead) << loaded->Message();
    const FbxNode* body = loaded->Find<FbxNode>("Body");
    EXPECT_EQ(body->GetMesh()->GetDeformerCount(), 1);
    EXPECT_EQ(loaded->Find<FbxSkin>("Lost")->RootProperty().GetDstObjectCount<FbxNode>(), 0);
    const FbxCamera* view = loaded->Find<FbxNode>("View")->GetCamera();
    EXPECT_EQ(view->BackgroundTexture().GetSrcObject(), loaded->Find<FbxFileTexture>("Sky"));
}

TEST(Fbx6Scene, UndoesWhatExportersChanged) {
    const auto loaded = LoadText(R"text(
Definitions: { ObjectType: "Model" { } }
Objects: {
    Model: "Model::Box_ncl1_1", "Null" { }
    Model: "Model::lamp_ncl2_lu1", "Null" { }
    Model: "Model::Door(12)_ncl2_ul1", "Null" { }
    Model: "Model::(1)", "Null" { }
    Model: "Model::Sun", "Light" {
        Properties60: {
            Property: "HotSpot", "double", "N", 30
            Property: "Cone angle", "Cone angle", "A", 45
        }
    }
    Model: "Model::Eye", "Camera" {
        Properties60: {
            Property: "AspectW", "double", "N", 640
        }
    }
    Model: "Model::Switch 1", "CameraSwitcher" { }
    Model: "Model::Switch 2", "CameraSwitcher" { }
    Model: "Model::Producer Top", "Camera" {
        Position: 0,4000,0
        Up: 0,0,-1
        LookAt: 0,0,0
    }
}
Connections: { Connect: "OO", "Model::Producer Top", "Model::Scene" }
Takes: {
    Take: "Walk_ncl1_2" {
        Model: "Model::Sun" {
            Channel: "Cone angle" { Default: 45 }
        }
    }
}
)text");
    ASSERT_TRUE(loaded->isRead) << loaded->Message();
    EXPECT_NE(loaded->Find<FbxNode>("Box"), nullptr);
    EXPECT_NE(loaded->Find<FbxNode>("Lamp"), nullptr);
    EXPECT_NE(loaded->Find<FbxNode>("door"), nullptr);
    EXPECT_NE(loaded->Find<FbxNode>("(1)"), nullptr) << "no code without a name";
    EXPECT_NE(loaded->scene->FindAnimStackByName("Walk_ncl1_2"), nullptr);
    const FbxLight* sun = loaded->Find<FbxNode>("Sun")->GetLight();
    EXPECT_EQ(sun->InnerAngle().Get(), 30);
    EXPECT_EQ(sun->OuterAngle().Get(), 45);
    EXPECT_NE(sun->OuterAngle().GetSrcObject<FbxAnimCurveNode>(), nullptr);
    EXPECT_EQ(loaded->Find<FbxNode>("Eye")->GetCamera()->AspectWidth().Get(), 640);
    const FbxCameraSwitcher* switcher = loaded->scene->GetCameraSettings().GetCameraSwitcher();
    ASSERT_NE(switcher, nullptr);
    EXPECT_STREQ(switcher->GetNode()->GetName(), "Switch 2");
    EXPECT_EQ(loaded->Find<FbxNode>("Producer Top"), nullptr);
    EXPECT_EQ(loaded->scene->GetSrcObjectCount<FbxCamera>(), 1) << "only the eye";
    const FbxCamera* top =
        loaded->scene->GetCameraSettings().GetProducerCamera(FbxGlobalCameraSettings::kTop);
    EXPECT_THAT(Numbers(top->Position().Get()), ElementsAre(0, 4000, 0));
}

TEST(Fbx6Scene, LeavesProducerCamerasTheirChildrenWhenAsked) {
    for (const bool areKept : {false, true}) {
        const auto loaded =
            LoadText(R"(
Definitions: { ObjectType: "Model" { } }
Objects: {
    Model: "Model::Producer Top", "Camera" { }
    Model: "Model::Flash", "Null" { }
}
Connections: { Connect: "OO", "Model::Flash", "Model::Producer Top" }
)",
                     [&](FbxIOSettings& settings) {
                         settings.WriteBool("Import|AdvOptGrp|FileFormat|Fbx|KeepProducerCamSrcObj", areKept);
                     });
        ASSERT_TRUE(loaded->isRead) << loaded->Message();
        const FbxNode* top = loaded->scene->GetCameraSettings().GetCameraProducerTop()->GetNode();
        EXPECT_EQ(loaded->Find<FbxNode>("Flash")->GetParentNode(), areKept ? top : nullptr);
    }
}

TEST(Fbx6Scene, RefersToOtherDocuments) {
    const auto loaded = LoadText(R"(
References: {
    FilePathUrl: "depot.fbx" {
        ObjectType: "Scene"
        Document: "World" { Document: "Town" { Document: "Depot" { } } }
    }
    Reference: "outside", "External" {
        Object: "Model::Sofa"
        Document: "Depot" { }
    }
}
Definitions: { ObjectType: "Model" { } }
Objects: { Model: "Model::Guest", "Null", "ReferenceTo", "outside" { } }
)");
    EXPECT_EQ(loaded->Message(), "Unresolved external references");

    FbxNode* sofa = FbxNode::CreateInContainer(FbxScene::Create(loaded->manager.get(), "Depot"), "Sofa");
    sofa->LclTranslation().Set({5, 6, 7});
    std::vector<std::string> events;
    loaded->manager->GetEventHandlers().Add<FbxEventPreImport>(
        [&](const FbxEventPreImport&) { events.emplace_back("begin"); });
    loaded->manager->GetEventHandlers().Add<FbxEventPostImport>(
        [&](const FbxEventPostImport&) { events.emplace_back("end"); });
    loaded->scene->GetEventHandlers().Add<FbxEventReferencedDocument>(
        [&](const FbxEventReferencedDocument& event) {
            EXPECT_EQ(event.filePath, "depot.fbx");
            EXPECT_EQ(event.parentPath, "World::Town");
            events.emplace_back(event.documentName.GetText());
        });
    ASSERT_TRUE(loaded->importer->Import(loaded->scene)) << loaded->Message();
    EXPECT_THAT(Numbers(loaded->Find<FbxNode>("Guest")->LclTranslation().Get()), ElementsAre(5, 6, 7));
    EXPECT_THAT(events, ElementsAre("begin", "Depot", "end"));
}

TEST(Fbx6Scene, HasObjectsOfTypesThatAreNotListed) {
    const std::string_view objects = "Objects: { Model: \"Model::Cube\", \"Null\" { } }\n";
    for (const std::string_view definitions : {"", "Definitions: { ObjectType: \"Material\" { } }\n"}) {
        const auto loaded = LoadText(std::string(definitions).append(objects));
        ASSERT_TRUE(loaded->isRead) << loaded->Message();
        EXPECT_NE(loaded->Find<FbxNode>("Cube"), nullptr) << definitions;
    }
}

TEST(Fbx6Scene, TemplatesGiveWhatObjectsDontSay) {
    const auto loaded = LoadText(R"(
Definitions: {
    ObjectType: "Model" {
        PropertyTemplate: "FbxNode" {
            Properties60: { Property: "Lcl Scaling", "Lcl Scaling", "A", 2,2,2 }
        }
    }
}
Objects: {
    Model: "Model::Plain", "Null" { }
    Model: "Model::Own", "Null" {
        Properties60: { Property: "Lcl Scaling", "Lcl Scaling", "A", 7,7,7 }
    }
}
)");
    EXPECT_THAT(Numbers(loaded->Find<FbxNode>("Plain")->LclScaling().Get()), ElementsAre(2, 2, 2));
    EXPECT_THAT(Numbers(loaded->Find<FbxNode>("Own")->LclScaling().Get()), ElementsAre(7, 7, 7));
}

TEST(Fbx6Scene, IsSummedUpInTheFile) {
    const std::vector<FbxField> content = {{"Definitions", {}, {{"ObjectType", {"Model"}, {{"Count", {5}}}}}},
                                           {"Takes",
                                            {},
                                            {{"Current", {"Run"}},
                                             {"Take", {"Walk"}, {{"Comments", {"slow"}}}},
                                             {"Take", {"Run"}, {{"Version", {1}}}}}}};
    const FbxField summary = {
        "Summary",
        {},
        {{"Version", {101}},
         {"ContentCount", {}, {{"Model", {7}}, {"Constraint", {2}}}},
         {"SceneInfo",
          {"SceneInfo::GlobalInfo"},
          {{"Type", {"UserData"}}, {"MetaData", {}, {{"Title", {"Barn"}}}}}},
         {"Takes", {}, {{"Current", {"None"}}, {"Take", {"Jump"}, {{"Comments", {"high"}}}}}}}};
    const LoadedScene loaded(test::WriteFbxSections({content, {summary}}, {.version = 6100}));
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    const FbxIOSettings& settings = loaded.importer->GetIOSettings();
    EXPECT_EQ(settings.ReadInt("Import|AdvOptGrp|FileFormat|Fbx|Constraint_Count", 0), 2);
    EXPECT_EQ(settings.ReadString("Import|AdvOptGrp|FileFormat|Fbx|Current_Take_Name", ""), "Jump");
    ASSERT_EQ(loaded.importer->GetTakeRecords().size(), 1);
    ASSERT_NE(loaded.importer->GetSceneInfo(), nullptr);
    EXPECT_EQ(loaded.importer->GetSceneInfo()->title, "Barn");

    // A file without a summary gets one when it may change.
    const std::vector<std::byte> bytes = test::WriteFbxFile(content, {.version = 6100});
    const TemporaryFolder folder;
    const std::string path = folder.Path("farm.fbx");
    Owned<FbxFile> file = MakeOwned<FbxFile>();
    ASSERT_TRUE(file->OpenPath(path, kFileReplace));
    file->Write(bytes.data(), std::ssize(bytes));
    file->Seek(0);
    FbxImporter* importer = FbxImporter::Create(loaded.manager.get(), "");
    ASSERT_TRUE(importer->InitializeFromFileObject(std::move(file)) && importer->Import(loaded.scene))
        << importer->GetStatus().GetMessage().GetText();
    importer->Destroy();
    EXPECT_NE(folder.Read("farm.fbx").find("Summary"), std::string::npos);

    const LoadedScene again(path);
    ASSERT_TRUE(again.isRead) << again.Message();
    ASSERT_EQ(again.importer->GetTakeRecords().size(), 2);
    EXPECT_EQ(again.importer->GetTakeRecords()[0].comments, "slow");
    EXPECT_EQ(again.importer->GetCurrentTakeName(), "Run");
}

}  // namespace
}  // namespace fbxkit
