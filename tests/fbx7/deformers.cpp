#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/pose.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/shape.h"
#include "tests/support/loaded_scene.h"

namespace fbxkit {
namespace {

using test::FbxField;
using test::Link;
using test::LoadedScene;
using test::Numbers;
using test::Properties;
using test::SceneFields;
using test::SceneObject;
using testing::ElementsAre;

std::vector<double> Translation(double x, double y, double z) {
    return {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, x, y, z, 1};
}

std::vector<double> Numbers(const FbxVec4& point) {
    return {point.x, point.y, point.z};
}

// Skins

TEST(Fbx7Deformers, ClustersHaveTheirPointsAndMatrices) {
    const LoadedScene loaded(
        SceneFields({SceneObject("Deformer", 1, "Skin", "Skin", {{"Link_DeformAcuracy", {20.0}}}),
                     SceneObject("Deformer", 2, "Arm", "Cluster",
                                 {{"Mode", {"total1"}},
                                  {"UserData", {"id", "text"}},
                                  {"Indexes", {std::vector<std::int32_t>{3, 5, 8}}},
                                  {"Weights", {std::vector<double>{0.25, 1}}},
                                  {"Transform", {Translation(1, 2, 3)}},
                                  {"TransformLink", {Translation(10, 0, 0)}},
                                  {"AssociateModel", {}, {{"Transform", {Translation(0, 5, 0)}}}}}),
                     SceneObject("Model", 3, "Bone", "LimbNode")},
                    {Link("OO", 2, 1), Link("OO", 3, 2)}));
    const auto* skin = loaded.Find<FbxSkin>("Skin");
    EXPECT_EQ(skin->GetDeformAccuracy(), 20);
    ASSERT_EQ(skin->GetClusterCount(), 1);
    const FbxCluster& cluster = *skin->GetCluster(0);
    EXPECT_EQ(cluster.GetLinkNode(), loaded.Find<FbxNode>("Bone"));
    EXPECT_EQ(cluster.GetMode(), FbxClusterMode::kTotalOne);
    EXPECT_EQ(cluster.GetUserDataText(), "text");
    EXPECT_THAT(cluster.GetIndexes(), ElementsAre(3, 5, 8));
    EXPECT_THAT(cluster.GetWeights(), ElementsAre(0.25, 1, 0)) << "a missing weight is none";
    EXPECT_THAT(Numbers(cluster.GetTransformLink().GetTranslation()), ElementsAre(10, 0, 0));
    EXPECT_THAT(Numbers(cluster.GetTransform().GetTranslation()), ElementsAre(11, 2, 3))
        << "files have it relative to the link";
    EXPECT_THAT(Numbers(cluster.GetAssociateModelTransform().GetTranslation()), ElementsAre(10, 5, 0));
    EXPECT_FALSE(cluster.HasTransformParent());
}

TEST(Fbx7Deformers, SkinsSayHowTheyBend) {
    for (const int version : {100, 101}) {
        const LoadedScene loaded(SceneFields({SceneObject("Deformer", 1, "Skin", "Skin",
                                                          {{"Version", {version}},
                                                           {"SkinningType", {"blend"}},
                                                           {"Indexes", {std::vector<std::int32_t>{4}}},
                                                           {"BlendWeights", {std::vector<double>{1.5}}}})}));
        const auto* skin = loaded.Find<FbxSkin>("Skin");
        const bool hasType = version == 101;
        EXPECT_EQ(skin->GetSkinningType(), hasType ? FbxSkinningType::kBlend : FbxSkinningType::kRigid);

        EXPECT_EQ(skin->GetBlendWeights().empty() ? 0 : skin->GetBlendWeights()[0], hasType ? 1.5 : 0);
    }
}

// Poses

TEST(Fbx7Deformers, PosesKnowWhereNodesWere) {
    const auto entry = [](std::int64_t node, std::vector<double> matrix) {
        return FbxField{"PoseNode", {}, {{"Node", {node}}, {"Matrix", {std::move(matrix)}}, {"Local", {1}}}};
    };
    const std::vector<FbxField> entries = {entry(1, Translation(5, 6, 7)), entry(99, {}),
                                           entry(2, {1, 2, 3})};
    for (const bool isBind : {true, false}) {
        const LoadedScene loaded(
            SceneFields({SceneObject("Model", 1, "Arm"), SceneObject("Model", 2, "Hand"),
                         SceneObject("Pose", 3, "Pose", isBind ? "BindPose" : "RestPose", entries)}));
        const auto* pose = loaded.Find<FbxPose>("Pose");
        ASSERT_NE(pose, nullptr);
        EXPECT_EQ(pose->IsBindPose(), isBind);
        ASSERT_EQ(pose->GetEntryCount(), 2) << "a node that the file lacks has none";
        EXPECT_EQ(pose->GetEntryNode(0), loaded.Find<FbxNode>("Arm"));
        EXPECT_THAT(Numbers(pose->GetEntryMatrix(0).rows[3]), ElementsAre(5, 6, 7));
        EXPECT_THAT(Numbers(pose->GetEntryMatrix(1).rows[0]), ElementsAre(1, 2, 3));
        EXPECT_EQ(pose->GetEntryMatrix(1).rows[3].w, 0) << "what the matrix lacks is zero";
        EXPECT_EQ(pose->IsEntryLocal(0), !isBind);
    }
}

// Target shapes

/// A mesh of two quads, 0-1-4-3 and 1-2-5-4, that a blend shape moves.
struct ShapeScene {
    std::vector<FbxField> meshFields = {
        {"Vertices", {std::vector<double>{0, 0, 0, 1, 0, 0, 2, 0, 0, 0, 1, 0, 1, 1, 0, 2, 1, 0}}},
        {"PolygonVertexIndex", {std::vector<std::int32_t>{0, 1, 4, -4, 1, 2, 5, -5}}},
    };
    std::vector<FbxField> shapeFields = {
        {"Indexes", {std::vector<std::int32_t>{0, 77, -1}}},
        {"Vertices", {std::vector<double>{0, 5e-7, 3, 9, 9, 9, 9, 9, 9}}},
    };
    std::vector<FbxField> others = {};
    std::vector<FbxField> links = {};

    LoadedScene Load() const {
        std::vector<FbxField> objects = others;
        objects.push_back(SceneObject("Geometry", 1, "Face", "Mesh", meshFields));
        objects.push_back(SceneObject("Deformer", 2, "Blend", "BlendShape"));
        objects.push_back(SceneObject("Deformer", 3, "Slider", "BlendShapeChannel",
                                      {{"FullWeights", {std::vector<double>{100}}}}));
        objects.push_back(SceneObject("Geometry", 4, "Smile", "Shape", shapeFields));
        std::vector<FbxField> allLinks = {Link("OO", 2, 1), Link("OO", 3, 2), Link("OO", 4, 3)};
        allLinks.insert(allLinks.end(), links.begin(), links.end());
        return LoadedScene(SceneFields(objects, allLinks));
    }
};

/// The z of all normals of a shape: one for each point, or one for each corner.
std::vector<double> NormalLengthsAlongZ(const FbxShape& shape) {
    std::vector<double> lengths;
    for (const FbxVec4& normal : *shape.GetNormalsDirectArray()) lengths.push_back(normal.z);
    return lengths;
}

TEST(Fbx7Shapes, HaveAllPointsOfTheirBase) {
    const LoadedScene loaded = ShapeScene().Load();
    const auto* shape = loaded.Find<FbxShape>("Smile");
    ASSERT_NE(shape, nullptr);
    ASSERT_EQ(shape->GetControlPointsCount(), 6) << "bad indices add none";
    EXPECT_THAT(Numbers(shape->GetControlPointAt(0)), ElementsAre(0, 0, 3));
    EXPECT_THAT(Numbers(shape->GetControlPointAt(5)), ElementsAre(2, 1, 0));
    EXPECT_THAT(loaded.Find<FbxBlendShapeChannel>("Slider")->GetFullWeights(), ElementsAre(100));
}

TEST(Fbx7Shapes, MayHoldPositions) {
    ShapeScene scene;
    scene.shapeFields.push_back(
        Properties({{"P", {"LegacyStyle", "bool", "", "", 0}}, {"P", {"AbsoluteMode", "bool", "", "", 1}}}));
    scene.shapeFields[0] = {"Indexes", {std::vector<std::int32_t>{5}}};
    scene.shapeFields[1] = {"Vertices", {std::vector<double>{7, 8, 9}}};
    const LoadedScene loaded = scene.Load();
    EXPECT_THAT(Numbers(loaded.Find<FbxShape>("Smile")->GetControlPointAt(5)), ElementsAre(7, 8, 9));
}

TEST(Fbx7Shapes, KeepNormalsOfTheBaseWhereNothingMoves) {
    const auto normals = [](const char* mapping, std::vector<double> values,
                            std::vector<std::int32_t> indices) {
        return FbxField{"LayerElementNormal",
                        {0},
                        {{"Version", {101}},
                         {"MappingInformationType", {mapping}},
                         {"ReferenceInformationType", {indices.empty() ? "Direct" : "IndexToDirect"}},
                         {"Normals", {std::move(values)}},
                         {"NormalsIndex", {std::move(indices)}}}};
    };
    const FbxField layer = {
        "Layer", {0}, {{"LayerElement", {}, {{"Type", {"LayerElementNormal"}}, {"TypedIndex", {0}}}}}};
    // The base says that all normals lean by the same amount, which its polygons don't.
    const std::vector<double> lean = {0, 0.6, 0.8};
    std::vector<double> eight;
    for (int i = 0; i < 8; ++i) eight.insert(eight.end(), lean.begin(), lean.end());

    for (const bool isIndexed : {false, true}) {
        SCOPED_TRACE(isIndexed);
        ShapeScene scene;
        scene.meshFields.push_back(isIndexed
                                       ? normals("ByPolygonVertex", lean, std::vector<std::int32_t>(8, 0))
                                       : normals("ByPolygonVertex", eight, {}));
        scene.meshFields.push_back(layer);
        const LoadedScene loaded = scene.Load();
        const auto* shape = loaded.Find<FbxShape>("Smile");
        const std::vector<double> z = NormalLengthsAlongZ(*shape);
        ASSERT_EQ(z.size(), 8U);
        EXPECT_LT(z[0], 0.7) << "of the point that moves";
        EXPECT_NE(z[1], 0.8) << "of its neighbour";
        EXPECT_EQ(z[5], 0.8);
        EXPECT_EQ(z[6], 0.8);
    }
}

TEST(Fbx7Shapes, OffsetsOfNormalsAreApplied) {
    ShapeScene scene;
    scene.shapeFields.push_back({"Normals", {std::vector<double>{0, 1, 0, 0, 0, 0, 0, 0, 0}}});
    const LoadedScene loaded = scene.Load();
    const auto* shape = loaded.Find<FbxShape>("Smile");
    ASSERT_EQ(shape->GetNormalsDirectArray()->GetCount(), 6);
    const FbxVec4 normal = shape->GetNormalsDirectArray()->Get(0);
    EXPECT_NEAR(normal.y, std::sqrt(0.5), 1e-9);
    EXPECT_NEAR(normal.z, std::sqrt(0.5), 1e-9);
}

TEST(Fbx7Shapes, OldWeightsMoveToTheChannel) {
    for (const bool isInBothPlaces : {false, true}) {
        SCOPED_TRACE(isInBothPlaces);
        ShapeScene scene;
        scene.meshFields.push_back(Properties({{"P", {"Smile", "Shape", "", "A+U", 40.0}}}));
        scene.others = {SceneObject("AnimationStack", 10, "Take"), SceneObject("AnimationLayer", 11, "Layer"),
                        SceneObject("AnimationCurveNode", 12, "Weight", "",
                                    {Properties({{"P", {"d", "Compound", "", ""}},
                                                 {"P", {"d|Smile", "Number", "", "A", 40.0}}})}),
                        SceneObject("AnimationCurve", 13, "Keys")};
        scene.links = {Link("OO", 11, 10), Link("OO", 12, 11), Link("OP", 12, 1, "Smile"),
                       Link("OP", 13, 12, "d|Smile")};
        if (isInBothPlaces) scene.links.push_back(Link("OP", 12, 3, "DeformPercent"));
        const LoadedScene loaded = scene.Load();
        const FbxPropertyT<double> weight = loaded.Find<FbxBlendShapeChannel>("Slider")->DeformPercent();
        EXPECT_EQ(weight.Get(), 40);
        const auto* curveNode = FbxFindCurveNode(weight, *loaded.Find<FbxAnimLayer>("Layer"));
        ASSERT_NE(curveNode, nullptr);
        EXPECT_EQ(curveNode->GetCurve(0), loaded.Find<FbxAnimCurve>("Keys"));
        EXPECT_FALSE(loaded.Find<FbxMesh>("Face")->FindProperty("Smile").IsValid());
    }
}

TEST(Fbx7Shapes, MayShareTheirAnimationWithTheChannel) {
    ShapeScene scene;
    scene.meshFields.push_back(Properties({{"P", {"Smile", "Shape", "", "A+U", 40.0}}}));
    scene.others = {SceneObject("AnimationStack", 10, "Take"), SceneObject("AnimationLayer", 11, "Layer"),
                    SceneObject("AnimationCurveNode", 12, "Weight", "",
                                {Properties({{"P", {"d|DeformPercent", "Number", "", "A", 40.0}}})}),
                    SceneObject("AnimationCurve", 13, "Keys")};
    scene.links = {Link("OO", 11, 10), Link("OO", 12, 11), Link("OP", 12, 1, "Smile"),
                   Link("OP", 12, 3, "DeformPercent"), Link("OP", 13, 12, "d|DeformPercent")};
    const LoadedScene loaded = scene.Load();
    const FbxPropertyT<double> weight = loaded.Find<FbxBlendShapeChannel>("Slider")->DeformPercent();
    const auto* curveNode = FbxFindCurveNode(weight, *loaded.Find<FbxAnimLayer>("Layer"));
    ASSERT_NE(curveNode, nullptr);
    EXPECT_EQ(curveNode->GetCurve(0), loaded.Find<FbxAnimCurve>("Keys"));
}

TEST(Fbx7Shapes, NamedLikeAPropertyOfTheClassLeaveIt) {
    std::vector<FbxField> objects = {SceneObject("Geometry", 1, "Face", "Mesh"),
                                     SceneObject("Deformer", 2, "Blend", "BlendShape"),
                                     SceneObject("Deformer", 3, "Slider", "BlendShapeChannel"),
                                     SceneObject("Geometry", 4, "Color", "Shape")};
    const LoadedScene loaded(SceneFields(objects, {Link("OO", 2, 1), Link("OO", 3, 2), Link("OO", 4, 3)}));
    EXPECT_TRUE(loaded.Find<FbxMesh>("Face")->FindProperty("Color").IsValid());
}

}  // namespace
}  // namespace fbxkit
