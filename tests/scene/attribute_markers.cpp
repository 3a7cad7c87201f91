// Markers and joints: what depends on their type.
#include <gtest/gtest.h>

#include "fbxkit/attributes/marker.h"
#include "fbxkit/attributes/skeleton.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

class AttributeMarkers : public testing::Test {
protected:
    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();

    FbxNode* MakeJoint(FbxNode* parent) {
        FbxNode* node = FbxNode::Create(manager.get(), "joint");
        node->SetNodeAttribute(FbxSkeleton::Create(manager.get(), "joint"));
        if (parent) parent->AddChildNode(node);
        return node;
    }
};

TEST_F(AttributeMarkers, TypeOfAMarkerChoosesItsProperties) {
    FbxMarker* marker = FbxMarker::Create(manager.get(), "marker");
    marker->SetOcclusionValue(0.5);
    EXPECT_FALSE(marker->FindOcclusionProperty().IsValid());

    marker->SetType(FbxMarkerType::kOptical);
    EXPECT_STREQ(marker->GetTypeName(), "OpticalMarker");
    EXPECT_TRUE(marker->FindOcclusionProperty().HasFlag(FbxPropertyFlag::kAnimatable));
    EXPECT_EQ(marker->GetOcclusionValue(), 0);
    marker->SetOcclusionValue(0.5);
    EXPECT_EQ(marker->GetOcclusionValue(), 0.5);

    marker->SetType(FbxMarkerType::kIKEffector);
    EXPECT_FALSE(marker->FindOcclusionProperty().IsValid());
    EXPECT_EQ(marker->GetOcclusionValue(), 0);
    marker->SetIKReachTranslationValue(1);
    marker->SetIKReachRotationValue(2);
    marker->SetIKPullValue(3);
    marker->SetIKPullHipsValue(4);
    marker->SetType(FbxMarkerType::kIKEffector);
    EXPECT_EQ(marker->FindProperty("IK Reach Translation").Get<double>(), 1);
    EXPECT_EQ(marker->GetIKReachRotationValue(), 2);
    EXPECT_EQ(marker->GetIKPullValue(), 3);

    FbxMarker* copy = FbxMarker::Create(manager.get(), "copy");
    copy->Copy(*marker);
    EXPECT_EQ(copy->GetType(), FbxMarkerType::kIKEffector);
    EXPECT_EQ(copy->GetIKPullHipsValue(), 4);
}

TEST_F(AttributeMarkers, OnlyLimbsHaveAColor) {
    FbxSkeleton* skeleton = FbxSkeleton::Create(manager.get(), "joint");
    const FbxColorValue red(1, 0, 0);
    EXPECT_TRUE(skeleton->Color().HasFlag(FbxPropertyFlag::kNotSaved));
    EXPECT_FALSE(skeleton->SetLimbNodeColor(red));
    EXPECT_EQ(skeleton->GetLimbNodeColor(), FbxSkeleton::GetLimbNodeColorDefault());

    skeleton->SetSkeletonType(FbxSkeletonType::kLimbNode);
    EXPECT_FALSE(skeleton->Color().HasFlag(FbxPropertyFlag::kNotSaved));
    EXPECT_TRUE(skeleton->SetLimbNodeColor(red));
    EXPECT_STREQ(skeleton->GetTypeName(), "LimbNode");

    FbxSkeleton* copy = FbxSkeleton::Create(manager.get(), "copy");
    copy->Copy(*skeleton);
    EXPECT_EQ(copy->GetSkeletonType(), FbxSkeletonType::kLimbNode);
    EXPECT_EQ(copy->GetLimbNodeColor(), red);
    EXPECT_TRUE(copy->IsSkeletonTypeSet());
    EXPECT_TRUE(copy->IsLimbNodeColorSet());
    EXPECT_FALSE(copy->Color().HasFlag(FbxPropertyFlag::kNotSaved));

    copy->Reset();
    EXPECT_EQ(copy->GetSkeletonType(), FbxSkeletonType::kRoot);
    EXPECT_EQ(copy->GetLimbNodeColor(), FbxSkeleton::GetLimbNodeColorDefault());
    EXPECT_TRUE(copy->Color().HasFlag(FbxPropertyFlag::kNotSaved));
    EXPECT_FALSE(copy->IsSkeletonTypeSet());
}

TEST_F(AttributeMarkers, RootJointHasNoJointAbove) {
    EXPECT_FALSE(FbxSkeleton::Create(manager.get(), "unused")->IsSkeletonRoot());
    FbxNode* plain = FbxNode::Create(manager.get(), "plain");
    FbxNode* top = MakeJoint(nullptr);
    FbxNode* below = MakeJoint(top);
    EXPECT_TRUE(top->GetSkeleton()->IsSkeletonRoot());
    EXPECT_FALSE(below->GetSkeleton()->IsSkeletonRoot());
    plain->AddChildNode(top);
    EXPECT_TRUE(top->GetSkeleton()->IsSkeletonRoot());
}

}  // namespace
}  // namespace fbxkit
