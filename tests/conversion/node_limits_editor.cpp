#include "fbxkit/conversion/node_limits_editor.h"

#include <gtest/gtest.h>

#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

class NodeLimitsEditor : public testing::Test {
protected:
    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxNode& node = *FbxNode::Create(manager.get(), "");
    FbxNodeLimitsEditor editor{node};
};

TEST_F(NodeLimitsEditor, HoldsANodeAtItsDefaults) {
    node.LclTranslation().Set({5, 5, 5});
    editor.SetLimitAuto(kTranslationKind, false);
    editor.SetLimitAxesEnabled(kTranslationKind, true);
    editor.SetLimitDefault(kTranslationKind, {1, 2, 3, 0});
    EXPECT_FALSE(editor.IsLimitAuto(kTranslationKind));
    EXPECT_EQ(editor.GetLimitMax(kTranslationKind).z, 3);
    node.UpdatePropertiesFromTransformData();
    EXPECT_EQ(node.ComputeGlobalTransformAt().rows[3].y, 2);

    editor.SetLimitAuto(kTranslationKind, true);
    node.UpdatePropertiesFromTransformData();
    EXPECT_EQ(node.ComputeGlobalTransformAt().rows[3].y, 5);
}

TEST_F(NodeLimitsEditor, ChangesAllAxesOnlyWhenTheirStateDiffers) {
    FbxTransformLimits limits;
    limits.SetMinEnabled(1, true);
    node.SetLimits(kScalingKind, limits);
    editor.SetLimitAxesEnabled(kScalingKind, true);
    EXPECT_FALSE(node.GetScalingLimits().GetMaxEnabled(0));
    editor.SetLimitAxesEnabled(kScalingKind, false);
    EXPECT_FALSE(editor.IsLimitAxesEnabled(kScalingKind));
    editor.SetLimitAxesEnabled(kScalingKind, true);
    EXPECT_TRUE(node.GetScalingLimits().GetMaxEnabled(0));
}

TEST_F(NodeLimitsEditor, LimitsRotationsInASpaceOfTheirOwn) {
    editor.SetLimitAuto(kRotationKind, false);
    editor.SetLimitDefault(kRotationKind, {10, 0, 0, 0});
    editor.SetRotationAxis({0, 20, 0, 0});
    editor.SetRotationType(0);
    EXPECT_TRUE(node.GetRotationSpaceForLimitOnly(kSourcePivotSet));
    EXPECT_EQ(node.GetPreRotationVector(kSourcePivotSet).x, 10);
    EXPECT_EQ(editor.GetLimitMin(kRotationKind).x, 0);
    EXPECT_EQ(node.GetPostRotationVector(kSourcePivotSet).y, 20);
    EXPECT_TRUE(editor.IsSphericRotationType());
    editor.SetRotationType(1);
    EXPECT_TRUE(editor.IsEulerRotationType());
}

}  // namespace
}  // namespace fbxkit
