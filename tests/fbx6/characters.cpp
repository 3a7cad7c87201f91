#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/fileio/fbx/legacy/engine.h"
#include "fbxkit/fileio/fbx/legacy/version5_characters.h"
#include "fbxkit/fileio/fbx/objects/object_readers.h"
#include "fbxkit/rigging/character.h"
#include "fbxkit/rigging/control_set_plug.h"
#include "tests/fbx_fields/opened_file.h"
#include "tests/support/loaded_scene.h"

namespace fbxkit {
namespace {

using test::FbxField;
using test::Numbers;
using testing::ElementsAre;

/// A file without anything around what the readers are asked for.
struct CharacterFile : test::OpenedFile {
    explicit CharacterFile(const std::vector<FbxField>& fields) : OpenedFile(fields, {.version = 6100}) {
        EXPECT_TRUE(isOpen) << Message();
    }
    FbxNode* AddModel(const char* name) {
        FbxNode* node = FbxNode::CreateInContainer(scene, name);
        engine.RegisterObject(FbxUtf8StringConcat("Model::", name), *node);
        return node;
    }

    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxScene* scene = FbxScene::Create(manager.get(), "");
    FbxLegacyReadEngine engine{*FbxImporter::Create(manager.get(), ""), file, *scene};
};

FbxField Entry(std::vector<FbxField> block) {
    return {"LINK", {""}, std::move(block)};
}
FbxField Parameter(const char* name, std::vector<FbxField> values) {
    values.push_back({"NAME", {name}});
    return {"PARAM", {}, std::move(values)};
}

TEST(Fbx6Characters, HaveFlagsAndLinksInTheirBlock) {
    CharacterFile file({{"LOCK_PICK", {1}}, {"SPINE", {}, {Entry({}), Entry({{"NAME", {"chest"}}})}}});
    FbxCharacter* character = FbxCharacter::CreateInContainer(file.scene, "Bob");
    ASSERT_TRUE(ReadCharacter(file.engine, *character));
    EXPECT_FALSE(character->FindProperty("Characterize").Get<bool>()) << "the file doesn't say so";
    EXPECT_TRUE(character->FindProperty("LockPick").Get<bool>());
    ASSERT_NE(character->GetLink(29), nullptr);
    EXPECT_STREQ(character->GetLink(29)->templateName.GetText(), "chest");
    EXPECT_TRUE(character->NeedsUpgrade());
}

TEST(Fbx5Characters, HaveNodesAndSolverSettings) {
    const FbxField links{
        "BASE",
        {},
        {Entry({{"MODEL", {"Model::pelvis"}}, {"TOFFSETZ", {4.0}}}), Entry({{"MODEL", {"gone"}}})}};
    const FbxField settings{"FILTERSET",
                            {},
                            {Parameter("HipsTOffsetY", {{"VALUE0", {5.0}}, {"MAX", {9.0}}}),
                             Parameter("LeftLegRoll", {{"VALUE", {7.0}}, {"MODE", {2}}}),
                             Parameter("PullIterationCount", {{"VALUE0", {2.9}}}),
                             Parameter("ScaleCompensation", {{"MODE", {2}}}),
                             Parameter("FootFingerContact", {{"VALUE", {0.5}}, {"MODE", {1}}}),
                             Parameter("Unheard", {{"VALUE", {1.0}}})}};
    CharacterFile file({{"CHARACTER", {}, {{"CONSTRAINT", {"Constraint::Bob"}}, links, settings}}});
    FbxNode* pelvis = file.AddModel("pelvis");
    ReadFbx5Characters(file.engine);
    const FbxCharacter* character = file.scene->FindSrcObject<FbxCharacter>("Bob");
    ASSERT_NE(character, nullptr);
    ASSERT_NE(character->GetLink(kHipsLink), nullptr);
    EXPECT_EQ(character->GetLink(kHipsLink)->node, pelvis);
    EXPECT_EQ(character->LinkProperty(kHipsLink).GetSrcObject(), pelvis);
    EXPECT_THAT(Numbers(character->GetLink(kHipsLink)->translationOffset), ElementsAre(0, 0, 4));
    EXPECT_EQ(character->GetLink(1), nullptr);

    EXPECT_THAT(Numbers(character->FindProperty("HipsTOffset").Get<FbxVec3>()), ElementsAre(0, 5, 0));
    EXPECT_EQ(character->FindProperty("HipsTOffset").GetMaxLimit(), 9);
    const std::pair<const char*, double> values[] = {{"LeftLegRoll", 7},
                                                     {"LeftLegRollMode", 0},
                                                     {"PullIterationCount", 2},
                                                     {"ScaleCompensationMode", 2},
                                                     {"FootFingerContact", 1}};
    for (const auto& [name, value] : values) {
        EXPECT_EQ(character->FindProperty(name).Get<double>(), value) << name;
    }
}

TEST(Fbx5Characters, GetTheirInputsAndControlRigs) {
    const auto model = [](const char* name) { return FbxField{"MODEL", {name}}; };
    const FbxField effectors{
        "EFFECTOR",
        {},
        {Entry({{"NAME", {"HeadEffector"}}, model("Model::ball"), {"RACTIVE", {1}}}),
         Entry({{"NAME", {"TailEffector"}}, model("Model::ball")}), Entry({{"NAME", {"HipsEffector"}}})}};
    const FbxField more{"EFFECTOR_AUX1", {}, {Entry({{"NAME", {"HeadEffector"}}, model("Model::cube")})}};
    const FbxField controls{
        "MB_CONTROLSET", {}, {{"TYPE", {2}}, {"REFERENCE", {}, {model("Model::cube")}}, effectors, more}};
    CharacterFile file({
        {"CHARACTER", {}, {controls, {"INPUTOUTPUTTYPE", {2}}}},
        {"CHARACTER",
         {},
         {controls, {"CONSTRAINT", {"Bob"}}, {"INPUTOUTPUTTYPE", {1}}, {"CHARACTERINDEX", {2}}}},
        {"CHARACTER", {}, {{"INPUTOUTPUTTYPE", {1}}, {"CHARACTERINDEX", {7}}}},
    });
    FbxNode *ball = file.AddModel("ball"), *cube = file.AddModel("cube");
    ReadFbx5Characters(file.engine);
    std::vector<std::string> names;
    for (FbxCharacter* character : file.scene->GetSrcObjects<FbxCharacter>())
        names.push_back(character->GetName());
    ASSERT_THAT(names, ElementsAre("Character", "Bob", "Character1"));

    FbxCharacter* first = file.scene->GetCharacterAt(0);
    const FbxCharacterControlSet& controlSet = first->GetControlSet();
    ASSERT_NE(controlSet.GetEffector(15), nullptr);
    EXPECT_EQ(controlSet.GetEffector(15)->node, ball);
    EXPECT_TRUE(controlSet.GetEffector(15)->rotationActive);
    EXPECT_EQ(controlSet.GetEffectorAux(15, 1), cube);
    EXPECT_EQ(controlSet.GetEffector(0), nullptr);
    const auto* plug = file.scene->FindSrcObject<FbxControlSetPlug>("Character_Ctrl");
    ASSERT_NE(plug, nullptr);
    EXPECT_EQ(first->GetInputObject(), plug);
    EXPECT_EQ(plug->LinkProperty(kReferenceLink).GetSrcObject(), cube);

    EXPECT_EQ(file.scene->GetCharacterAt(1)->GetInputObject(), file.scene->GetCharacterAt(2))
        << "though it has a control rig";
    EXPECT_EQ(file.scene->GetCharacterAt(2)->GetInputObject(), nullptr) << "no such character";
}

}  // namespace
}  // namespace fbxkit
