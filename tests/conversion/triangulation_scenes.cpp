#include <gmock/gmock.h>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/attributes/camera.h"
#include "fbxkit/deformation/blend_shape.h"
#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/geometry/nurbs.h"
#include "fbxkit/geometry/patch.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/triangulation/geometry_reshaper.h"
#include "tests/geometry/meshes.h"

namespace fbxkit::test {
namespace {

class TriangulatedScene : public GeometryTest {
protected:
    FbxNode& AddNode(std::initializer_list<FbxNodeAttribute*> attributes) {
        FbxNode& node = *FbxNode::CreateInContainer(&scene, "");
        scene.GetRootNode()->AddChildNode(&node);
        for (FbxNodeAttribute* attribute : attributes) node.AddNodeAttribute(attribute);
        return node;
    }
    FbxPatch& MakePatch() {
        FbxPatch& patch = *FbxPatch::CreateInContainer(&scene, "");
        patch.InitControlPoints(2, FbxPatchDirection::kLinear, 2, FbxPatchDirection::kLinear);
        patch.SetStep(1, 1);
        return patch;
    }

    FbxScene& scene = *FbxScene::Create(manager.get(), "");
    FbxGeometryReshaper reshaper{manager.get()};
};

TEST_F(TriangulatedScene, ShowsTrianglesOnEveryNode) {
    FbxMesh& mesh = MakeStrip();
    FbxPatch& patch = MakePatch();
    FbxNode& shared = AddNode({&mesh});
    FbxNode& mixed = AddNode({&mesh, FbxCamera::Create(manager.get(), "")});
    FbxNode& curved = AddNode({&patch});
    ASSERT_TRUE(reshaper.TriangulateScene(&scene, true));
    EXPECT_EQ(mesh.CountPolygons(), 4);
    EXPECT_EQ(shared.GetNodeAttribute(), &mesh);
    EXPECT_EQ(mixed.GetNodeAttribute(), &mesh);
    EXPECT_EQ(mixed.GetNodeAttributeAt(1), &mesh) << "what was triangulated last comes last";
    EXPECT_EQ(mesh.GetNode(), &shared);
    ASSERT_NE(curved.GetMesh(), nullptr);
    EXPECT_EQ(curved.GetNodeAttributeCount(), 1);
    EXPECT_EQ(curved.GetMesh()->CountPolygons(), 2);
    EXPECT_EQ(scene.GetSrcObjectCount<FbxPatch>(), 0);
    EXPECT_FALSE(reshaper.TriangulateScene(nullptr, true));
}

TEST_F(TriangulatedScene, KeepsWhatItDoesNotReplace) {
    FbxMesh& mesh = MakeStrip();
    FbxPatch& patch = MakePatch();
    FbxNode& node = AddNode({&mesh, &patch});
    ASSERT_TRUE(reshaper.TriangulateScene(&scene, false));
    ASSERT_EQ(node.GetNodeAttributeCount(), 4);
    EXPECT_EQ(mesh.CountPolygons(), 2);
    EXPECT_EQ(node.GetNodeAttribute(), node.GetNodeAttributeAt(3));
    EXPECT_EQ(node.GetNodeAttribute()->As<FbxMesh>()->CountPolygons(), 4);
}

TEST_F(TriangulatedScene, LeavesAloneWhatCannotBeTriangulated) {
    FbxMesh& bad = MakeMesh({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}, {0, 1, 2, ~3, 0, ~1});
    FbxPatch& patch = MakePatch();
    patch.SetControlPointCount(1);
    FbxNurbsSurface& surface = *FbxNurbsSurface::CreateInContainer(&scene, "");
    FbxNode& good = AddNode({&MakeStrip()});
    FbxNode* const nodes[] = {&AddNode({&bad}), &AddNode({&patch}), &AddNode({&surface})};
    EXPECT_FALSE(reshaper.TriangulateScene(&scene, true));
    EXPECT_EQ(nodes[0]->GetNodeAttribute(), &bad);
    EXPECT_EQ(bad.CountPolygons(), 2);
    EXPECT_EQ(nodes[1]->GetNodeAttribute(), &patch);
    EXPECT_EQ(nodes[2]->GetNodeAttribute(), &surface);
    EXPECT_EQ(good.GetMesh()->CountPolygons(), 4);
}

TEST_F(TriangulatedScene, CanLeaveThePolygonsToItsReader) {
    FbxMesh& mesh = MakeStrip();
    FbxNode& mixed = AddNode({FbxCamera::Create(manager.get(), ""), &mesh});
    FbxNode& curved = AddNode({&MakePatch()});
    reshaper.TessellateScene(&scene);
    EXPECT_EQ(mesh.CountPolygons(), 2);
    EXPECT_EQ(mixed.GetNodeAttribute(), &mesh) << "as if it had been triangulated";
    EXPECT_NE(curved.GetMesh(), nullptr);

    FbxMesh& lines = MakeMesh({{0, 0, 0}, {1, 0, 0}}, {0, ~1});
    FbxNode& pair = AddNode({&MakeCube(), &lines});
    reshaper.TessellateScene(&scene);
    EXPECT_NE(pair.GetMesh(), &lines) << "which can't be triangulated";
}

TEST_F(TriangulatedScene, MovesBlendShapesWithTheirCurves) {
    FbxPatch& patch = MakePatch();
    FbxNode& node = AddNode({&patch});
    auto& blendShape = *FbxBlendShape::CreateInContainer(&scene, "face");
    auto& shape = *FbxShape::CreateInContainer(&scene, "smile");
    shape.InitControlPoints(4);
    patch.AddDeformer(&blendShape);
    for (const char* name : {"still", "moving"}) {
        blendShape.AddChannel(FbxBlendShapeChannel::CreateInContainer(&scene, name));
        blendShape.GetChannel(blendShape.GetChannelCount() - 1)->DeformPercent().Set(30);
    }
    patch.AddShape(0, 1, &shape, 80);
    scene.ConstructAnimStackWithLayer("Take");
    auto* const layer = scene.GetCurrentAnimStack()->GetSrcObject<FbxAnimLayer>();
    patch.GetShapeChannel(0, 1, layer, true)->SetDefaultValue(12);

    ASSERT_TRUE(reshaper.TriangulateScene(&scene, true));
    const FbxMesh& mesh = *node.GetMesh();
    const auto* newBlendShape = mesh.GetDeformer(0)->As<FbxBlendShape>();
    EXPECT_STREQ(newBlendShape->GetName(), "face");
    EXPECT_EQ(newBlendShape->GetChannel(0)->DeformPercent().Get(), 30);
    EXPECT_EQ(mesh.GetShapeChannel(0, 0, layer), nullptr);
    ASSERT_NE(mesh.GetShapeChannel(0, 1, layer), nullptr);
    EXPECT_EQ(mesh.GetShapeChannel(0, 1, layer)->GetDefaultValue(), 12);
    // Nothing is left of the former ones.
    EXPECT_EQ(scene.GetSrcObjectCount<FbxBlendShapeChannel>(), 2);
    EXPECT_EQ(scene.GetSrcObjectCount<FbxShape>(), 1);
    EXPECT_EQ(scene.GetSrcObjectCount<FbxAnimCurve>(), 1);
    EXPECT_EQ(scene.GetSrcObjectCount<FbxAnimCurveNode>(), 1);
}

}  // namespace
}  // namespace fbxkit::test
