#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/animation/anim_evaluator.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/attributes/camera.h"
#include "fbxkit/attributes/light.h"
#include "fbxkit/attributes/skeleton.h"
#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/pose.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/documents/document_info.h"
#include "fbxkit/fileio/fbx/legacy/version5_reader.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/rigging/character.h"
#include "fbxkit/rigging/constraint_aim.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/surface_phong.h"
#include "tests/fbx6/text_scene.h"

namespace fbxkit {
namespace {

using test::Numbers;
using testing::ElementsAre;

std::unique_ptr<test::LoadedScene> LoadFbx5(std::string_view sections, std::string_view version = "5000",
                                            const test::LoadedScene::Settings& changeSettings = {}) {
    const std::string text =
        "; FBX 5.0 project file\nFBXHeaderExtension: {\n    FBXHeaderVersion: 1002\n    FBXVersion: " +
        std::string(version) + "\n}\n" + std::string(sections);
    std::vector<std::byte> bytes(text.size());
    std::memcpy(bytes.data(), text.data(), text.size());
    return std::make_unique<test::LoadedScene>(std::move(bytes), changeSettings);
}

/// A property that can't be animated has only the curve node that stands among the objects.
TEST(Fbx5Takes, LayersNeedAPropertyThatTheyCanMove) {
    const auto loaded = LoadFbx5(R"(
Definitions: { ObjectType: "Model" { } }
Objects: {
    Model: "Model::Arm", "Null" {
        Properties60: {
            Property: "Lcl Rotation", "Lcl Rotation", "", 1,2,3
        }
    }
    AnimationStack: "AnimationStack::Walk", "" {
    }
    AnimationLayer: "AnimationLayer::Base", "" {
    }
    AnimationCurveNode: "AnimationCurveNode::R", "" {
    }
}
Connections: {
    Connect: "OO", "AnimationLayer::Base", "AnimationStack::Walk"
    Connect: "OO", "AnimationCurveNode::R", "AnimationLayer::Base"
    Connect: "OP", "AnimationCurveNode::R", "Model::Arm", "Lcl Rotation"
}
Takes: {
    Take: "Walk" {
        Model: "Model::Arm" {
            Channel: "Transform" {
                Channel: "R" {
                    LayerChannel: {
                    }
                }
            }
        }
    }
}
)",
                                 "5800");
    EXPECT_TRUE(loaded->isRead) << loaded->Message();
    EXPECT_EQ(loaded->scene->GetSrcObjectCount<FbxAnimCurveNode>(), 1);
}

TEST(Fbx5Models, FormTheTreeThatTheyName) {
    const auto loaded = LoadFbx5(R"(
Model: "Model::Hips" {
    Version: 100
    Type: "Limb"
    Hidden: "True"
    Children: "Model::Leg","Model::Gone"
    LookAtModel: "Model::Target"
    UpVectorModel: "Model::Leg"
    LimbLength: 7
    UserProperty: {
        Name: "Fuel"
        Type: "Number"
        Value: 5
        Max: 9
    }
    Channel: "Transform" {
        Channel: "T" {
            Channel: "X" {
                Default: 1
            }
            Channel: "Y" {
                Default: 2
            }
            Channel: "Z" {
                Default: 3
            }
        }
    }
    Limits: {
        RAuto: 0
        REnable: 1
        RXDefault: 10
        RType: 1
    }
    Pivots: {
        File: {
            PivotEnabled: 1
        }
        Package: {
            RotationPivot: 4,5,6
        }
    }
}
Model: "Model::Leg" {
    Type: "Null"
}
Model: "Model::Target" {
    Type: "Null"
}
)");
    ASSERT_TRUE(loaded->isRead) << loaded->Message();
    const auto* hips = loaded->Find<FbxNode>("Hips");
    ASSERT_NE(hips, nullptr);
    EXPECT_EQ(hips->GetParentNode(), loaded->scene->GetRootNode());
    EXPECT_EQ(loaded->Find<FbxNode>("Leg")->GetParentNode(), hips);
    EXPECT_EQ(hips->GetLookAtTarget(), loaded->Find<FbxNode>("Target"));
    EXPECT_EQ(hips->GetUpVectorTarget(), loaded->Find<FbxNode>("Leg"));
    EXPECT_FALSE(hips->Show().Get());
    EXPECT_THAT(Numbers(hips->LclTranslation().Get()), ElementsAre(1, 2, 3));
    EXPECT_THAT(Numbers(hips->PreRotation().Get()), ElementsAre(10, 0, 0));
    EXPECT_THAT(Numbers(hips->RotationPivot().Get()), ElementsAre(4, 5, 6));
    EXPECT_EQ(hips->GetPivotSetState(kDestinationPivotSet), FbxNodePivotSetState::kEnabled);
    EXPECT_TRUE(hips->GetRotationActiveFlag());
    EXPECT_EQ(hips->FindProperty("Fuel (Number)").Get<double>(), 5);
    EXPECT_EQ(hips->FindProperty("Fuel (Number)").GetMaxLimit(), 9);
    EXPECT_EQ(hips->GetNodeAttribute()->As<FbxSkeleton>()->LimbLength().Get(), 7);
}

TEST(Fbx5Models, ThatAreBelowThemselvesFail) {
    const char* const kCases[] = {"", R"(Model: "Model::A" { Children: "Model::A" })", R"(
Model: "Model::A" { Children: "Model::B" }
Model: "Model::B" { Children: "Model::A" }
Model: "Model::C" { Type: "Null" }
)"};
    for (const char* sections : kCases) {
        const auto loaded = LoadFbx5(sections);
        EXPECT_FALSE(loaded->isRead);
        EXPECT_EQ(loaded->Message(), "Malformed scene graph");
    }
}

TEST(Fbx5Models, HaveTheirMaterialsInside) {
    const std::string mesh = R"(" {
    Type: "Mesh"
    Vertices: 0,0,0,1,0,0,1,1,0
    PolygonVertexIndex: 0,1,-3
    GeometryVersion: 124
    Material: "Material::Wood" {
        Diffuse: 0.1,0.2,0.3
    }
    Texture: "Texture::Bark" {
        Media: "Video::Clip"
    }
    MaterialAssignation: "AllSame"
    Materials: 0
}
)";
    const auto loaded = LoadFbx5("Model: \"Model::A" + mesh + "Model: \"Model::B" + mesh + R"(
Media: {
    Video: {
        Video: "Video::Clip" {
            Type: "Clip"
            Filename: "/art/bark.png"
        }
    }
}
)");
    ASSERT_TRUE(loaded->isRead) << loaded->Message();
    EXPECT_EQ(loaded->scene->GetMaterialCount(), 1) << "both have the same";
    EXPECT_EQ(loaded->scene->GetTextureCount(), 1);
    const auto* wood = loaded->Find<FbxSurfacePhong>("Wood");
    ASSERT_NE(wood, nullptr);
    EXPECT_THAT(Numbers(wood->DiffuseColor().Get()), ElementsAre(0.1, 0.2, 0.3));
    EXPECT_EQ(loaded->Find<FbxFileTexture>("Bark")->GetFileName(), "/art/bark.png");
    for (const char* name : {"A", "B"}) {
        const auto* node = loaded->Find<FbxNode>(name);
        ASSERT_TRUE(node->GetMesh());
        EXPECT_EQ(node->GetMesh()->CountPolygons(), 1);
        EXPECT_EQ(node->GetMaterialCount(), 1);
    }
}

/// The image takes the first that there are.
TEST(Fbx5Models, ShareMaterialsThatDifferOnlyInTheirNames) {
    std::string text;
    for (const auto& [name, color] : {std::pair("Red", "1,0,0"), {"Crimson", "1,0,0"}, {"Blue", "0,0,1"}}) {
        text += std::string("Model: \"Model::") + name + R"( Box" {
    Vertices: 0,0,0,1,0,0,1,1,0
    PolygonVertexIndex: 0,1,-3
    Material: "Material::)" +
                name + "\" { Diffuse: " + color + " }\n}\n";
    }
    const auto loaded = LoadFbx5(text);
    ASSERT_TRUE(loaded->isRead) << loaded->Message();
    EXPECT_EQ(loaded->scene->GetMaterialCount(), 2);
    const auto materialOf = [&](const char* node) { return loaded->Find<FbxNode>(node)->GetMaterial(0); };
    EXPECT_STREQ(materialOf("Crimson Box")->GetName(), "Red");
    EXPECT_STREQ(materialOf("Blue Box")->GetName(), "Blue");
}

/// Models only say how materials begin.
TEST(Fbx5Models, ShareMaterialsThatAreEqualInTheirTakeToo) {
    std::string text, take;
    for (const auto& [model, material, color] : {std::tuple("A", "Wood", 0.6),
                                                 {"B", "Wood", 0.6},
                                                 {"C", "Oak", 0.6},
                                                 {"D", "Stone", 0.5},
                                                 {"E", "Lamp", 0.6}}) {
        text += std::string("Model: \"Model::") + model + R"(" {
    Vertices: 0,0,0,1,0,0,1,1,0
    PolygonVertexIndex: 0,1,-3
    Material: "Material::)" +
                material + "\" { Diffuse: 1,1,1 }\n}\n";
        const bool isFlickering = material == std::string("Lamp");
        take += std::string("Material: \"Material::") + material +
                "\" { Channel: \"DiffuseColor\" { Channel: \"X\" { Default: " + std::to_string(color) +
                (isFlickering ? "\nKey: 0,0.6,L,46186158000,1,L" : "") + " } } }\n";
    }
    const auto loaded = LoadFbx5(text + "Takes: {\nCurrent: \"Take\"\nTake: \"Take\" {\n" + take + "}\n}\n");
    ASSERT_TRUE(loaded->isRead) << loaded->Message();
    const auto materialOf = [&](const char* node) {
        return loaded->Find<FbxNode>(node)->GetMaterial(0)->As<FbxSurfacePhong>();
    };
    EXPECT_NEAR(materialOf("A")->DiffuseColor().Get().x, 0.6, 1e-6);
    EXPECT_EQ(materialOf("B"), materialOf("A")) << "the take names both";
    EXPECT_EQ(materialOf("C"), materialOf("A"));
    EXPECT_NEAR(materialOf("D")->DiffuseColor().Get().x, 0.5, 1e-6);
    EXPECT_NE(materialOf("E"), materialOf("A")) << "it is animated";
}

TEST(Fbx5Models, HaveTextureCoordinatesInOneOfManyPlaces) {
    const std::string layer = R"(
    GeometryLayer: {
        LayerTextureInfo: {
            TextureMode: 2
            TextureId: 1
            UVMode: 8
            UV: 0,0,1,0,0,1
            UVId: 0,1,2
        }
    }
)";
    const struct {
        std::string fields;
        FbxMappingMode mapping;
        const char* firstTexture;
    } cases[] = {
        {"GeometryVersion: 124" + layer, FbxMappingMode::kByPolygonVertex, "Moss"},
        {"GeometryVersion: 123" + layer, FbxMappingMode::kByPolygonVertex, "Moss"},
        {"GeometryVersion: 123\nTextureId: 0\nMappingInformationType: \"ByVertice\"\n"
         "TextureUV: 0,0,1,0,0,1" +
             layer,
         FbxMappingMode::kByControlPoint, "Bark"},
        {"UVType: 1\nTextureUV: 0,0,1,0,0,1", FbxMappingMode::kByPolygonVertex, "Bark"},
        {"TextureUV: 0,0,1,0,0,1", FbxMappingMode::kAllSame, "Bark"},
    };
    for (const auto& [fields, mapping, firstTexture] : cases) {
        const auto loaded = LoadFbx5(R"(
Model: "Model::A" {
    Vertices: 0,0,0,1,0,0,1,1,0
    PolygonVertexIndex: 0,1,-3
    Texture: "Texture::Bark" {
        Media: "Video::Bark"
    }
    Texture: "Texture::Moss" {
        Media: "Video::Moss"
    }
)" + fields + "\n}\n");
        const FbxMesh& mesh = *loaded->Find<FbxNode>("A")->GetMesh();
        const FbxLayerElementUV* uvs = mesh.GetUVSetElement();
        ASSERT_TRUE(uvs) << fields;
        EXPECT_EQ(uvs->mappingMode, mapping) << fields;
        EXPECT_EQ(uvs->RequireDirectArray().GetCount(), 3) << fields;
        int first = 0;
        while (!mesh.GetLayer(first)->GetChannelTextures(FbxLayerElement::kDiffuse)) ++first;
        const auto* textures = mesh.GetLayer(first)->GetChannelTextures(FbxLayerElement::kDiffuse);
        EXPECT_STREQ(textures->RequireDirectArray()[0]->GetName(), firstTexture) << fields;
    }
}

TEST(Fbx5Scene, HasNothingThatTheImportDoesNotWant) {
    const char* const kText = R"(
Model: "Model::A" {
    Vertices: 0,0,0,1,0,0,1,1,0
    PolygonVertexIndex: 0,1,-3
    Texture: "Texture::Bark" { Media: "Video::Bark" }
    TextureUV: 0,0,1,0,0,1
}
SceneGenericPersistence: {
    Pose: "Pose::Stand" {
        Type: "CharacterPose"
        PoseScene: { Model: "Model::Hips" { Type: "Limb" } }
    }
}
Takes: { Take: "Walk" { Model: "Model::A" { Channel: "Visibility" { Default: 1 } } } }
)";
    for (const bool isWanted : {true, false}) {
        const auto loaded = LoadFbx5(kText, "5000", [&](FbxIOSettings& settings) {
            for (const char* option :
                 {"Import|AdvOptGrp|FileFormat|Fbx|Texture", "Import|AdvOptGrp|FileFormat|Fbx|Character",
                  "Import|IncludeGrp|Animation"})
                settings.WriteBool(option, isWanted);
        });
        ASSERT_TRUE(loaded->isRead) << loaded->Message();
        EXPECT_EQ(loaded->scene->GetTextureCount(), isWanted);
        EXPECT_EQ(loaded->scene->GetCharacterPoseCount(), isWanted);
        EXPECT_EQ(loaded->scene->GetSrcObjectCount<FbxAnimStack>(), isWanted);
        EXPECT_TRUE(loaded->Find<FbxNode>("A")->GetMesh()->GetUVSetElement()) << "other textures need them";
    }
}

TEST(Fbx5Scene, IsCountedBeforeItIsRead) {
    const auto loaded = LoadFbx5(R"(
Model: "Model::A" { Type: "Null" }
Model: "Model::~fbxexport~" { Type: "Null" }
CHARACTER: { }
ACTOR: { }
ACTOR: { }
Constraints: {
    Group: {
        Constraint: "a" { }
        Constraint: "b" { }
    }
    Group: { Constraint: "c" { } }
}
Media: {
    Video: {
        Video: "Video::A" { Type: "Clip" }
        Video: "Video::B" { Type: "Live" }
    }
}
)");
    const auto count = [&](const char* name) {
        const std::string option = std::string("Import|AdvOptGrp|FileFormat|Fbx|") + name + "_Count";
        return loaded->importer->GetIOSettings().ReadInt(option, -1);
    };
    EXPECT_TRUE(
        loaded->importer->GetIOSettings().ReadBool("Import|AdvOptGrp|FileFormat|Fbx|Template", false));
    EXPECT_EQ(count("Model"), 2);
    EXPECT_EQ(count("Character"), 1);
    EXPECT_EQ(count("Actor"), 2);
    EXPECT_EQ(count("Constraint"), 3);
    EXPECT_EQ(count("Media"), 1);
}

TEST(Fbx5Scene, HasItsViewAndLights) {
    const auto loaded = LoadFbx5(R"(
Model: "Model::Lamp" {
    Type: "Light"
    Channel: "HotSpot" { Default: 30 }
    Channel: "Cone angle" { Default: 45 }
}
Model: "Model::Eye" {
    Type: "Camera"
    Version: 210
    Position: 1,2,3
    FocalLength: 50
    FormatName: "PAL"
    ApertureFormat: "ApertureFormat::Imax"
    DisplayMode: 9
    CameraAndLens: {
        DepthOfField: 1,1,30,200
        UseOverSamplingTime: 0
    }
}
GoboManager: {
    Gobo: {
        GoboName: "Gobo::Leaves"
        GoboPath: "leaves.png"
        DrawComponent: 0,1,1
    }
    LightGobo: "Model::Lamp","Gobo::Leaves"
    LightGobo: "Model::Eye","Gobo::Leaves"
}
RendererSetting: {
    DefaultCamera: "Model::Producer Top"
}
Settings: {
    FrameRate: "24"
    Camera: "Model::Producer Top" {
        Version: 210
        Position: 7,8,9
    }
    Camera: "Model::Producer Front" { Version: 210 }
}
SceneGenericPersistence: {
    Pose: "Pose::Start" {
        Type: "RestPose"
        NbPoseNodes: 1
        PoseNode: {
            Node: "Model::Lamp"
        }
    }
    SceneInfo: "SceneInfo::GlobalInfo" {
        Type: "UserData"
        MetaData: { Title: "Night" }
    }
}
)");
    ASSERT_TRUE(loaded->isRead) << loaded->Message();
    const FbxLight& lamp = *loaded->Find<FbxNode>("Lamp")->GetLight();
    EXPECT_EQ(lamp.FileName().Get(), "leaves.png");
    EXPECT_FALSE(lamp.DrawGroundProjection().Get());
    EXPECT_TRUE(lamp.DrawFrontFacingVolumetricLight().Get());
    EXPECT_EQ(lamp.InnerAngle().Get(), 30);
    EXPECT_EQ(lamp.OuterAngle().Get(), 45);
    const FbxCamera& eye = *loaded->Find<FbxNode>("Eye")->GetCamera();
    EXPECT_THAT(Numbers(eye.Position().Get()), ElementsAre(1, 2, 3));
    EXPECT_EQ(eye.FocalLength().Get(), 50);
    EXPECT_EQ(eye.GetFormat(), 3);
    EXPECT_EQ(eye.GetApertureFormat(), 11);
    EXPECT_TRUE(eye.BackPlateFitImage().Get());
    EXPECT_FALSE(eye.BackPlateCenter().Get());
    EXPECT_EQ(eye.FocusDistance().Get(), 200);
    EXPECT_TRUE(eye.UseRealTimeDOFAndAA().Get());
    const FbxGlobalCameraSettings& settings = loaded->scene->GetCameraSettings();
    EXPECT_EQ(settings.GetDefaultCamera(), "Producer Top");
    EXPECT_THAT(Numbers(settings.GetCameraProducerTop()->Position().Get()), ElementsAre(7, 8, 9));
    EXPECT_THAT(Numbers(settings.GetCameraProducerTop()->GetNode()->LclTranslation().Get()),
                ElementsAre(7, 8, 9));
    EXPECT_EQ(settings.GetCameraProducerFront()->Position().Get().z, 10'000) << "where it always is";
    ASSERT_TRUE(loaded->scene->GetDocumentInfo());
    EXPECT_EQ(loaded->scene->GetDocumentInfo()->title, "Night");
    ASSERT_EQ(loaded->scene->GetPoseCount(), 1);
    EXPECT_EQ(loaded->scene->GetPoseAt(0)->GetEntryNode(0), loaded->Find<FbxNode>("Lamp"));
}

TEST(Fbx5Scene, CanBeInABinaryFile) {
    using test::FbxField;
    const std::vector<FbxField> fields = {
        {"Model",
         {"Model::Box"},
         {{"Vertices", {std::vector<double>{0, 0, 0, 1, 0, 0, 1, 1, 0}}},
          {"PolygonVertexIndex", {std::vector<std::int32_t>{0, 1, -3}}},
          {"Children", {"Model::Lid"}}}},
        {"Model", {"Model::Lid"}, {{"Type", {"Null"}}}},
    };
    const test::LoadedScene loaded(fields, {.version = 5000});
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    const auto* box = loaded.Find<FbxNode>("Box");
    ASSERT_NE(box, nullptr);
    EXPECT_EQ(box->GetMesh()->CountPolygons(), 1);
    EXPECT_EQ(loaded.Find<FbxNode>("Lid")->GetParentNode(), box);
}

TEST(Fbx5Scene, ConnectsCamerasToTheTexturesBehindThem) {
    const auto loaded = LoadFbx5(R"(
Model: "Model::A" {
    Vertices: 0,0,0
    Texture: "Texture::Sky" { Media: "Video::Sky" }
}
Model: "Model::B" {
    Vertices: 0,0,0
    Texture: "Texture::Sky 2" { Media: "Video::Sky" }
}
Model: "Model::Eye" {
    Type: "Camera"
    Version: 100
    VideoClipTexture: "Sky 2"
}
Model: "Model::C" {
    Vertices: 0,0,0
    Texture: "" { Media: "Video::Wall" }
}
Model: "Model::Other Eye" {
    Type: "Camera"
    Version: 100
}
)");
    ASSERT_EQ(loaded->scene->GetTextureCount(), 2);
    const auto* sky = loaded->Find<FbxFileTexture>("Sky");
    ASSERT_NE(sky, nullptr);
    EXPECT_EQ(loaded->Find<FbxNode>("Eye")->GetCamera()->BackgroundTexture().GetReferredObject(), sky)
        << "it named a copy";
    EXPECT_EQ(loaded->Find<FbxNode>("Other Eye")->GetCamera()->BackgroundTexture().GetReferredObject(),
              nullptr);
}

TEST(Fbx5Scene, HasTakes) {
    const auto loaded = LoadFbx5(R"(
Model: "Model::Box" {
    Vertices: 0,0,0,1,0,0,1,1,0
    PolygonVertexIndex: 0,1,-3
    Material: "Material::Red" { Diffuse: 1,0,0 }
    Shape: "Shape::Bent" {
        Indexes: 1
        Vertices: 0,1,0
    }
    Channel: "Bent" { Default: 25 }
}
Takes: {
    Current: "Slide"
    Take: "Slide" {
        LocalTime: 0,46186158000
        Model: "Model::Box" {
            Channel: "Transform" {
                Channel: "T" {
                    Channel: "X" {
                        Default: 0
                        Key: 0,1,L,46186158000,3,L
                    }
                }
            }
            Channel: "Bent" {
                Default: 25
                Key: 0,0,L,46186158000,100,L
            }
        }
        Material: "Red" {
            Channel: "ShininessExponent" {
                Default: 1
                Key: 0,1,L,46186158000,2,L
            }
        }
    }
}
)");
    ASSERT_TRUE(loaded->isRead) << loaded->Message();
    const FbxAnimStack* slide = loaded->scene->FindAnimStackByName("Slide");
    ASSERT_NE(slide, nullptr);
    EXPECT_EQ(slide->GetLocalTimeSpan().stop, FbxTimeValue::FromSeconds(1));
    const auto place = loaded->scene->GetEvaluator()->EvaluateNode(*loaded->Find<FbxNode>("Box"),
                                                                   {.time = FbxTimeValue::FromSeconds(0.5)});
    EXPECT_EQ(place.translation.x, 2);
    const FbxPropertyRef bent = loaded->Find<FbxShape>("Bent")->GetBlendShapeChannel()->DeformPercent();
    EXPECT_EQ(bent.Get<double>(), 25);
    EXPECT_NE(bent.GetSrcObject<FbxAnimCurveNode>(), nullptr);
    EXPECT_NE(loaded->Find<FbxSurfacePhong>("Red")->ShininessExponent().GetSrcObject<FbxAnimCurveNode>(),
              nullptr);
}

TEST(Fbx5Scene, HasCharactersThatTakesAnimate) {
    const auto loaded = LoadFbx5(R"(
Model: "Model::Hips" { Type: "Limb" }
CHARACTER: { CONSTRAINT: "Constraint::Bob" }
Takes: {
    Take: "Walk" {
        Constraint: "Constraint::Bob" {
            Channel: "LeftLegRoll" {
                Default: 30
                Key: 0,60,L,46186158000,20,L
            }
        }
    }
}
)");
    ASSERT_TRUE(loaded->isRead) << loaded->Message();
    const FbxPropertyRef roll = loaded->Find<FbxCharacter>("Bob")->FindProperty("LeftLegRoll");
    EXPECT_EQ(roll.Get<double>(), 70) << "once it counted from the other end";
    const auto* curves = roll.GetSrcObject<FbxAnimCurveNode>();
    ASSERT_TRUE(curves && curves->GetCurve(0));
    EXPECT_THAT(curves->GetCurve(0)->GetKeyValues(), ElementsAre(40, 80));
}

TEST(Fbx5Scene, StandsWhereItsTakeSaysWithoutAnimationToo) {
    for (const char* version : {"5000", "5800"}) {
        const auto loaded = LoadFbx5(
            R"(
Model: "Model::Box" { Type: "Null" }
Objects: { Model: "Model::Box", "Null" { Type: "Null" } }
Takes: {
    Take: "Walk" {
        Model: "Model::Box" {
            Channel: "Transform" {
                Channel: "T" {
                    Channel: "X" {
                        Default: 10
                        Key: 0,1,L
                    }
                }
            }
        }
    }
}
)" + std::string(version == std::string_view("5800") ? "Definitions: { ObjectType: \"Model\" }" : ""),
            version, [](FbxIOSettings& settings) {
                settings.WriteBool("Import|AdvOptGrp|FileFormat|Fbx|Animation", false);
                settings.WriteBool("Import|AdvOptGrp|FileFormat|Fbx|OnlyStill", true);
            });
        ASSERT_TRUE(loaded->isRead) << loaded->Message();
        EXPECT_EQ(loaded->Find<FbxNode>("Box")->LclTranslation().Get().x, 10) << version;
        EXPECT_EQ(loaded->scene->GetSrcObjectCount<FbxAnimCurve>(), 0) << version;
    }
}

TEST(Fbx5Scene, StandsWhereItsCurrentTakeSays) {
    const auto take = [](const std::string& name, const std::string& channel, const char* x) {
        return "Take: \"" + name + "\" { Model: \"Model::Box\" { Channel: \"" + channel +
               "\" { Channel: \"X\" { Default: " + x + "\n}\n}\n}\n}\n";
    };
    const auto loaded = LoadFbx5("Model: \"Model::Box\" { Type: \"Null\" }\nTakes: {\nCurrent: \"Walk\"\n" +
                                 take("Wait", "T", "1") + take("Walk", "T", "2") + take("Run", "T", "3") +
                                 take("Grow", "S", "4") + "}\n");
    ASSERT_TRUE(loaded->isRead) << loaded->Message();
    EXPECT_EQ(loaded->Find<FbxNode>("Box")->LclTranslation().Get().x, 2);
    EXPECT_EQ(loaded->Find<FbxNode>("Box")->LclScaling().Get().x, 4)
        << "of which the current one says nothing";
}

TEST(Fbx5Scene, HasAKindOfFile) {
    const std::vector<test::FbxField> fields = {{"Model", {"Model::Box"}, {}}};
    const struct {
        test::FbxWriteOptions options;
        int kind;
    } cases[] = {{{.version = 5000, .isAscii = true}, 0},
                 {{.version = 5000}, 1},
                 {{.version = 5000, .isEncrypted = true}, 2}};
    const auto manager = FbxCreateKitManager();
    FbxV5FormatReader reader(*FbxImporter::Create(manager.get(), ""));
    for (const auto& [options, kind] : cases) {
        const std::vector<std::byte> bytes = WriteFbxFile(fields, options);
        FbxMemoryStream file;
        file.Open(bytes);
        reader.OpenFileObject(file);
        EXPECT_EQ(reader.GetFileKind(), kind);
    }
}

/// Each file has both.
TEST(Fbx5Scene, IsInModelsOrInObjects) {
    struct {
        const char* version;
        bool hasDefinitions;
        const char* model;
    } constexpr kCases[] = {{"4500", true, "Old"},
                            {"5700", true, "Old"},
                            {"5800", false, "Old"},
                            {"5800", true, "New"},
                            {"5900", true, "New"}};
    for (const auto& [version, hasDefinitions, model] : kCases) {
        const auto loaded =
            LoadFbx5(std::string(hasDefinitions ? "Definitions: { ObjectType: \"Model\" }" : "") +
                         R"(
Model: "Model::Old" { Type: "Null" }
Objects: { Model: "Model::New", "Null" { Type: "Null" } }
)",
                     version);
        ASSERT_TRUE(loaded->isRead) << version << loaded->Message();
        EXPECT_EQ(loaded->scene->GetSrcObjectCount<FbxNode>(), 2) << version << ": a root and a model";
        EXPECT_TRUE(loaded->Find<FbxNode>(model)) << version;
    }
}

TEST(Fbx5Scene, IsLikeVersion6From58On) {
    const std::string objects = test::ObjectSections(R"(
    Model: "Model::Arm", "LimbNode" {
        Type: "LimbNode"
        Hidden: "True"
        Properties: {
            Version: 100
            Size: 7
            Lcl Translation: 4,5,6
        }
    }
    Model: "Model::Lamp", "Light" {
        Type: "Light"
        Properties: {
            Version: 100
            Lcl Translation: 1,2,3
            CastShadows: 0
        }
    }
    Model: "Model::Plane", "Mesh" {
        Vertices: 0,0,0,1,0,0,1,1,0
        PolygonVertexIndex: 0,1,-3
    }
    Model: "Model::Producer Top", "Camera" {
        Type: "Camera"
        Position: 7,8,9
    }
    Deformer: "Deformer::Skin", "Skin" { MultiLayer: 0 }
    Deformer: "SubDeformer::Arm", "Cluster" {
        Indexes: 0,2
        Weights: 1,0.5
    }
    Constraint: "Constraint::Look", "Aim" { MultiLayer: 0 }
    Material: "Material::Skin", "" {
        ShadingModel: "phong"
        Properties: {
            Version: 100
            DiffuseColor: 0.1,0.2,0.3
        }
    })");
    const auto loaded = LoadFbx5(objects + R"(
Connections: {
    Connect: "OO", "Model::Arm", "Model::Scene"
    Connect: "OO", "Model::Lamp", "Model::Arm"
    Connect: "OO", "Model::Plane", "Model::Scene"
    Connect: "OO", "Material::Skin", "Model::Plane"
    Connect: "OO", "Deformer::Skin", "Model::Plane"
    Connect: "OO", "SubDeformer::Arm", "Deformer::Skin"
    Connect: "OO", "Model::Arm", "SubDeformer::Arm"
}
)",
                                 "5800");
    ASSERT_TRUE(loaded->isRead) << loaded->Message();
    const auto* arm = loaded->Find<FbxNode>("Arm");
    ASSERT_NE(arm, nullptr);
    EXPECT_EQ(arm->GetParentNode(), loaded->scene->GetRootNode());
    EXPECT_EQ(arm->Visibility().Get(), 0);
    EXPECT_THAT(Numbers(arm->LclTranslation().Get()), ElementsAre(4, 5, 6));
    EXPECT_EQ(arm->GetNodeAttribute()->As<FbxSkeleton>()->Size().Get(), 7);
    const auto* skin = loaded->Find<FbxSurfacePhong>("Skin");
    EXPECT_THAT(Numbers(skin->DiffuseColor().Get()), ElementsAre(0.1, 0.2, 0.3));

    const auto* lamp = loaded->Find<FbxNode>("Lamp");
    EXPECT_EQ(lamp->GetParentNode(), arm);
    EXPECT_THAT(Numbers(lamp->LclTranslation().Get()), ElementsAre(1, 2, 3));
    EXPECT_FALSE(lamp->GetLight()->CastShadows().Get()) << "the model has the properties of its light";

    const auto* plane = loaded->Find<FbxNode>("Plane");
    EXPECT_EQ(plane->GetMaterial(0), skin);
    const auto* deformer =
        static_cast<const FbxSkin*>(plane->GetMesh()->GetDeformer(0, FbxDeformerType::kSkin));
    ASSERT_TRUE(deformer);
    ASSERT_EQ(deformer->GetClusterCount(), 1);
    EXPECT_EQ(deformer->GetCluster(0)->GetLinkNode(), arm);
    EXPECT_TRUE(loaded->Find<FbxConstraintAim>("Look"));

    EXPECT_FALSE(loaded->Find<FbxNode>("Producer Top"));
    const FbxCamera& top = *loaded->scene->GetCameraSettings().GetCameraProducerTop();
    EXPECT_THAT(Numbers(top.Position().Get()), ElementsAre(7, 8, 9));
}

}  // namespace
}  // namespace fbxkit
