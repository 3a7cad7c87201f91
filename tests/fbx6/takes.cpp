// Takes of FBX 6 files become animation stacks.
#include "fbxkit/fileio/fbx/legacy/takes.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/animation/anim_evaluator.h"
#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/fileio/fbx/legacy/engine.h"
#include "fbxkit/object/take_record.h"
#include "tests/fbx6/text_scene.h"
#include "tests/fbx_fields/opened_file.h"
#include "tests/support/spent_load.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit {
namespace {

using test::BytesOf;
using test::LoadedScene;
using test::OpenedFile;
using testing::ElementsAre;

/// A scene with a node "Cube" and what the takes of a file do to it.
class LegacyTakes : public testing::Test {
protected:
    bool Read(const std::string& takes, std::vector<FbxTakeRecord> records = {}, int version = 6100) {
        if (records.empty()) records.resize(1);
        if (records[0].name.IsEmpty()) records[0].name = "Walk";
        file = std::make_unique<OpenedFile>(BytesOf(
            "; FBX 6.1.0 project file\nFBXHeaderExtension:  {\n\tFBXVersion: " + std::to_string(version) +
            "\n}\nTakes:  {\n" + takes + "}\n"));
        FbxLegacyReadEngine engine(*importer, file->file, *scene);
        engine.RegisterObject("Model::Cube", *cube);
        return ReadTakes(engine, records);
    }
    FbxAnimStack* Stack() { return scene->FindAnimStackByName("Walk"); }
    const FbxAnimCurveNode* Find(const FbxPropertyRef& property, int layer = 0) {
        return FbxGetCurveNode(property, Stack()->GetSrcObject<FbxAnimLayer>(layer));
    }

    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxImporter* importer = FbxImporter::Create(manager.get(), "");
    FbxScene* scene = FbxScene::Create(manager.get(), "");
    FbxNode* cube = FbxNode::CreateInContainer(scene, "Cube");
    std::unique_ptr<OpenedFile> file;
};

std::string Take(const std::string& channels) {
    return "Take: \"Walk\" {\nModel: \"Model::Cube\" {\nVersion: 1.1\n" + channels + "}\n}\n";
}

TEST_F(LegacyTakes, AnimateTheTransformOfANode) {
    ASSERT_TRUE(Read(Take(R"(
        Channel: "Transform" {
            Channel: "T" {
                Channel: "X" {
                    Default: 1
                    KeyVer: 4005
                    KeyCount: 2
                    Key: 
                        0,1,L,
                        46186158000,3,L
                }
                Channel: "Y" {
                    Default: 5
                }
                Channel: "Z" {
                    Default: 6
                }
                LayerType: 1
            }
            Channel: "S" {
                Channel: "X" {
                    Default: 2
                    Key: 0,2,C,s
                }
            }
        }
        Channel: "Unknown" {
            Default: 1
        }
)")));
    const FbxAnimCurveNode* translation = Find(cube->LclTranslation());
    ASSERT_TRUE(translation);
    ASSERT_TRUE(translation->GetCurve(0));
    EXPECT_THAT(translation->GetCurve(0)->GetKeyValues(), ElementsAre(1, 3));
    EXPECT_FALSE(translation->GetCurve(1)) << "a value needs no curve";
    EXPECT_EQ(translation->GetChannelProperty(1).Get<double>(), 5);
    EXPECT_FALSE(Find(cube->LclRotation()));
    const auto middle = scene->GetEvaluator()->EvaluateNode(*cube, {.time = FbxTimeValue::FromSeconds(0.5)});
    EXPECT_EQ(middle.translation.x, 2);
    EXPECT_EQ(middle.translation.z, 6);
    EXPECT_EQ(middle.scaling.x, 2);
    EXPECT_EQ(middle.scaling.y, 1);
}

TEST_F(LegacyTakes, KeepLayersAndTimeWarps) {
    ASSERT_TRUE(Read(R"(
Take: "Walk" {
    LayerNames:  {
        Version: 101
        LN: 0,"BaseAnimation"
        LN: 1,"Wobble"
        CurrentLayer: 1
    }
    TimeWarps:  {
        TW: 7 {
            Channel: "Slow" {
                Default: 0
                Key: 0,0,L,46186158000,0.5,L
            }
        }
    }
    Model: "Model::Cube" {
        Channel: "Transform" {
            Channel: "R" {
                Channel: "X" {
                    Default: 10
                    TimeWarpID: 7
                }
                Channel: "Y" {
                    Default: 20
                }
                Channel: "Z" {
                    Default: 30
                }
                LayerType: 2
                LayerChannel:  {
                    LayerID: 1
                    Channel: "Z" {
                        Default: 0
                        Key: 0,5,L
                    }
                    LayerChannel:  {
                        LayerID: 2
                    }
                }
            }
        }
    }
}
)"));
    const auto layers = Stack()->GetSrcObjects<FbxAnimLayer>();
    ASSERT_EQ(layers.size(), 3U);
    EXPECT_STREQ(layers[0]->GetName(), "Base Layer");
    EXPECT_STREQ(layers[2]->GetName(), "Layer2");
    const FbxAnimCurveNode* upper = Find(cube->LclRotation(), 1);
    ASSERT_TRUE(upper && upper->GetCurve(2));
    EXPECT_THAT(upper->GetCurve(2)->GetKeyValues(), ElementsAre(5));
    EXPECT_EQ(upper->GetChannelProperty(0).Get<double>(), 0) << "layers add to what is below them";

    const FbxTimeWarpSet* timeWarps = scene->FindTimeWarpSet("Walk");
    ASSERT_TRUE(timeWarps);
    ASSERT_TRUE(timeWarps->Find(7));
    const FbxAnimCurve* slow = timeWarps->Find(7)->As<FbxAnimCurve>();
    ASSERT_TRUE(slow);
    EXPECT_EQ(slow->KeyGetCount(), 2);
    EXPECT_EQ(Find(cube->LclRotation())->GetSrcObject<FbxAnimCurve>(), slow);
    const FbxTakeRecord* record = scene->GetTakeRecord("Walk");
    ASSERT_TRUE(record && record->layers.size() == 2);
    EXPECT_EQ(record->layers[1].name, "Wobble");
    EXPECT_EQ(record->currentLayer, 1);
}

TEST_F(LegacyTakes, AreReadWhenTheImportWantsThem) {
    std::vector<FbxTakeRecord> records(2);
    records[0].name = "Run";
    records[1].name = "Walk";
    records[1].isSelected = false;
    const std::string takes = "Take: \"Walk\" {\n}\nTake: \"Run\" {\n}\nTake: \"Other\" {\n}\n";
    importer->GetIOSettings().WriteString("Import|AdvOptGrp|FileFormat|Fbx|Current_Take_Name", "Run");
    ASSERT_TRUE(Read(takes, records));
    EXPECT_EQ(scene->GetSrcObjectCount<FbxAnimStack>(), 1);
    EXPECT_TRUE(scene->HasAnimStackNamed("Run"));
    EXPECT_EQ(scene->ActiveAnimStackName().Get(), "Run");
}

TEST_F(LegacyTakes, StayInTheFileOfAStillScene) {
    for (const auto& [option, value] : {std::pair("OnlyStill", true), {"Animation", false}}) {
        const std::string path = std::string("Import|AdvOptGrp|FileFormat|Fbx|") + option;
        importer->GetIOSettings().WriteBool(path, value);
        ASSERT_TRUE(Read(Take("")));
        EXPECT_EQ(Stack(), nullptr);
        importer->GetIOSettings().WriteBool(path, !value);
    }
    ASSERT_TRUE(Read(Take(""), {}, 5000));
    EXPECT_NE(Stack(), nullptr) << "it has the values of what doesn't move";
}

TEST_F(LegacyTakes, MoveToWhereTheImportWantsThem) {
    const std::string take = Take(R"(
        Channel: "Visibility" {
            Default: 1
            Key: 46186158000,0,C,s,92372316000,1,C,s
        }
)");
    struct Case {
        FbxTakeRecord::OffsetMode mode;
        double firstKey;
    };
    for (const Case& c :
         {Case{FbxTakeRecord::OffsetMode::kAbsolute, 11}, Case{FbxTakeRecord::OffsetMode::kRelative, 10}}) {
        FbxTakeRecord record;
        record.importOffset = FbxTimeValue::FromSeconds(10);
        record.importOffsetMode = c.mode;
        record.localTimeSpan = {FbxTimeValue::FromSeconds(1), FbxTimeValue::FromSeconds(2)};
        ASSERT_TRUE(Read(take, {record}));
        const FbxAnimCurveNode* visibility = Find(cube->Visibility());
        ASSERT_TRUE(visibility && visibility->GetCurve(0));
        EXPECT_EQ(visibility->GetCurve(0)->KeyGetTime(0).GetSeconds(), c.firstKey);
        EXPECT_EQ(Stack()->GetLocalTimeSpan().start.GetSeconds(), c.firstKey);
    }
}

TEST_F(LegacyTakes, OfFbx5AlsoHaveTheValuesWithoutAnimation) {
    ASSERT_TRUE(Read(R"(
Take: "Walk" {
    Model: "Cube" {
        Channel: "T" {
            Channel: "X" { Default: 1 }
            Channel: "Y" { Default: 2 }
            Channel: "Z" {
                Default: 3
                Key: 0,4,L
            }
        }
    }
}
)",
                     {}, 5000));
    EXPECT_THAT(test::Numbers(cube->LclTranslation().Get()), ElementsAre(1, 2, 3));
    ASSERT_TRUE(Find(cube->LclTranslation()));
    EXPECT_THAT(Find(cube->LclTranslation())->GetCurve(2)->GetKeyValues(), ElementsAre(4));
    EXPECT_STREQ(Stack()->GetSrcObject<FbxAnimLayer>()->GetName(), "Layer0");
}

/// A channel with three numbers, of which x moves from the first value to the second in a second.
std::string Moving(const std::string& name, double from, double to, double others) {
    const auto text = [](double number) { return std::to_string(number); };
    std::string channel = "Channel: \"" + name + "\" {\n";
    channel += "Channel: \"X\" { Default: " + text(from) + "\nKeyVer: 4005\nKeyCount: 2\nKey: 0," +
               text(from) + ",L,46186158000," + text(to) + ",L\nColor: 1,0,0\n}\n";
    for (const char* axis : {"Y", "Z"})
        channel += std::string("Channel: \"") + axis + "\" { Default: " + text(others) + " }\n";
    return channel + "}\n";
}

TEST(Fbx6Animation, MovesTheNodesOfAWholeFile) {
    const auto loaded = test::LoadText(R"(
Definitions: { ObjectType: "Model" { Count: 1 } }
Objects: {
    Model: "Model::Arm", "Null" {
        Version: 232
        Properties60: {
            Property: "Lcl Translation", "Lcl Translation", "A+",7,8,9
            Property: "Lcl Rotation", "Lcl Rotation", "A+",0,0,0
            Property: "Lcl Scaling", "Lcl Scaling", "A+",1,1,1
        }
    }
}
Connections: { Connect: "OO", "Model::Arm", "Model::Scene" }
Takes: {
    Current: "Take 001"
    Take: "Take 001" {
        FileName: "Take_001.tak"
        LocalTime: 0,46186158000
        ReferenceTime: 0,92372316000
        Comments: "By hand"
        Model: "Model::Arm" {
            Version: 1.1
            Channel: "Transform" {
)" + Moving("T", 10, 20, 1) + Moving("R", 0, 90, 0) +
                                       Moving("S", 1, 3, 1) +
                                       R"(
                LayerType: 1
            }
        }
    }
})");
    ASSERT_TRUE(loaded->isRead) << loaded->Message();
    EXPECT_TRUE(loaded->Status().IsSuccess()) << loaded->Message();
    const FbxScene& scene = *loaded->scene;
    const FbxAnimStack* stack = scene.FindAnimStackByName("Take 001");
    ASSERT_TRUE(stack);
    EXPECT_EQ(scene.GetCurrentAnimStack(), stack);
    EXPECT_EQ(stack->GetLocalTimeSpan().stop.GetSeconds(), 1);
    EXPECT_EQ(stack->GetReferenceTimeSpan().stop.GetSeconds(), 2);
    EXPECT_EQ(stack->Description().Get(), "By hand");

    const FbxNode& arm = *loaded->Find<FbxNode>("Arm");
    EXPECT_EQ(arm.LclTranslation().Get().x, 7) << "the pose without animation";
    struct Case {
        double seconds, translation, rotation, scaling;
    };
    for (const Case& c : {Case{0, 10, 0, 1}, Case{0.5, 15, 45, 2}, Case{1, 20, 90, 3}}) {
        const auto state =
            scene.GetEvaluator()->EvaluateNode(arm, {.time = FbxTimeValue::FromSeconds(c.seconds)});
        EXPECT_EQ(state.translation.x, c.translation);
        EXPECT_EQ(state.translation.y, 1);
        EXPECT_EQ(state.rotation.x, c.rotation);
        EXPECT_EQ(state.scaling.x, c.scaling);
    }
}

TEST(Fbx6Animation, MayLieInAFileBesideTheScene) {
    const std::string header = "; FBX 6.1.0 project file\nFBXHeaderExtension: {\n    FBXVersion: 6100\n}\n";
    const TemporaryFolder folder;
    const std::string content =
        "LocalTime: 0,46186158000\nModel: \"Model::Arm\" {\nChannel: \"Visibility\" {\n"
        "Default: 1\nKey: 0,1,L\n}\n}\n";
    const std::string take = header + content;
    folder.Write("Outside.tak", take);
    folder.Write("scene/Walk.tak", take);
    folder.Write("scene/Noise.tak", "This is no take.");
    struct Case {
        const char* fileName;
        bool isThere;
    };
    for (const Case& c : {Case{"Walk.tak", true}, Case{"Run.tak", false}, Case{"../Outside.tak", false},
                          Case{"Noise.tak", false}, Case{"scene.fbx", false}}) {
        SCOPED_TRACE(c.fileName);
        const LoadedScene loaded(folder.Write("scene/scene.fbx", header + R"(
Definitions: { ObjectType: "Model" { Count: 1 } }
Objects: { Model: "Model::Arm", "Null" { Version: 232 } }
Takes: { Take: "Walk" { FileName: ")" + c.fileName + "\" } }\n" + content));
        ASSERT_TRUE(loaded.isRead) << loaded.Message();
        const FbxAnimStack* stack = loaded.scene->FindAnimStackByName("Walk");
        ASSERT_TRUE(stack);
        EXPECT_EQ(stack->GetLocalTimeSpan().stop.GetSeconds(), c.isThere ? 1 : 0);
        EXPECT_EQ(FbxAnimCollectStackCurves(*stack).size(), c.isThere ? 1U : 0U);
    }

    std::string takes;
    for (int i = 0; i < 100; ++i) takes += "Take: \"" + std::to_string(i) + "\" { FileName: \"Walk.tak\" }\n";
    const std::string path = folder.Write("scene/scene.fbx", header + "Takes: {\n" + takes + "}\n");
    const LoadedScene loaded(path, test::LeavingBudget(20 * std::ssize(take)));
    EXPECT_EQ(loaded.importer->GetMissingContent(), "The scene is too large: takes are missing");
}

}  // namespace
}  // namespace fbxkit
