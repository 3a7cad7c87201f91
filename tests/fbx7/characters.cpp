#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/rigging/character.h"
#include "fbxkit/rigging/control_set_plug.h"
#include "tests/support/loaded_scene.h"

namespace fbxkit {
namespace {

using test::FbxField;
using test::Link;
using test::LoadedScene;
using test::Numbers;
using test::Properties;
using test::SceneFields;
using test::SceneObject;
using testing::ElementsAre;

FbxField Named(const std::string& name, std::vector<FbxField> block = {}) {
    return {.name = "LINK", .values = {name}, .block = std::move(block), .hasEmptyBlock = true};
}
/// An entry without a name, with a template name to tell where it went.
FbxField Placed(const std::string& templateName) {
    return Named("", {{"NAME", {templateName}}});
}

const char* TemplateName(const FbxCharacter& character, int linkId) {
    const FbxCharacterLinkEntry* link = character.GetLink(linkId);
    return link ? link->templateName.GetText() : "(none)";
}

TEST(Fbx7Characters, AreReadWithTheirLinks) {
    const FbxField rotationSpace{
        "ROTATIONSPACE",
        {},
        {{"PRE", {1.0, 2.0, 3.0}}, {"ORDER", {4}}, {"YMAXENABLE", {1}}, {"MIN", {-5.0, -6.0, -7.0}}}};
    const std::vector<FbxField> block = {
        {"Version", {201650}},
        Properties({{"P", {"LeftLegRoll", "Number", "", "A", 25.0}}}),
        {"LOCK_XFORM", {1}},
        {"REFERENCE", {}, {{"NAME", {"root"}}, {"TOFFSETY", {3.0}}}},
        {"BASE",
         {},
         {Named("Head", {{"NAME", {"skull"}}, rotationSpace}), Named("Hips", {{"SOFFSETY", {2.0}}})}},
    };
    const LoadedScene loaded(SceneFields(
        {SceneObject("Model", 1, "pelvis"), SceneObject("Constraint", 2, "Bob", "Character", block)},
        {Link("OO", 1, 0), Link("OP", 1, 2, "HipsLink")}));
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    FbxCharacter* character = loaded.Find<FbxCharacter>("Bob");
    ASSERT_NE(character, nullptr);
    EXPECT_EQ(character->FindProperty("LeftLegRoll").Get<double>(), 25);
    EXPECT_TRUE(character->FindProperty("LockXForm").Get<bool>());
    EXPECT_FALSE(character->FindProperty("LockPick").Get<bool>());

    EXPECT_STREQ(TemplateName(*character, kReferenceLink), "root");
    EXPECT_THAT(Numbers(character->GetLink(kReferenceLink)->translationOffset), ElementsAre(0, 3, 0));
    ASSERT_NE(character->GetLink(kHipsLink), nullptr);
    EXPECT_EQ(character->GetLink(kHipsLink)->node, loaded.Find<FbxNode>("pelvis"));
    EXPECT_THAT(Numbers(character->GetLink(kHipsLink)->scalingOffset), ElementsAre(1, 2, 1));
    EXPECT_FALSE(character->GetLink(kHipsLink)->hasRotationSpace);

    const FbxCharacterLinkEntry* head = character->GetLink(20);
    ASSERT_NE(head, nullptr);
    EXPECT_TRUE(head->hasRotationSpace);
    EXPECT_THAT(Numbers(head->preRotation), ElementsAre(1, 2, 3));
    EXPECT_EQ(head->rotationOrder, 4);
    EXPECT_EQ(head->axisLength, 0);
    EXPECT_TRUE(head->rotationLimits.GetMaxEnabled(1));
    EXPECT_FALSE(head->rotationLimits.GetMinEnabled(1));
    EXPECT_THAT(Numbers(head->rotationLimits.GetMin()), ElementsAre(-5, -6, -7));
    EXPECT_THAT(Numbers(head->rotationLimits.GetMax()), ElementsAre(-5, -6, -7));
}

TEST(Fbx7Characters, ListTheLinksOfAGroupByNameOrByPlace) {
    const auto byName = [](const char* name) { return Named(name, {{"NAME", {name}}}); };
    FbxField special{"SPECIAL", {}, {Placed("first"), Placed("too many")}};
    FbxField roll{"ROLL"};
    for (int i = 0; i < 14; ++i) roll.block.push_back(Placed(std::to_string(i)));
    const std::vector<FbxField> block = {
        special,
        roll,
        {"SPINE", {}, {byName("Hips"), byName("Spine1"), byName("LeftHandThumb1"), byName("Tail")}},
    };
    const LoadedScene loaded(SceneFields({SceneObject("Constraint", 2, "Bob", "Character", block)}));
    const FbxCharacter* character = loaded.Find<FbxCharacter>("Bob");
    ASSERT_NE(character, nullptr);
    EXPECT_STREQ(TemplateName(*character, 70), "first");
    EXPECT_STREQ(TemplateName(*character, 93), "12");
    EXPECT_STREQ(TemplateName(*character, 92), "13");
    EXPECT_STREQ(TemplateName(*character, kHipsLink), "Hips") << "of a group before";
    EXPECT_STREQ(TemplateName(*character, 10), "Spine1") << "though the one before is of another group";
    EXPECT_STREQ(TemplateName(*character, 37), "(none)") << "of a group behind";
}

TEST(Fbx7Characters, CountRollsFromTheOtherEndInOldFiles) {
    const std::vector<FbxField> objects = {
        SceneObject("Constraint", 2, "Bob", "Character", {{"Version", {400}}})};
    const auto rollIn = [&](int version) {
        const LoadedScene loaded(SceneFields(objects), {.version = version});
        return loaded.Find<FbxCharacter>("Bob")->FindProperty("LeftLegRoll").Get<double>();
    };
    EXPECT_EQ(rollIn(7200), 40);
    EXPECT_EQ(rollIn(7300), 60);
}

}  // namespace
}  // namespace fbxkit
