#include <gmock/gmock.h>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/deformation/blend_shape.h"
#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/object/clone_map.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "tests/geometry/meshes.h"

namespace fbxkit::test {
namespace {

/// A mesh with a blend shape whose second channel has the target shape "smile".
class GeometryDeformers : public GeometryTest {
protected:
    GeometryDeformers() {
        for (FbxBlendShapeChannel* c : {FbxBlendShapeChannel::Create(manager.get(), "empty"), &channel})
            blendShape.AddChannel(c);
        mesh.AddDeformer(&blendShape);
        mesh.AddShape(0, 1, &shape, 80);
    }

    FbxScene& scene = *FbxScene::Create(manager.get(), "Scene");
    FbxMesh& mesh = *FbxMesh::CreateInContainer(&scene, "Mesh");
    FbxBlendShape& blendShape = *FbxBlendShape::CreateInContainer(&scene, "face");
    FbxBlendShapeChannel& channel = *FbxBlendShapeChannel::CreateInContainer(&scene, "mouth");
    FbxShape& shape = *FbxShape::CreateInContainer(&scene, "smile");
};

TEST_F(GeometryDeformers, AreFoundByTypeAndIndex) {
    EXPECT_EQ(mesh.AddDeformer(FbxDeformer::Create(manager.get(), "other")), 1);
    EXPECT_EQ(mesh.AddDeformer(nullptr), -1);
    EXPECT_EQ(mesh.GetDeformerCount(), 2);
    EXPECT_EQ(mesh.GetDeformerCount(FbxDeformerType::kBlendShape), 1);
    EXPECT_EQ(mesh.GetDeformer(0, FbxDeformerType::kBlendShape), &blendShape);
    FbxResultStatus status;
    EXPECT_EQ(mesh.GetDeformer(1, FbxDeformerType::kBlendShape, &status), nullptr);
    EXPECT_EQ(status.GetMessage(), "Cannot retrieve deformer");
    EXPECT_EQ(mesh.GetShapeCount(), 1);
    EXPECT_EQ(shape.GetBaseGeometry(), &mesh);
    EXPECT_FALSE(mesh.AddShape(0, 2, &shape, 100));
    EXPECT_FALSE(mesh.AddShape(1, 0, &shape, 100));
}

TEST_F(GeometryDeformers, AreClonedWithTheGeometry) {
    shape.InitControlPoints(3);
    const auto expectClones = [&](const FbxMesh& copy) {
        ASSERT_EQ(copy.GetShapeCount(), 1);
        const auto* clone = copy.GetDeformer(0)->As<FbxBlendShape>();
        EXPECT_NE(clone, &blendShape);
        EXPECT_EQ(clone->GetChannel(1)->GetFullWeights()[0], 80);
        EXPECT_NE(clone->GetChannel(1)->GetTargetShape(0), &shape);
        EXPECT_EQ(clone->GetChannel(1)->GetTargetShape(0)->GetControlPointsCount(), 3);
    };
    FbxMesh& copy = *FbxMesh::Create(manager.get(), "");
    for (int i = 0; i < 2; ++i) {  // the second copy takes the place of the first
        copy.Copy(mesh);
        EXPECT_EQ(copy.GetDeformerCount(), 1);
        expectClones(copy);
    }
    FbxCloneMap cloneMap;
    FbxObject* clone = mesh.Clone(FbxObject::kDeepClone, nullptr, &cloneMap);
    expectClones(*clone->As<FbxMesh>());
    EXPECT_EQ(cloneMap.at(&channel).clone,
              clone->As<FbxMesh>()->GetDeformer(0)->As<FbxBlendShape>()->GetChannel(1));
    EXPECT_EQ(mesh.GetShapeCount(), 1);
}

TEST_F(GeometryDeformers, TakeOverTheAnimationOfTheNode) {
    FbxNode& node = *FbxNode::CreateInContainer(&scene, "Node");
    node.SetNodeAttribute(&mesh);
    FbxAnimLayer& layer = *FbxAnimLayer::CreateInContainer(&scene, "Layer");
    FbxPropertyRef weight = node.RootProperty().CreateChild("smile", kNumberType);
    weight.ModifyFlag(FbxPropertyFlag::kAnimatable, true);
    weight.Set(30.0);
    FbxAnimCurve* curve = FbxGetCurve(weight, &layer, "smile", {}, true);
    ASSERT_NE(curve, nullptr);
    EXPECT_EQ(mesh.GetShapeChannel(0, 1, &layer), nullptr);

    mesh.ConvertShapeAnimation(&layer);
    EXPECT_EQ(mesh.GetShapeChannel(0, 1, &layer), curve);
    EXPECT_EQ(FbxGetCurveNode(weight, &layer), nullptr);
    EXPECT_EQ(FbxGetCurveNode(channel.DeformPercent(), &layer)->GetChannelProperty(0).Get<double>(), 30);

    EXPECT_EQ(mesh.GetShapeChannel(0, 0, &layer), nullptr);
    EXPECT_NE(mesh.GetShapeChannel(0, 0, &layer, true), nullptr);
    EXPECT_EQ(mesh.GetShapeChannel(0, 2, &layer, true), nullptr);
    EXPECT_EQ(mesh.GetShapeChannel(0, 1, nullptr, true), nullptr);
}

}  // namespace
}  // namespace fbxkit::test
