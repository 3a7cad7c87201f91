// The properties of a node, its transform data, and the way between them.
#include <gtest/gtest.h>

#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/node_attribute.h"

namespace fbxkit {
namespace {

constexpr FbxNodePivotSetId kSource = kSourcePivotSet;
constexpr FbxNodePivotSetId kDestination = kDestinationPivotSet;

void ExpectVector(const FbxVec4& value, double x, double y, double z) {
    EXPECT_TRUE(value.IsEqual3({x, y, z, 0})) << value.x << ", " << value.y << ", " << value.z;
}

class NodeProperties : public testing::Test {
protected:
    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxNode* node = FbxNode::Create(manager.get(), "node");
};

TEST_F(NodeProperties, DefaultsAreSharedByAllNodes) {
    const FbxNode* second = FbxNode::Create(manager.get(), "second");
    int count = 0;
    for (FbxPropertyRef property = second->RootProperty().GetFirstDescendent(); property.IsValid();
         property = second->RootProperty().GetNextDescendent(property)) {
        ++count;
        EXPECT_TRUE(property.HasFlag(FbxPropertyFlag::kFromClass)) << property.GetName();
        EXPECT_EQ(property.GetValueInheritance(), FbxInheritance::kInherit) << property.GetName();
        EXPECT_FALSE(property.IsFlagOverridden(FbxPropertyFlag::kAll)) << property.GetName();
    }
    EXPECT_EQ(count, 71);

    const FbxVec3 one{1, 1, 1};
    for (const char* name : {"Lcl Scaling", "GeometricScaling", "ScalingMax"}) {
        EXPECT_EQ(FbxVec3CompareWithin(second->FindProperty(name).Get<FbxVec3>(), one, 0), 0) << name;
    }
    EXPECT_EQ(FbxVec3CompareWithin(second->ScalingMin().Get(), {}, 0), 0);
    EXPECT_EQ(second->AxisLen().Get(), 10.0);
    EXPECT_EQ(second->FindProperty("DefaultAttributeIndex").Get<int>(), -1);
    EXPECT_TRUE(second->Show().Get());
    EXPECT_TRUE(second->FindProperty("Visibility Inheritance").Get<bool>());
    EXPECT_EQ(second->FindProperty("Visibility").Get<double>(), 1.0);
    EXPECT_EQ(second->GetShadingMode(), FbxNodeShadingMode::kLetterY);
    EXPECT_EQ(second->RotationOrder().GetEnumCount(), 7);
    EXPECT_STREQ(second->RotationOrder().GetEnumValue(6), "Spheric XYZ");
    EXPECT_TRUE(second->FindProperty("Lcl Rotation").HasFlag(FbxPropertyFlag::kAnimatable));
    EXPECT_FALSE(second->PreRotation().HasFlag(FbxPropertyFlag::kAnimatable));
    EXPECT_STREQ(second->GetTypeName(), "Null");
    EXPECT_EQ(second->GetTypeFlags().GetStringAt(0), "Null");

    const auto* attribute = FbxNodeAttribute::Create(manager.get(), "attribute");
    EXPECT_EQ(attribute->Color().Get().y, 0.8);
}

TEST_F(NodeProperties, VisibilityIsANumber) {
    node->SetVisibility(false);
    EXPECT_FALSE(node->GetVisibilityValue());
    node->Visibility().Set(0.25);
    EXPECT_TRUE(node->GetVisibilityValue());
    node->Visibility().Set(std::nan(""));
    EXPECT_TRUE(node->GetVisibilityValue());
}

TEST_F(NodeProperties, PivotSetsStartWithDefaults) {
    for (const FbxNodePivotSetId set : {kSource, kDestination}) {
        ExpectVector(node->GetRotationOffsetVector(set), 0, 0, 0);
        ExpectVector(node->GetGeometricScaling(set), 1, 1, 1);
        EXPECT_EQ(node->GetPivotSetState(set), FbxNodePivotSetState::kDisabled);
        node->SetRotationPivotVector(set, {0, 0, 0, 0});
        EXPECT_FALSE(node->GetTransformData().HasPivotSet(set));
    }
    node->SetRotationPivotVector(kDestination, {1, 2, 3, 1});
    ExpectVector(node->GetRotationPivotVector(kDestination), 1, 2, 3);
    ExpectVector(node->GetRotationPivotVector(kSource), 0, 0, 0);
    node->SetRotationPivotVector(kDestination, {0, 0, 0, 0});
    ExpectVector(node->GetRotationPivotVector(kDestination), 0, 0, 0);

    node->SetPivotSetState(kSource, FbxNodePivotSetState::kEnabled);
    node->SetPivotSetState(kSource, FbxNodePivotSetState::kDisabled);
    EXPECT_EQ(node->GetPivotSetState(kSource), FbxNodePivotSetState::kEnabled);
}

TEST_F(NodeProperties, TransformDataFollowsPropertiesThereAndBack) {
    node->RotationPivot().Set({1, 2, 3});
    node->PreRotation().Set({0, 90, 0});
    node->GeometricScaling().Set({2, 2, 2});
    node->RotationOrder().Set(kSphericXYZ);
    node->RotationActive().Set(true);
    node->ScalingMin().Set({1, 1, 1});
    node->ScalingMinEnabled(1).Set(true);
    node->SetRotationOffsetVector(kDestination, {9, 9, 9, 1});
    node->UpdateTransformDataFromProperties();

    ExpectVector(node->GetRotationPivotVector(kSource), 1, 2, 3);
    ExpectVector(node->GetPreRotationVector(kSource), 0, 90, 0);
    ExpectVector(node->GetGeometricScaling(kSource), 2, 2, 2);
    ExpectVector(node->GetRotationOffsetVector(kDestination), 0, 0, 0);
    EXPECT_EQ(node->GetPivotSetRotationOrder(kSource), kSphericXYZ);
    EXPECT_TRUE(node->GetRotationLimits().IsActive());
    EXPECT_TRUE(node->GetScalingLimits().GetMinEnabled(1));
    EXPECT_FALSE(node->GetScalingLimits().GetMinEnabled(0));
    EXPECT_EQ(node->GetScalingLimits().GetMin().y, 1);

    node->SetRotationPivotVector(kSource, {4, 5, 6, 1});
    FbxTransformLimits limits = node->GetTranslationLimits();
    limits.SetMax({7, 8, 9});
    limits.SetMaxEnabled(true, false, false);
    node->SetLimits(kTranslationKind, limits);
    node->UpdatePropertiesFromTransformData();
    EXPECT_EQ(node->RotationPivot().Get().z, 6);
    EXPECT_EQ(node->TranslationMax().Get().x, 7);
    EXPECT_TRUE(node->TranslationMaxEnabled(0).Get());
    EXPECT_EQ(node->ScalingMin().Get().x, 1);

    // Back to the defaults: the former pivots must not stay.
    for (FbxPropertyT<FbxVec3> pivot : {node->RotationPivot(), node->PreRotation()}) pivot.Set({});
    node->GeometricScaling().Set({1, 1, 1});
    node->RotationOrder().Set(0);
    node->UpdateTransformDataFromProperties();
    ExpectVector(node->GetRotationPivotVector(kSource), 0, 0, 0);
}

// Files state ranges for every node: they must survive although nothing evaluates them.
TEST_F(NodeProperties, LimitsThatAreOffStayInTheProperties) {
    node->RotationActive().Set(true);
    node->ScalingMax().Set({3, 3, 3});
    node->UpdateTransformDataFromProperties();
    EXPECT_FALSE(node->GetTransformData().HasLimitValues());
    EXPECT_TRUE(node->GetRotationLimits().IsActive());
    EXPECT_FALSE(node->GetScalingLimits().IsActive());
    node->UpdatePropertiesFromTransformData();
    EXPECT_EQ(node->ScalingMax().Get().x, 3);
    EXPECT_TRUE(node->RotationActive().Get());
}

TEST_F(NodeProperties, CopiesAreComplete) {
    node->LclTranslation().Set({1, 2, 3});
    node->SetPreRotationVector(kSource, {10, 0, 0, 0});
    node->SetRotationOrderValue(kDestination, kEulerZYX);
    node->SetRotationSpaceForLimitOnly(kDestination, true);
    node->SetPostTargetRotation({0, 0, 45, 0});
    node->SetShadingMode(FbxNodeShadingMode::kLetterU);
    node->SetCullingMode(FbxNodeCullingMode::kClockwise);

    FbxNode* copy = FbxNode::Create(manager.get(), "copy");
    EXPECT_EQ(&copy->Copy(*node), copy);
    EXPECT_STREQ(copy->GetName(), "node");
    EXPECT_EQ(copy->LclTranslation().Get().y, 2);
    ExpectVector(copy->GetPreRotationVector(kSource), 10, 0, 0);
    EXPECT_EQ(copy->GetPivotSetRotationOrder(kDestination), kEulerZYX);
    EXPECT_TRUE(copy->GetRotationSpaceForLimitOnly(kDestination));
    ExpectVector(copy->GetPostTargetRotation(), 0, 0, 45);
    EXPECT_EQ(copy->GetShadingMode(), FbxNodeShadingMode::kLetterU);
    EXPECT_EQ(copy->GetCullingMode(), FbxNodeCullingMode::kClockwise);

    copy->SetPreRotationVector(kSource, {20, 0, 0, 0});
    ExpectVector(node->GetPreRotationVector(kSource), 10, 0, 0);
    copy->Copy(*FbxNodeAttribute::Create(manager.get(), "other class"));
    EXPECT_STREQ(copy->GetName(), "node");
}

TEST_F(NodeProperties, AxisTriplesAreThreeProperties) {
    node->SetMinDampRangeVector({1, 2, 3, 4});
    EXPECT_EQ(node->FindProperty("MinDampRangeY").Get<double>(), 2);
    ExpectVector(node->GetMinDampRangeVector(), 1, 2, 3);
    EXPECT_EQ(node->GetMinDampRangeVector().w, 0);
}

}  // namespace
}  // namespace fbxkit
