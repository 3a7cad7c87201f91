#include <gmock/gmock.h>

#include "fbxkit/deformation/blend_shape.h"
#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/object/clone_map.h"
#include "fbxkit/registration/kit.h"

namespace fbxkit {
namespace {

using ::testing::ElementsAre;

class BlendShapes : public ::testing::Test {
protected:
    FbxShape* AddTarget(double fullWeight) {
        FbxShape* shape = FbxShape::Create(manager.get(), "Target");
        shape->AddControlPointIndex(static_cast<int>(fullWeight));
        EXPECT_TRUE(channel.AddTargetShape(shape, fullWeight));
        return shape;
    }

    const std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxBlendShape& blendShape = *FbxBlendShape::Create(manager.get(), "BlendShape");
    FbxBlendShapeChannel& channel = *FbxBlendShapeChannel::Create(manager.get(), "Channel");
};

TEST_F(BlendShapes, KeepTargetsAndFullWeightsAligned) {
    FbxShape *first = AddTarget(100), *second = AddTarget(50), *third = AddTarget(75);
    EXPECT_EQ(channel.RemoveTargetShape(first), first);
    EXPECT_EQ(channel.RemoveTargetShape(first), nullptr);
    EXPECT_EQ(channel.GetTargetShape(0), second);
    EXPECT_EQ(channel.GetTargetShape(1), third);
    EXPECT_THAT(channel.GetFullWeights(), ElementsAre(50, 75));

    EXPECT_FALSE(channel.AddTargetShape(nullptr, 25)) << "can't be connected";
    EXPECT_THAT(channel.GetFullWeights(), ElementsAre(50, 75));
    second->Destroy();
    EXPECT_THAT(channel.GetFullWeights(), ElementsAre(75));

    channel.ConnectSrcObject(first);  // as a file without full weights does
    AddTarget(25);
    EXPECT_THAT(channel.GetFullWeights(), ElementsAre(75, 100, 25));
    channel.DisconnectSrcObject(third);
    EXPECT_THAT(channel.GetFullWeights(), ElementsAre(100, 25));
}

TEST_F(BlendShapes, LetTargetsGoForWhichTheFileHasNoFullWeight) {
    AddTarget(100);
    FbxShape* last = AddTarget(50);
    channel.ResizeFullWeights(1);
    EXPECT_EQ(channel.RemoveTargetShape(last), last);
    EXPECT_THAT(channel.GetFullWeights(), ElementsAre(100));
    EXPECT_EQ(channel.GetTargetShapeCount(), 1);
}

TEST_F(BlendShapes, GiveCopiesAndClonesChannelsAndTargetsOfTheirOwn) {
    const FbxShape* target = AddTarget(100);
    AddTarget(50);
    channel.DeformPercent().Set(30);
    blendShape.AddChannel(&channel);

    FbxBlendShape& copy = *FbxBlendShape::Create(manager.get(), "Copy");
    copy.Copy(blendShape);
    FbxCloneMap clones;
    const FbxBlendShape* clone =
        blendShape.Clone(FbxObject::kDeepClone, nullptr, &clones)->As<FbxBlendShape>();
    for (const FbxBlendShape* other : {&std::as_const(copy), clone}) {
        ASSERT_EQ(other->GetChannelCount(), 1);
        const FbxBlendShapeChannel* otherChannel = other->GetChannel(0);
        EXPECT_NE(otherChannel, &channel);
        EXPECT_EQ(otherChannel->DeformPercent().Get(), 30);
        EXPECT_THAT(otherChannel->GetFullWeights(), ElementsAre(100, 50));
        ASSERT_EQ(otherChannel->GetTargetShapeCount(), 2);
        EXPECT_NE(otherChannel->GetTargetShape(0), target);
        EXPECT_THAT(otherChannel->GetTargetShape(0)->GetControlPointIndices(), ElementsAre(100));
    }
    EXPECT_EQ(clones.at(&channel).clone, clone->GetChannel(0));
}

TEST_F(BlendShapes, DeformOneGeometry) {
    FbxMesh *former = FbxMesh::Create(manager.get(), "Former"),
            *mesh = FbxMesh::Create(manager.get(), "Mesh");
    EXPECT_TRUE(blendShape.SetGeometry(former));
    EXPECT_TRUE(blendShape.SetGeometry(mesh));
    EXPECT_TRUE(blendShape.SetGeometry(mesh));
    EXPECT_EQ(blendShape.GetGeometry(), mesh);
    EXPECT_EQ(former->GetDeformerCount(), 0);
    EXPECT_EQ(mesh->GetDeformerCount(), 1);

    channel.SetBlendShape(&blendShape);
    blendShape.RemoveAllChannels();
    EXPECT_EQ(channel.GetBlendShape(), nullptr);
}

}  // namespace
}  // namespace fbxkit
