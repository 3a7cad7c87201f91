#include "fbxkit/conversion/scene_simplification.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/attributes/null.h"
#include "fbxkit/conversion/name_clashes.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/nurbs.h"
#include "fbxkit/manager/io_settings.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/generic_node.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/surface_lambert.h"

namespace fbxkit {
namespace {

using testing::ElementsAre;

class SimplifiedScene : public testing::Test {
protected:
    FbxNode* AddNode(FbxNode* parent, const char* name, FbxNodeAttribute* attribute = nullptr) {
        FbxNode* node = FbxNode::CreateInContainer(&scene, name);
        parent->AddChildNode(node);
        if (attribute) node->AddNodeAttribute(attribute);
        return node;
    }

    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxScene& scene = *FbxScene::Create(manager.get(), "");
    FbxNode* root = scene.GetRootNode();
};

TEST_F(SimplifiedScene, HidesAllInstancesWithOne) {
    FbxNull *shared = FbxNull::CreateInContainer(&scene, ""), *other = FbxNull::CreateInContainer(&scene, "");
    FbxNode* nodes[] = {AddNode(root, "a", shared), AddNode(root, "b", shared), AddNode(root, "c", other)};
    nodes[1]->Show().Set(false);
    FbxUnifyInstanceShowFlags(scene);
    EXPECT_FALSE(nodes[0]->Show().Get());
    EXPECT_TRUE(nodes[2]->Show().Get());
}

TEST_F(SimplifiedScene, NurbsBecomeOlderOnesOrGo) {
    FbxNurbsSurface* surface = FbxNurbsSurface::CreateInContainer(&scene, "Sail");
    surface->SetOrder(2, 2);
    surface->InitControlPoints(2, FbxNurbsDirection::kOpen, 2, FbxNurbsDirection::kOpen);
    for (std::span<double> knots : {surface->GetUKnotVector(), surface->GetVKnotVector()}) {
        std::ranges::copy(std::array{0.0, 0.0, 1.0, 1.0}, knots.begin());
    }
    FbxNode *sail = AddNode(root, "", surface), *twin = AddNode(root, "", surface);
    FbxNode* rope = AddNode(root, "", FbxNurbsCurve::CreateInContainer(&scene, ""));
    FbxConvertNurbsSurfaceNodes(scene);
    FbxDetachNurbsCurveAttributes(scene);
    ASSERT_EQ(sail->GetNodeAttribute()->GetAttributeType(), FbxNodeAttributeType::kNurbs);
    EXPECT_EQ(twin->GetNodeAttribute(), sail->GetNodeAttribute());
    EXPECT_EQ(rope->GetNodeAttribute(), nullptr);
}

TEST_F(SimplifiedScene, NormalsGoToControlPoints) {
    FbxMesh* mesh = FbxMesh::CreateInContainer(&scene, "");
    mesh->InitControlPoints(3);
    mesh->GetControlPoints()[1].x = mesh->GetControlPoints()[2].y = 1;
    mesh->BeginPolygon();
    for (int corner : {0, 1, 2}) mesh->AddPolygon(corner);
    mesh->EndPolygon();
    mesh->GenerateNormals();
    AddNode(root, "", mesh);
    FbxRecomputeVertexNormals(scene);
    const FbxLayerElementNormal& normals = *mesh->GetLayer(0)->GetNormals();
    EXPECT_EQ(normals.mappingMode, FbxMappingMode::kByControlPoint);
    EXPECT_EQ(normals.RequireDirectArray().Get(2).z, 1);
}

TEST_F(SimplifiedScene, ChildrenTakeTheScalingOfParentsOutOfTheirs) {
    FbxNode* chain[4];
    FbxNode* parent = root;
    for (FbxNode*& node : chain) {
        node = parent = AddNode(parent, "");
        node->LclScaling().Set({2, 4, 8});
        node->SetInheritType(kInheritRrs);
    }
    const auto scalingOf = [&](const FbxNode* node, int second) {
        const FbxVec4 scaling =
            node->ComputeGlobalTransformAt(FbxTimeValue::FromSeconds(second)).GetScaling();
        return std::vector<double>{scaling.x, scaling.y, scaling.z};
    };

    // The second node grows from 2 to 6 along x within two seconds.
    FbxAnimStack* stack = FbxAnimStack::CreateInContainer(&scene, "");
    FbxAnimLayer* layer = FbxAnimLayer::Create(manager.get(), "");
    stack->ConnectSrcObject(layer);
    FbxAnimCurve* curve = layer->CreateCurveNode(chain[1]->LclScaling())->CreateCurve("X");
    for (int i : {0, 1}) {
        curve->KeySetInterpolation(curve->AppendKey(FbxTimeValue::FromSeconds(2 * i), i == 0 ? 2.0f : 6.0f),
                                   kKeyLinear);
    }

    std::vector<std::vector<double>> before;
    for (const FbxNode* node : chain) before.push_back(scalingOf(node, 1));
    EXPECT_THAT(before[1], ElementsAre(4, 4, 8));
    FbxCompensateChildScaleInheritance(*FbxIOSettings::Create(manager.get(), ""), *root);
    for (int i = 0; i < 4; ++i) {
        EXPECT_EQ(chain[i]->GetInheritType(), i == 0 ? kInheritRrs : kInheritRSrs);
        EXPECT_THAT(scalingOf(chain[i], 1), testing::Pointwise(testing::DoubleNear(1e-4), before[i])) << i;
    }
}

TEST_F(SimplifiedScene, FindsNamesThatClash) {
    const auto addPainted = [&](const char* name, const char* material) {
        FbxNode* node = AddNode(root, name, FbxMesh::CreateInContainer(&scene, ""));
        FbxSurfaceLambert* paint = FbxSurfaceLambert::CreateInContainer(&scene, material);
        node->ConnectSrcObject(paint);
        paint->DiffuseColor().ConnectSrcObject(FbxFileTexture::CreateInContainer(&scene, "Picture"));
        return node;
    };
    FbxNode *first = addPainted("Box", "Red"), *second = addPainted("Box", "Blue");
    AddNode(root, "Ball", first->GetNodeAttribute())->ConnectSrcObject(first->GetMaterial(0));
    const FbxNameClashes clashes = FbxFindNameClashes(*root);
    EXPECT_THAT(clashes.nodes, ElementsAre(second));
    EXPECT_TRUE(clashes.materials.empty()) << "one that is shared has its name once";
    EXPECT_EQ(clashes.textures.size(), 1U);

    FbxScene* reference = FbxScene::Create(manager.get(), "");
    FbxSurfaceLambert::CreateInContainer(reference, "Blue");
    EXPECT_THAT(FbxFindNameClashes(*root, reference).materials, ElementsAre(second->GetMaterial(0)));

    FbxObject* const candidates[] = {root, first, second};
    EXPECT_EQ(FbxFindByName("Box", candidates, reference), first);
    EXPECT_EQ(FbxFindByName("Blue", candidates, reference), nullptr);
    const auto* generic = FbxGenericNode::CreateInContainer(reference, "Box");
    EXPECT_EQ(FbxFindByName("Box", candidates, reference), generic);
}

}  // namespace
}  // namespace fbxkit
