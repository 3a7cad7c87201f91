#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/registration/kit.h"
#include "fbxkit/rigging/channel_constraints.h"
#include "fbxkit/rigging/constraint_aim.h"
#include "fbxkit/rigging/constraint_custom.h"
#include "fbxkit/rigging/constraint_parent.h"
#include "fbxkit/rigging/constraint_single_chain_ik.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

using testing::ElementsAre;

std::vector<double> Numbers(const FbxVec4& v) {
    return {v.x, v.y, v.z, v.w};
}

class Constraints : public ::testing::Test {
protected:
    FbxNode* MakeNode(const char* name) { return FbxNode::CreateInContainer(&scene, name); }
    template <class T>
    T& Make() {
        return *T::CreateInContainer(&scene, "Constraint");
    }

    const std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxScene& scene = *FbxScene::Create(manager.get(), "Scene");
};

/// Files know constraints by these words, and their settings by name. What a file doesn't say is the default.
TEST_F(Constraints, AreWhatFilesCallThem) {
    struct Value {
        const char* name;
        std::vector<double> numbers;
    };
    struct Case {
        const char* subType;
        FbxConstraintType type;
        std::vector<Value> values;
    };
    const Case cases[] = {
        {"Constraint", FbxConstraintType::kUnspecified, {{"Active", {1}}, {"Lock", {0}}, {"Weight", {100}}}},
        {"Position From Positions",
         FbxConstraintType::kPosition,
         {{"AffectZ", {1}}, {"Translation", {0, 0, 0}}}},
        {"Rotation From Rotations",
         FbxConstraintType::kRotation,
         {{"AffectX", {1}}, {"Rotation", {0, 0, 0}}}},
        {"Scale From Scales", FbxConstraintType::kScale, {{"AffectY", {1}}, {"Scaling", {0, 0, 0}}}},
        {"Parent-Child",
         FbxConstraintType::kParent,
         {{"AffectTranslationX", {1}}, {"AffectRotationZ", {1}}, {"AffectScalingY", {0}}}},
        {"Aim",
         FbxConstraintType::kAim,
         {{"WorldUpType", {4}},
          {"AimVector", {1, 0, 0}},
          {"UpVector", {0, 1, 0}},
          {"WorldUpVector", {0, 1, 0}},
          {"RotationOffset", {0, 0, 0}}}},
        {"Single Chain IK",
         FbxConstraintType::kSingleChainIK,
         {{"PoleVector", {0, 1, 0}}, {"Twist", {0}}, {"SolverType", {0}}}},
        {"Custom", FbxConstraintType::kCustom, {{"Weight", {100}}}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.subType);
        FbxObject* object =
            FbxCreateObjectIn(manager->FindClassByTypeName("Constraint", c.subType), &scene, "Constraint");
        ASSERT_NE(object, nullptr);
        auto* constraint = object->As<FbxConstraint>();
        ASSERT_NE(constraint, nullptr);
        EXPECT_EQ(constraint->GetConstraintType(), c.type);
        EXPECT_EQ(constraint->GetConstrainedObject(), nullptr);
        EXPECT_EQ(constraint->GetConstraintSourceCount(), 0);
        for (const Value& value : c.values) {
            const FbxPropertyRef property = constraint->FindProperty(value.name);
            const FbxVec3 v = property.Get<FbxVec3>();
            const double first = value.numbers.size() == 3 ? v.x : property.Get<double>();
            ASSERT_TRUE(property.IsValid()) << value.name;
            EXPECT_EQ(first, value.numbers[0]) << value.name;
            if (value.numbers.size() == 3) {
                EXPECT_EQ(v.y, value.numbers[1]) << value.name;
                EXPECT_EQ(v.z, value.numbers[2]) << value.name;
            }
        }
    }
}

TEST_F(Constraints, TieAnObjectToWeightedSources) {
    const auto check = [&](auto& constraint, const char* target) {
        SCOPED_TRACE(target);
        FbxNode *first = MakeNode("First"), *second = MakeNode("Second");
        constraint.SetConstrainedObject(MakeNode("Old"));
        FbxNode* child = MakeNode("Child");
        EXPECT_TRUE(constraint.SetConstrainedObject(child));
        EXPECT_EQ(constraint.GetConstrainedObject(), child);
        EXPECT_EQ(constraint.FindProperty(target).GetSrcObjectCount(), 1);

        constraint.AddConstraintSource(nullptr, 10);
        constraint.AddConstraintSource(first, 30);
        constraint.AddConstraintSource(second, 40);
        constraint.AddConstraintSource(first, 70);
        const FbxConstraint& base = constraint;
        ASSERT_EQ(base.GetConstraintSourceCount(), 2);
        EXPECT_EQ(base.GetConstraintSource(0), first);
        EXPECT_EQ(base.GetSourceWeight(first), 70);
        EXPECT_EQ(base.GetSourceWeight(second), 40);
        EXPECT_EQ(base.GetSourceWeight(child), 100);
        EXPECT_TRUE(constraint.FindProperty("First.Weight").HasFlag(FbxPropertyFlag::kAnimatable));
    };
    check(Make<FbxConstraintPosition>(), "Constrained Object");
    check(Make<FbxConstraintRotation>(), "Constrained Object");
    check(Make<FbxConstraintScale>(), "Constrained Object");
    check(Make<FbxConstraintAim>(), "Constrained Object");
    check(Make<FbxConstraintParent>(), "Constrained object (Child)");
}

TEST_F(Constraints, KeepTheWeightOfARemovedSource) {
    auto& constraint = Make<FbxConstraintPosition>();
    FbxNode* source = MakeNode("Source");
    constraint.AddConstraintSource(source, 30);
    EXPECT_FALSE(constraint.RemoveConstraintSource(nullptr));
    EXPECT_TRUE(constraint.RemoveConstraintSource(source));
    EXPECT_EQ(constraint.GetConstraintSourceCount(), 0);
    EXPECT_EQ(constraint.GetSourceWeight(source), 30);
}

TEST_F(Constraints, KnowWhereAChildIsFromItsParents) {
    auto& constraint = Make<FbxConstraintParent>();
    FbxNode *parent = MakeNode("Parent"), *stranger = MakeNode("Stranger");
    constraint.AddConstraintSource(parent, 50);
    constraint.SetTranslationOffset(parent, {1, 2, 3, 0});
    constraint.SetRotationOffset(parent, {90, 0, 0, 0});
    constraint.SetRotationOffset(stranger, {90, 0, 0, 0});
    EXPECT_THAT(Numbers(constraint.GetTranslationOffset(parent)), ElementsAre(1, 2, 3, 1));
    EXPECT_THAT(Numbers(constraint.GetRotationOffset(parent)), ElementsAre(90, 0, 0, 1));
    EXPECT_THAT(Numbers(constraint.GetRotationOffset(stranger)), ElementsAre(0, 0, 0, 1));
    EXPECT_THAT(Numbers(constraint.GetTranslationOffset(nullptr)), ElementsAre(0, 0, 0, 1));

    constraint.AddConstraintSource(parent, 60);
    EXPECT_THAT(Numbers(constraint.GetTranslationOffset(parent)), ElementsAre(0, 0, 0, 1));
    EXPECT_EQ(constraint.GetSourceWeight(parent), 60);
    parent->SetName("Renamed");
    EXPECT_EQ(constraint.GetSourceWeight(parent), 100);
}

TEST_F(Constraints, BendAChain) {
    auto& chain = Make<FbxConstraintSingleChainIK>();
    FbxNode *hip = MakeNode("Hip"), *foot = MakeNode("Foot"), *goal = MakeNode("Goal"),
            *pole = MakeNode("Pole");
    EXPECT_TRUE(chain.SetFirstJoint(hip) && chain.SetEndJoint(foot) && chain.SetEffector(goal));
    EXPECT_EQ(chain.GetFirstJoint(), hip);
    EXPECT_EQ(chain.GetEndJoint(), foot);
    EXPECT_EQ(chain.GetEffector(), goal);
    chain.AddConstraintSource(pole, 20);
    EXPECT_EQ(chain.GetConstraintSourceCount(), 1);
    EXPECT_EQ(chain.GetConstraintSourceWeight(pole), 20);
    EXPECT_EQ(static_cast<FbxConstraint&>(chain).GetConstraintSourceCount(), 0) << "poles lead nowhere";
}

TEST_F(Constraints, AimWithTheirUpObjectApart) {
    auto& aim = Make<FbxConstraintAim>();
    FbxNode* up = MakeNode("Up");
    aim.SetWorldUpObject(MakeNode("Old"));
    aim.SetWorldUpObject(up);
    EXPECT_EQ(aim.GetWorldUpObject(), up);
    EXPECT_EQ(aim.WorldUpObject().GetSrcObjectCount(), 1);
    EXPECT_EQ(aim.GetConstraintSourceCount(), 0);
}

}  // namespace
}  // namespace fbxkit
