#include "fbxkit/conversion/scene_validator.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/deformation/blend_shape.h"
#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/geometry/line.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/nurbs.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/object/selection_node.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/surface_material.h"

namespace fbxkit {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// A scene with one node that shows two triangles.
class SceneValidator : public testing::Test {
protected:
    SceneValidator() {
        node->AddNodeAttribute(mesh);
        mesh->InitControlPoints(4);
        mesh->SetUniformPolygons({0, 1, 2, 2, 1, 3}, 3);
    }
    template <class T>
    T* Make(std::string_view name = "") {
        return T::CreateInContainer(&scene, name);
    }
    bool Validate(std::uint32_t checks, bool repairs = false) {
        report.clear();
        return FbxSceneValidator(&scene, &status, &report).Validate(checks, repairs);
    }
    /// Expects the findings to be these.
    template <class... Texts>
    void ExpectFindings(std::uint32_t checks, const Texts&... texts) {
        EXPECT_EQ(Validate(checks), sizeof...(texts) == 0);
        std::vector<std::string> messages(report.begin(), report.end());
        EXPECT_THAT(messages, ElementsAre(texts...));
    }

    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxScene& scene = *FbxScene::Create(manager.get(), "");
    FbxNode* node = Make<FbxNode>("Flag");
    FbxMesh* mesh = Make<FbxMesh>();
    FbxResultStatus status;
    std::vector<FbxUtf8String> report;
};

TEST_F(SceneValidator, FindsNothingInASoundScene) {
    scene.GetRootNode()->AddChildNode(node);
    ExpectFindings(~0u);
    EXPECT_TRUE(status.IsSuccess());
    EXPECT_TRUE(FbxSceneValidator(nullptr).Validate(~0u));
}

TEST_F(SceneValidator, FindsNodesBelowThemselves) {
    FbxNode *first = Make<FbxNode>(), *second = Make<FbxNode>();
    scene.GetRootNode()->AddChildNode(first);
    first->AddChildNode(second);
    scene.GetRootNode()->ConnectSrcObject(second);
    EXPECT_TRUE(Validate(kCheckNodeCycles));
    second->ConnectSrcObject(first);
    EXPECT_FALSE(Validate(kCheckNodeCycles));
    EXPECT_EQ(status.GetCode(), kStatusSceneCheckFailed);
    EXPECT_THAT(report, IsEmpty());
}

TEST_F(SceneValidator, FindsElementsThatDontFitTheGeometry) {
    using enum FbxMappingMode;
    using enum FbxReferenceMode;
    struct Case {
        FbxMappingMode mapping;
        FbxReferenceMode reference;
        int valueCount;
        Vector<std::int32_t> indices;
        const char* problem;
    };
    const Case cases[] = {
        {kByPolygonVertex, kDirect, 6, {}, ""},
        {kByPolygonVertex, kDirect, 0, {}, ""},
        {kByPolygonVertex,
         kDirect,
         5,
         {},
         "Reference mode is eDirect but normals number of elements in the "
         "DirectArray (5) is less than expected (6)."},
        {kByPolygonVertex, kIndexToDirect, 2, {-1, 0, 1}, ""},
        {kByControlPoint, kIndexToDirect, 2, {-1, 0, 1}, "Bad value in index array"},
        {kByPolygonVertex, kIndexToDirect, 2, {0, 2}, "Bad value in index array"},
        {kByPolygonVertex, kIndexToDirect, 2, {0, -2}, "Bad value in index array"},
        {kNone, kIndexToDirect, 2, {7}, ""},
    };
    FbxLayerElementNormal* normals = mesh->CreateNormalElement();
    for (const auto& [mapping, reference, valueCount, indices, problem] : cases) {
        normals->mappingMode = mapping;
        normals->referenceMode = reference;
        normals->RequireDirectArray().Resize(valueCount);
        normals->indexArray.Assign(indices);
        const std::string text = problem;
        if (text.empty()) {
            ExpectFindings(kCheckLoadedScene);
        } else {
            ExpectFindings(kCheckLoadedScene, "Mesh(Flag) [LayerElementNormal(0)]: " + text);
        }
    }
    normals->indexArray.Assign(Vector<std::int32_t>{9});
    normals->mappingMode = kByPolygon;
    EXPECT_TRUE(Validate(kCheckLoadedScene, true));
    EXPECT_EQ(report.size(), 1u);
    EXPECT_TRUE(normals->indexArray.IsEmpty());
}

TEST_F(SceneValidator, KnowsHowElementsReferToTheirValues) {
    FbxElementLayer& layer = mesh->RequireLayer(0);
    auto& materials = layer.RequireElement<FbxLayerElementMaterial>(FbxLayerElement::kMaterial);
    materials.mappingMode = FbxMappingMode::kByPolygon;
    auto& smoothing = layer.RequireElement<FbxLayerElementSmoothing>(FbxLayerElement::kSmoothing);
    smoothing.mappingMode = FbxMappingMode::kByPolygon;
    smoothing.referenceMode = FbxReferenceMode::kIndexToDirect;
    ExpectFindings(kCheckLayerElements,
                   "Mesh(Flag) [LayerElementMaterial(0)]: Reference mode is not eIndexToDirect.",
                   "Mesh(Flag) [LayerElementSmoothing(0)]: Reference mode is not eDirect.");

    // Without materials of its own, the element names those of whatever node shows the mesh.
    node->AddMaterial(Make<FbxSurfaceMaterial>());
    materials.referenceMode = FbxReferenceMode::kIndexToDirect;
    materials.indexArray.Assign(Vector<std::int32_t>{0, 1});
    smoothing.referenceMode = FbxReferenceMode::kDirect;
    auto& groups = layer.RequireElement<FbxLayerElementPolygonGroup>(FbxLayerElement::kPolygonGroup);
    groups.mappingMode = FbxMappingMode::kByPolygon;
    groups.referenceMode = FbxReferenceMode::kIndex;
    groups.indexArray.Assign(Vector<std::int32_t>{3, 1000});  // any numbers
    ExpectFindings(kCheckLayerElements);
    groups.referenceMode = FbxReferenceMode::kDirect;
    groups.RequireDirectArray().Resize(1);
    ExpectFindings(
        kCheckLayerElements,
        "Mesh(Flag) [LayerElementPolygonGroup(0)]: Reference mode is eDirect but polygongroup number "
        "of elements in the DirectArray (1) is less than expected (2).");
}

TEST_F(SceneValidator, FindsIndicesThatLeadNowhere) {
    mesh->GetPolygonVertices()[4] = 4;
    FbxLine* line = Make<FbxLine>("Path");
    line->InitControlPoints(2);
    line->ResizeIndexArray(3);
    line->AppendPointIndex(2);
    FbxSelectionNode* selection = Make<FbxSelectionNode>("Corner");
    selection->ConnectSrcObject(node);
    selection->vertexIndices.Append(-1);
    selection->polygonIndices.Append(2);
    ExpectFindings(kCheckPolygonVertices | kCheckSelectionNodes,
                   "Mesh(Flag) [PolygonVertices]: Bad value in index array",
                   "Line(Path) [PointIndex]: Bad value in index array",
                   "SelectionNode(Corner) [VertexIndex]: Bad value in index array",
                   "SelectionNode(Corner) [PolygoIndex]: Bad value in index array");
    EXPECT_TRUE(Validate(kCheckSelectionNodes)) << "which needs another check of geometry";
}

TEST_F(SceneValidator, FindsShapesForOtherPoints) {
    FbxBlendShape* blendShape = Make<FbxBlendShape>();
    FbxBlendShapeChannel* channel = Make<FbxBlendShapeChannel>();
    FbxShape* shape = Make<FbxShape>("Wave");
    mesh->AddDeformer(blendShape);
    blendShape->AddChannel(channel);
    channel->AddTargetShape(shape);
    shape->AddControlPointIndex(3);
    ExpectFindings(kCheckShapes);
    shape->AddControlPointIndex(4);
    ExpectFindings(kCheckShapes, "Shape(Wave) [EndPointIndex]: Bad value in index array");
}

TEST_F(SceneValidator, FindsImpossibleNurbs) {
    FbxNurbs* surface = Make<FbxNurbs>("Sail");
    surface->SetOrder(4, 4);
    surface->InitControlPoints(5, FbxNurbsDirection::kOpen, 5, FbxNurbsDirection::kOpen);
    EXPECT_TRUE(Validate(kCheckReadScene));
    surface->v.type = 3;
    surface->surfaceDisplayMode = -1;
    EXPECT_FALSE(FbxSceneValidator(&scene, &status, &report).CheckGeometryIndices(surface, kCheckReadScene));
    EXPECT_EQ(report.size(), 3u);
    EXPECT_STREQ(status.GetMessage().GetText(), "Nurbs(Sail)  contains unexpected data values");
    EXPECT_FALSE(FbxSceneValidator(&scene).CheckGeometryIndices(nullptr, kCheckReadScene));
}

// One bad skin used to take all behind it along.
TEST_F(SceneValidator, DestroysOnlyBadSkins) {
    FbxSkin* skins[3];
    for (FbxSkin*& skin : skins) {
        skin = Make<FbxSkin>();
        mesh->AddDeformer(skin);
        skin->AddCluster(Make<FbxCluster>());
    }
    // What is no bone does no harm.
    skins[2]->GetCluster(0)->ConnectSrcObject(Make<FbxSelectionNode>());
    skins[0]->SetSkinningType(static_cast<FbxSkinningType>(4));
    skins[1]->GetCluster(0)->SetIndexesAndWeights({0, -5}, {1, 1});
    EXPECT_FALSE(Validate(kCheckReadScene, true));
    EXPECT_EQ(report.size(), 2u);
    EXPECT_THAT(mesh->GetSrcObjects<FbxSkin>(), ElementsAre(skins[2]));
    EXPECT_TRUE(Validate(kCheckReadScene));
}

TEST_F(SceneValidator, FindsCurvesThatGoBack) {
    struct Case {
        std::vector<std::int64_t> times;
        const char* problem;
    };
    FbxAnimCurve* curve = Make<FbxAnimCurve>();
    for (const auto& [times, problem] :
         {Case{{}, ""}, Case{{0, 10, 10}, ""}, Case{{7}, ""},
          Case{{0, 10, 5}, "Time value of key is not incremental"}, Case{{3, 3}, "Duration is zero"}}) {
        curve->KeyResize(static_cast<int>(times.size()));
        for (std::size_t i = 0; i < times.size(); ++i) {
            curve->KeySetTime(static_cast<int>(i), FbxTimeValue(times[i]));
        }
        const std::string text = problem;
        if (text.empty()) {
            ExpectFindings(kCheckAnimCurves);
        } else {
            ExpectFindings(kCheckAnimCurves, "[Animation Curve (0)]: " + text);
        }
    }
}

TEST_F(SceneValidator, FindsEmptyLayersAndUnknownSettings) {
    FbxAnimStack* stack = Make<FbxAnimStack>("Walk");
    stack->ConnectSourceMember(Make<FbxAnimLayer>());
    ExpectFindings(kCheckAnimStacks);
    stack->ConnectSourceMember(Make<FbxAnimLayer>());
    EXPECT_TRUE(Validate(kCheckAnimStacks)) << "empty layers do no harm";
    scene.GetGlobalSettings()->SetTimeMode(static_cast<FbxTimeMode>(19));
    ExpectFindings(kCheckAnimStacks, "Empty AnimLayer 0 on AnimStack(0) [Walk]",
                   "Empty AnimLayer 1 on AnimStack(0) [Walk]",
                   "[GlobalSettings]: Invalid TimeMode value(19)");
}

}  // namespace
}  // namespace fbxkit
