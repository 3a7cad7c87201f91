#include <gtest/gtest.h>

#include "fbxkit/rigging/constraint_aim.h"
#include "fbxkit/rigging/constraint_parent.h"
#include "fbxkit/rigging/constraint_single_chain_ik.h"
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

FbxField Offset(const std::string& name, double x) {
    return {"P", {name, "Translation", "", "A", x, 0.0, 0.0}};
}

TEST(Fbx7Constraints, TieObjectsToOthers) {
    const LoadedScene loaded(
        SceneFields({SceneObject("Model", 1, "Child"), SceneObject("Model", 2, "Parent"),
                     SceneObject("Constraint", 3, "Tie", "Parent-Child",
                                 {Properties({{"P", {"AffectScalingX", "bool", "", "", 1}},
                                              {"P", {"Parent.Weight", "Number", "", "A", 25.0}},
                                              Offset("Parent.Offset T", 5)})})},
                    {Link("OO", 3, 0), Link("OP", 1, 3, "Constrained object (Child)"),
                     Link("OP", 2, 3, "Source (Parent)")}),
        {.version = 7500});
    const auto* tie = loaded.Find<FbxConstraintParent>("Tie");
    ASSERT_NE(tie, nullptr);
    EXPECT_EQ(tie->GetConstrainedObject(), loaded.Find<FbxNode>("Child"));
    ASSERT_EQ(tie->GetConstraintSourceCount(), 1);
    const FbxObject* parent = tie->GetConstraintSource(0);
    EXPECT_STREQ(parent->GetName(), "Parent");
    EXPECT_EQ(tie->GetSourceWeight(parent), 25);
    EXPECT_EQ(tie->GetTranslationOffset(parent).x, 5);
    EXPECT_TRUE(tie->AffectScaling(0).Get());
}

/// Up to version 7.4 they were sources of what they constrain.
TEST(Fbx7Constraints, HaveTheObjectsAsSourcesInNewFilesOnly) {
    for (const int version : {7400, 7500}) {
        const LoadedScene loaded(
            SceneFields({SceneObject("Model", 1, "Lamp"), SceneObject("Model", 2, "Hip"),
                         SceneObject("Model", 3, "Foot"), SceneObject("Constraint", 4, "Aim", "Aim"),
                         SceneObject("Constraint", 5, "Leg", "Single Chain IK")},
                        {
                            {"C", {"PO", std::int64_t{4}, "Constrained Object", std::int64_t{1}}},
                            {"C", {"PO", std::int64_t{5}, "First Joint", std::int64_t{2}}},
                            Link("OP", 3, 5, "End Joint"),
                        }),
            {.version = version});
        const bool isOld = version == 7400;
        const auto* leg = loaded.Find<FbxConstraintSingleChainIK>("Leg");
        EXPECT_EQ(loaded.Find<FbxConstraintAim>("Aim")->GetConstrainedObject(),
                  isOld ? loaded.Find<FbxNode>("Lamp") : nullptr);
        EXPECT_EQ(leg->GetFirstJoint(), isOld ? loaded.Find<FbxNode>("Hip") : nullptr);
        EXPECT_EQ(leg->GetEndJoint(), loaded.Find<FbxNode>("Foot"));
    }
}

TEST(Fbx7Constraints, HadAFieldForOffsets) {
    for (const int version : {101, 102}) {
        const LoadedScene loaded(SceneFields({SceneObject(
            "Constraint", 1, "Tie", "Parent-Child",
            {{"Version", {version}},
             Properties({Offset("A.Offset T", 0), Offset("A.Offset R", 0), Offset("B.Offset R", 0)}),
             {"Offset", {1.0, 2.0, 3.0, 4.0, 5.0, 6.0}}})}));
        const auto* tie = loaded.Find<FbxConstraintParent>("Tie");
        const auto offset = [&](const char* name) { return Numbers(tie->FindProperty(name).Get<FbxVec3>()); };
        const bool hasField = version == 101;
        EXPECT_EQ(offset("A.Offset R"), hasField ? std::vector<double>({1, 2, 3}) : std::vector<double>(3));
        EXPECT_EQ(offset("A.Offset T"), hasField ? std::vector<double>({4, 5, 6}) : std::vector<double>(3));
        EXPECT_EQ(offset("B.Offset R"), std::vector<double>(3));
    }
}

TEST(Fbx7Constraints, AreReadWhenWanted) {
    for (const bool isWanted : {true, false}) {
        const LoadedScene loaded(
            SceneFields({SceneObject("Constraint", 1, "Tie", "Parent-Child"),
                         SceneObject("Constraint", 2, "Odd", "Of a plug-in",
                                     {Properties({{"P", {"Weight", "Weight", "", "A", 7.0}}})})}),
            {}, [&](FbxIOSettings& settings) {
                settings.WriteBool("Import|AdvOptGrp|FileFormat|Fbx|Constraint", isWanted);
            });
        EXPECT_EQ(loaded.scene->GetSrcObjectCount<FbxConstraint>(), isWanted ? 2 : 0);
        if (!isWanted) continue;
        EXPECT_EQ(loaded.Find<FbxConstraint>("Odd")->Weight().Get(), 7);
    }
}

}  // namespace
}  // namespace fbxkit
