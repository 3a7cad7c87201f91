#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/object/clone_map.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/rigging/character.h"
#include "fbxkit/rigging/control_set_plug.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

using testing::ElementsAre;
using Link = FbxNodeCharacterLink;

class Characters : public testing::Test {
protected:
    FbxCharacter& MakeCharacter() { return *FbxCharacter::CreateInContainer(&scene, "Bob"); }
    FbxNode* Node() { return FbxNode::CreateInContainer(&scene, "node"); }
    static bool Lists(const FbxNode& node, FbxCharacter& character, int kind, int id, int subId = 0) {
        return node.HasCharacterLink({&character, kind, id, subId});
    }

    const std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxScene& scene = *FbxScene::Create(manager.get(), "Scene");
    FbxCharacter& character = MakeCharacter();
};

// Links by name and group

TEST(CharacterLinks, HaveNamesVersionsAndGroups) {
    struct Case {
        int id;
        const char* name;
        int version;
        FbxCharacter::GroupMember member;
    };
    constexpr Case kCases[] = {
        {0, "Hips", 4000, {0, 0}},
        {20, "Head", 4000, {0, 14}},
        {200, "RightShoulderExtra", 4500, {1, 8}},
        {10, "Spine1", 4000, {2, 0}},
        {88, "LeftUpLegRollEx", 4600, {3, 8}},
        {93, "LeftForeArmRollEx", 4600, {3, 12}},
        {92, "LeftArmRollEx", 4600, {3, 13}},
        {240, "LeafRightForeArmRoll5", 2016500, {3, 55}},
        {123, "LeftHandExtraFinger4", 4500, {5, 29}},
        {66, "RightHandPinky3", 4000, {6, 14}},
        {108, "Neck9", 4500, {9, 8}},
        {198, "RightFootExtraFinger4", 4500, {11, 29}},
        {97, "RightHandFloorContact", 4000, {12, 3}},
        {kReferenceLink, "Reference", 4000, {}},
    };
    for (const auto& [id, name, version, place] : kCases) {
        SCOPED_TRACE(name);
        EXPECT_STREQ(FbxCharacter::GetLinkName(id), name);
        EXPECT_EQ(FbxCharacter::GetLinkIdByName(name), id);
        EXPECT_EQ(FbxCharacter::GetLinkVersion(id), version);
        EXPECT_EQ(FbxCharacter::FindGroupMemberById(id), place);
        EXPECT_EQ(FbxCharacter::FindGroupMemberByName(name), place);
        EXPECT_EQ(FbxCharacter::GetGroupMemberId(place.group, place.member), place.group < 0 ? -1 : id);
    }
    std::vector<int> sizes;
    for (int group = 0; group < FbxCharacter::kLinkGroupCount; ++group) {
        sizes.push_back(FbxCharacter::GetGroupMemberCount(group));
    }
    EXPECT_THAT(sizes, ElementsAre(15, 9, 9, 56, 1, 30, 30, 5, 12, 9, 30, 30, 4));
}

TEST(CharacterLinks, AreNotFoundOutsideWhatIsAskedFor) {
    using Member = FbxCharacter::GroupMember;
    EXPECT_EQ(FbxCharacter::FindGroupMemberByName("Spine1", 0), Member());
    EXPECT_EQ(FbxCharacter::FindGroupMemberByName("Spine1", 2), (Member{2, 0}));
    EXPECT_EQ(FbxCharacter::GetLinkIdByName("hips"), -1);
    for (const int id : {-1, int{kCharacterLinkCount}}) {
        EXPECT_EQ(FbxCharacter::GetLinkName(id), nullptr);
        EXPECT_EQ(FbxCharacter::GetLinkVersion(id), 0);
        EXPECT_EQ(FbxCharacter::FindGroupMemberById(id), Member());
    }
    EXPECT_EQ(FbxCharacter::GetGroupMemberName(4, 1), nullptr);
}

// Links of a character

TEST_F(Characters, LinksFollowTheNodesConnectedToThem) {
    const FbxPropertyRef hand = character.FindProperty("RightHandLink");
    EXPECT_EQ(hand, character.LinkProperty(18));
    EXPECT_EQ(hand.GetUserTag(), 1018);
    FbxNode *node = Node(), *next = Node();
    ASSERT_TRUE(character.LinkProperty(18).ConnectSrcObject(node));
    ASSERT_NE(character.GetLink(18), nullptr);
    EXPECT_EQ(character.GetLink(18)->node, node);
    EXPECT_TRUE(Lists(*node, character, Link::kCharacterLink, 18));

    next->RootProperty().ConnectDst(hand);
    EXPECT_EQ(character.GetLink(18)->node, next);
    EXPECT_FALSE(Lists(*node, character, Link::kCharacterLink, 18));
    node->RootProperty().DisconnectDst(hand);
    EXPECT_EQ(character.GetLink(18)->node, next) << "another node left";
    next->RootProperty().DisconnectDst(hand);
    EXPECT_EQ(character.GetLink(18), nullptr);
    EXPECT_EQ(next->GetCharacterLinkCount(), 0);
}

TEST_F(Characters, LinksCanBeAssigned) {
    FbxNode *node = Node(), *next = Node();
    EXPECT_FALSE(character.AssignLink(kCharacterLinkCount, {.node = node}));
    EXPECT_TRUE(character.AssignLink(kHipsLink, {.node = node, .rotationOffset = {1, 2, 3}}));
    EXPECT_EQ(character.LinkProperty(kHipsLink).GetSrcObject<FbxNode>(), node);
    EXPECT_TRUE(character.AssignLink(kHipsLink, {.node = next, .templateName = "pelvis"}, false));
    EXPECT_EQ(character.LinkProperty(kHipsLink).GetSrcObject<FbxNode>(), node);
    EXPECT_EQ(character.GetLink(kHipsLink)->node, next);
    EXPECT_EQ(character.GetLink(kHipsLink)->rotationOffset.x, 0);
    EXPECT_EQ(node->GetCharacterLinkCount(), 0);
    next->Destroy();
    ASSERT_NE(character.GetLink(kHipsLink), nullptr) << "its template name is left";
    EXPECT_EQ(character.GetLink(kHipsLink)->node, nullptr);
    character.Destroy();
    EXPECT_EQ(node->GetCharacterLinkCount(), 0);
}

// Settings

TEST_F(Characters, HaveTheDefaultsOfTheSolver) {
    const std::pair<const char*, double> kDefaults[] = {
        {"PullIterationCount", 10}, {"Posture", 0},           {"LeftLegRoll", 60},
        {"LeftLegRollMode", 1},     {"FootBackToAnkle", 4.5}, {"LeafRightArmRoll5", 50},
        {"LeftHandThumbTip", 0.5},  {"SnSSpineFreedom", 10},  {"AnkleStabilizationDampingMode", 0},
        {"Characterize", 1},        {"HikVersion", 1},        {"AnkleStabilizationRecoveryTimeMode", 1},
    };
    for (const auto& [name, value] : kDefaults) {
        EXPECT_TRUE(character.FindProperty(name).IsValid()) << name;
        EXPECT_EQ(character.FindProperty(name).Get<double>(), value) << name;
    }
    EXPECT_STREQ(character.FindProperty("FootFingerContactMode").GetEnumValue(2), "Sticky & Spread");
    EXPECT_TRUE(character.FindProperty("SyncMode").HasFlag(FbxPropertyFlag::kHidden));
    EXPECT_TRUE(character.FindProperty("LeftLegRoll").HasFlag(FbxPropertyFlag::kAnimatable));
    EXPECT_EQ(character.GetVersion(), FbxCharacter::kCurrentVersion);
    EXPECT_EQ(character.GetConstraintType(), FbxConstraintType::kCharacter);
}

TEST_F(Characters, KnowTheParametersOfFbx5) {
    struct Case {
        const char* name;
        std::string_view value;
        std::string_view mode;
        int component = 0;
    };
    constexpr Case kCases[] = {
        {"Posture", "Posture", ""},
        {"LeftLegRoll", "LeftLegRoll", "LeftLegRollMode"},
        {"ShoulderCorrection", "ShoulderCorrection", ""},
        {"HipsTOffsetY", "HipsTOffset", "", 1},
        {"Mirror", "", "MirrorMode"},
        {"Orientation", "OrientationDamping", "OrientationDampingMode"},
        {"ReachActorLeftAnkleRotationRotation", "ReachActorLeftAnkleRotation", ""},
        {"ReachActorLeftAnkleRotation", "", ""},
        {"LeftLegRollMode", "", ""},
        {"FootFingerContactMode", "FootFingerContactMode", ""},
        {"Unheard", "", ""},
        {"Active", "", ""},
        {"HipsLink", "", ""},
        {"", "", ""},
    };
    for (const auto& [name, value, mode, component] : kCases) {
        const FbxCharacterLegacyParameter parameter = character.FindLegacyParameter(name);
        EXPECT_EQ(parameter.value.GetName(), value) << name;
        EXPECT_EQ(parameter.mode.GetName(), mode) << name;
        EXPECT_EQ(parameter.component, component) << name;
    }
}

TEST_F(Characters, ListTheParametersOfOldFiles) {
    const std::vector<FbxCharacterLegacyParameter> parameters = character.GetLegacyParameters();
    EXPECT_EQ(parameters.size(), 243);
    std::vector<std::string> corrections;
    for (const FbxCharacterLegacyParameter& parameter : parameters) {
        EXPECT_TRUE(parameter.value.IsValid() || parameter.mode.IsValid()) << parameter.name;
        if (parameter.name == "ShoulderCorrection") corrections.emplace_back(parameter.value.GetName());
    }
    EXPECT_EQ(corrections, (std::vector<std::string>{"ShoulderCorrection", "RealisticShoulder"}));
}

TEST_F(Characters, OfOldVersionsGetTheirRollsTurned) {
    FbxPropertyRef roll = character.FindProperty("LeftLegRoll");
    auto* stack = FbxAnimStack::CreateInContainer(&scene, "Take");
    auto* layer = FbxAnimLayer::CreateInContainer(&scene, "Layer");
    stack->ConnectSrcObject(layer);
    FbxAnimCurve* curve = FbxGetCurve(roll, layer, "LeftLegRoll", {}, true);
    ASSERT_NE(curve, nullptr);
    curve->AppendKey(FbxTimeValue::FromSeconds(0), 10);
    curve->AppendKey(FbxTimeValue::FromSeconds(1), 100);
    const float between = curve->Evaluate(FbxTimeValue::FromSeconds(0.3));

    character.SetVersion(460);
    character.UpgradeVersion();
    EXPECT_EQ(roll.Get<double>(), 60);
    EXPECT_EQ(character.GetVersion(), FbxCharacter::kCurrentVersion);

    character.SetVersion(459);
    character.UpgradeVersion();
    EXPECT_EQ(roll.Get<double>(), 40);
    EXPECT_THAT(curve->GetKeyValues(), ElementsAre(90, 0));
    EXPECT_NEAR(curve->Evaluate(FbxTimeValue::FromSeconds(0.3)), 100 - between, 1e-4);
    EXPECT_EQ(character.GetVersion(), FbxCharacter::kCurrentVersion);
}

// Control sets and input

TEST_F(Characters, HaveAControlSet) {
    FbxCharacterControlSet& controls = character.GetControlSet();
    FbxNode *node = Node(), *next = Node();
    EXPECT_FALSE(controls.SetLink(300, {}));
    EXPECT_FALSE(controls.SetEffector(FbxCharacterControlSet::kEffectorCount, {}));
    for (const int number : {0, 15}) EXPECT_FALSE(controls.SetEffectorAux(0, node, number));
    EXPECT_EQ(FbxCharacterControlSet::GetEffectorIdByName("HeadEffector"), 15);
    EXPECT_EQ(FbxCharacterControlSet::GetEffectorIdByName("headeffector"), -1);
    EXPECT_EQ(FbxCharacterControlSet::GetEffectorName(44), nullptr);

    EXPECT_TRUE(controls.SetLink(3, {node, "foot"}));
    EXPECT_TRUE(controls.SetLink(4, {nullptr, "toes"}));
    EXPECT_TRUE(controls.SetEffector(15, {.node = node, .rotationActive = true}));
    EXPECT_TRUE(controls.SetEffectorAux(15, node, 14));
    EXPECT_TRUE(Lists(*node, character, Link::kControlSetLink, 3));
    EXPECT_TRUE(Lists(*node, character, Link::kControlSetEffector, 15));
    EXPECT_TRUE(Lists(*node, character, Link::kControlSetAuxEffector, 15, 13));
    EXPECT_TRUE(controls.GetEffector(15)->rotationActive);
    node->Destroy();
    EXPECT_EQ(controls.GetLink(3)->node, nullptr);
    EXPECT_EQ(controls.GetEffector(15), nullptr);
    EXPECT_EQ(controls.GetEffectorAux(15, 14), nullptr);

    controls.SetLink(3, {next, "foot"});
    controls.SetType(2);
    controls.SetUseAxis(false);
    controls.Reset();
    EXPECT_EQ(controls.GetType(), 0);
    EXPECT_FALSE(controls.GetUseAxis());
    EXPECT_EQ(controls.GetLink(3), nullptr);
    EXPECT_STREQ(controls.GetLink(4)->templateName.GetText(), "toes");
    EXPECT_EQ(next->GetCharacterLinkCount(), 0);
}

TEST_F(Characters, TakeTheirControlSetFromAPlug) {
    auto* plug = FbxControlSetPlug::CreateInContainer(&scene, "Bob_Ctrl");
    ASSERT_TRUE(character.ConnectSrcObject(plug));
    EXPECT_FALSE(character.ConnectSrcObject(plug)) << "it is connected already";
    EXPECT_EQ(character.GetInputType(), FbxCharacterInputType::kControlSetPlug);
    EXPECT_EQ(character.GetInputObject(), plug);

    plug->ControlSetType().Set(2);
    FbxNode* const nodes[] = {Node(), Node(), Node()};
    for (FbxNode* node : nodes) plug->EffectorProperty(0).ConnectSrcObject(node);
    plug->LinkProperty(5).ConnectSrcObject(nodes[1]);
    const FbxCharacterControlSet& controls = character.GetControlSet();
    EXPECT_EQ(controls.GetType(), 2);
    EXPECT_EQ(controls.GetEffector(0)->node, nodes[0]);
    EXPECT_EQ(controls.GetEffectorAux(0, 1), nodes[1]);
    EXPECT_EQ(controls.GetEffectorAux(0, 2), nodes[2]);
    EXPECT_EQ(controls.GetLink(5)->node, nodes[1]);

    auto* copy = FbxControlSetPlug::CreateInContainer(&scene, "copy");
    copy->LinkProperty(6).ConnectSrcObject(nodes[0]);
    controls.ToPlug(*copy);
    EXPECT_EQ(copy->ControlSetType().Get(), 2);
    EXPECT_THAT(copy->EffectorProperty(0).GetSrcObjects<FbxNode>(), testing::ElementsAreArray(nodes));
    EXPECT_EQ(copy->LinkProperty(5).GetSrcObject<FbxNode>(), nodes[1]);
    EXPECT_EQ(copy->LinkProperty(6).GetSrcObjectCount(), 0);
}

TEST_F(Characters, TakeOtherCharactersAsInput) {
    FbxCharacter& other = MakeCharacter();
    EXPECT_EQ(character.GetInputType(), FbxCharacterInputType::kNone);
    character.SetInput(FbxCharacterInputType::kControlSetPlug, &other);
    character.SetInput(FbxCharacterInputType::kCharacter, Node());
    EXPECT_EQ(character.GetInputObject(), nullptr);
    character.ConnectSrcObject(&other);
    EXPECT_EQ(character.GetInputType(), FbxCharacterInputType::kCharacter);
    EXPECT_EQ(character.Character().GetSrcObject(), &other);
}

// Copies

TEST_F(Characters, LeaveTheirNodesBehindWhenCopied) {
    FbxNode *node = Node(), *old = Node();
    character.AssignLink(0, {.node = node, .templateName = "hips", .translationOffset = {1, 2, 3}});
    character.GetControlSet().SetEffector(4, {.node = node});
    FbxCharacter& copy = MakeCharacter();
    copy.AssignLink(0, {.node = old});
    copy.AssignLink(1, {.node = old});
    copy.Copy(character);
    EXPECT_EQ(copy.GetLink(0)->node, nullptr);
    EXPECT_STREQ(copy.GetLink(0)->templateName.GetText(), "hips");
    EXPECT_EQ(copy.GetLink(0)->translationOffset.y, 2);
    EXPECT_EQ(copy.GetLink(1)->node, old) << "the other has no such link";
    EXPECT_EQ(copy.GetControlSet().GetEffector(4), nullptr);

    FbxCloneMap map;
    FbxNode* clonedNode = Node();
    map[node].clone = clonedNode;
    map.try_emplace(&character);
    auto* clone = character.Clone(FbxObject::kDeepClone, &scene, &map)->As<FbxCharacter>();
    EXPECT_EQ(clone->GetControlSet().GetEffector(4)->node, clonedNode);
    EXPECT_EQ(character.Clone(FbxObject::kDeepClone, &scene, &map), clone) << "the map has it";
    auto* lone = character.Clone(FbxObject::kDeepClone, &scene)->As<FbxCharacter>();
    EXPECT_NE(lone->GetControlSet().GetEffector(4)->node, node);
}

}  // namespace
}  // namespace fbxkit
