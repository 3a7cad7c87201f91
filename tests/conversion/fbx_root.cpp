#include "fbxkit/conversion/fbx_root.h"

#include "fbxkit/attributes/null.h"
#include "fbxkit/conversion/scene_axis_conversion.h"
#include "fbxkit/foundation/unit_scale.h"
#include "fbxkit/geometry/mesh.h"
#include "tests/conversion/scene_in_axes.h"

namespace fbxkit {
namespace {

using namespace test;
using FbxRoot = SceneInAxes;

TEST_F(FbxRoot, CarriesTheSceneAndGoesAgain) {
    EXPECT_FALSE(FbxWrapSceneUnderFbxRoot(nullptr, kZUp, FbxUnitScale::Meter));
    FillRandomly(40);
    std::vector<FbxNode*> top = scene.GetRootNode()->GetSrcObjects<FbxNode>();
    const std::vector<FbxMatrix4> places = GetPlaces();
    FbxMatrix4 change;
    for (const FbxAxisConvention& axes : {kZUp, kYUpLeftHanded, FbxAxisConvention()}) {
        SCOPED_TRACE(axes.GetHandedness());
        EXPECT_TRUE(FbxWrapSceneUnderFbxRoot(&scene, axes, FbxUnitScale::Meter));
        change = Scaling(0.01).Product(axes.GetConversionMatrix({}));
        ExpectPlaces(places, change);
        EXPECT_EQ(Settings().GetAxisConvention(), axes);
    }
    EXPECT_TRUE(FbxRemoveFbxRootNodes(&scene));
    EXPECT_EQ(scene.GetRootNode()->GetSrcObjects<FbxNode>(), top);
    ExpectPlaces(places, change);
    // The scene has these axes and this unit by now.
    EXPECT_TRUE(FbxWrapSceneUnderFbxRoot(&scene, {}, FbxUnitScale::Meter));
    EXPECT_EQ(scene.GetRootNode()->GetSrcObjects<FbxNode>(), top);
}

/// Files bring them with an attribute, and conversions give them a pre-rotation.
TEST_F(FbxRoot, GoesWhereverItComesFrom) {
    FbxNode* node = MakeNode(scene.GetRootNode(), "Fbx_Root");
    MakeAttribute<FbxNull>(node);
    FbxNode* child = MakeNode(node);
    Randomize(*child);
    FbxConvertSceneAxis(&scene, kZUp);
    FbxConvertSceneUnit(&scene, FbxUnitScale::Meter);
    const FbxMatrix4 place = child->ComputeGlobalTransformAt();
    FbxRemoveFbxRootNodes(&scene);
    EXPECT_EQ(child->GetParentNode(), scene.GetRootNode());
    ExpectNear(child->ComputeGlobalTransformAt(), place);
}

TEST_F(FbxRoot, GoesWhenItIsConnectedTwice) {
    FbxNode* const node = MakeNode(scene.GetRootNode(), "Fbx_Root");
    FbxNode* const child = MakeNode(node);
    scene.GetRootNode()->ConnectSrcObject(node);
    EXPECT_TRUE(FbxRemoveFbxRootNodes(&scene));
    EXPECT_EQ(scene.GetRootNode()->GetSrcObjects<FbxNode>(), std::vector{child});
}

TEST_F(FbxRoot, StaysWhenItDoesMoreThanThat) {
    FbxNode* node = MakeNode(scene.GetRootNode(), "Fbx_Root");
    MakeNode(node);
    node->LclTranslation().Set({1, 0, 0});
    EXPECT_TRUE(FbxRemoveFbxRootNodes(&scene));
    EXPECT_EQ(scene.GetRootNode()->GetChildNodeAt(0), node);

    node->LclTranslation().Set({});
    MakeAttribute<FbxNull>(node);
    MakeAttribute<FbxMesh>(node);
    EXPECT_TRUE(FbxRemoveFbxRootNodes(&scene));
    EXPECT_EQ(scene.GetRootNode()->GetChildNodeAt(0), node);
}

TEST_F(FbxRoot, NeedsTheRootNodeOfTheScene) {
    EXPECT_TRUE(scene.RemoveNode(scene.GetRootNode()));
    EXPECT_FALSE(FbxRemoveFbxRootNodes(&scene));
    EXPECT_FALSE(FbxWrapSceneUnderFbxRoot(&scene, kZUp, FbxUnitScale::Meter));
    const FbxAxisConvention axes = Settings().GetAxisConvention();
    const FbxUnitScale unit = Settings().GetUnitScale();
    FbxConvertSceneAxis(&scene, kZUp);
    FbxConvertSceneUnit(&scene, FbxUnitScale::Meter);
    EXPECT_EQ(Settings().GetAxisConvention(), axes);
    EXPECT_TRUE(Settings().GetUnitScale().IsEqual(unit));
}

}  // namespace
}  // namespace fbxkit
