#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/deformation/blend_shape.h"
#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/object/selection_node.h"
#include "tests/fbx7/mesh_fields.h"

namespace fbxkit {
namespace {

using test::Doubles;
using test::FbxField;
using test::Ints;
using test::LoadedMesh;
using test::LoadedScene;
using test::SceneFields;
using test::SceneObject;
using testing::ElementsAre;
using testing::SizeIs;

Doubles Components(const FbxVec4& v) {
    return {v.x, v.y, v.z, v.w};
}

TEST(Fbx7Mesh, HasItsPointsPolygonsAndEdgesInEveryEncoding) {
    for (const test::FbxWriteOptions& options : test::kEveryFbxEncoding) {
        SCOPED_TRACE(options.name);
        const LoadedMesh loaded({{"Vertices", {Doubles{0, 0, 0, 1, 0, 0, 1, 1, 0, 0, 1, 0.5, 9, 9}}}},
                                options);
        ASSERT_TRUE(loaded.isRead && loaded.mesh) << loaded.Message();
        EXPECT_EQ(loaded.Message(), "");
        const FbxMesh& mesh = *loaded.mesh;
        ASSERT_EQ(mesh.GetControlPointsCount(), 4) << "two coordinates are no point";
        EXPECT_THAT(Components(mesh.GetControlPointAt(3)), ElementsAre(0, 1, 0.5, 0));
        EXPECT_THAT(mesh.GetPolygonStarts(), ElementsAre(0, 3, 6));
        EXPECT_THAT(mesh.GetPolygonVertices(), ElementsAre(0, 1, 2, 2, 3, 0));
        EXPECT_THAT(mesh.GetMeshEdges(), ElementsAre(0, 1, 2, 3, 4));
        EXPECT_EQ(mesh.GetLayerCount(), 1);
    }
}

std::span<const double> NumbersOf(const FbxLayerDataArray& values) {
    const std::span<const FbxVec4> vectors = values.View<FbxVec4>();
    return {reinterpret_cast<const double*>(vectors.data()), 4 * vectors.size()};
}

/// A mesh so large that several threads unpack its arrays, with a normal for each point.
test::FbxField LargeMesh(int id) {
    constexpr int kPointCount = 150'000;
    Doubles points, normals;
    Ints corners;
    for (int i = 0; i < 3 * kPointCount; ++i) {
        points.push_back(i * id % 1009);
        normals.push_back(i * id % 1013);
    }
    for (int i = 0; i < kPointCount; ++i) corners.push_back(i % 3 == 2 ? ~i : i);
    return SceneObject(
        "Geometry", id, "Part_" + std::to_string(id), "Mesh",
        {{"Vertices", {points}},
         {"PolygonVertexIndex", {corners}},
         {"LayerElementNormal",
          {0},
          {{"MappingInformationType", {"ByVertice"}},
           {"ReferenceInformationType", {"Direct"}},
           {"Normals", {normals}}}},
         {"Layer", {0}, {{"LayerElement", {}, {{"Type", {"LayerElementNormal"}}, {"TypedIndex", {0}}}}}}});
}

TEST(Fbx7Mesh, LargeOnesAreReadAheadAndLoseOnlyWhatIsDamaged) {
    const std::vector<test::FbxField> fields = SceneFields({LargeMesh(1), LargeMesh(2), LargeMesh(3)});
    const LoadedScene plain(fields, {.deflatesArrays = false});
    std::vector<std::byte> packed = test::WriteFbxFile(fields);
    constexpr std::string_view kName = "\aNormals";
    const char* const text = reinterpret_cast<const char*>(packed.data());
    const std::size_t lastNormals = std::string_view(text, packed.size()).rfind(kName);
    packed.at(lastNormals + 1000) ^= std::byte{0x55};
    const LoadedScene loaded(std::move(packed));

    ASSERT_TRUE(plain.isRead && loaded.isRead);
    EXPECT_EQ(loaded.Message(), "[LayerElement] Bad number of elements in array (Normals)");
    for (const char* name : {"Part_1", "Part_2", "Part_3"}) {
        SCOPED_TRACE(name);
        FbxMesh& expected = *plain.Find<FbxMesh>(name);
        FbxMesh& mesh = *loaded.Find<FbxMesh>(name);
        EXPECT_TRUE(std::ranges::equal(NumbersOf(mesh.GetControlPointArray()),
                                       NumbersOf(expected.GetControlPointArray())));
        EXPECT_TRUE(std::ranges::equal(mesh.GetPolygonVertices(), expected.GetPolygonVertices()));
        const auto& normals = *mesh.GetLayer(0)->GetNormals()->directArray;
        const auto& expectedNormals = *expected.GetLayer(0)->GetNormals()->directArray;
        const bool isDamaged = name == std::string_view("Part_3");
        EXPECT_EQ(expectedNormals.GetCount(), 150'000);
        EXPECT_TRUE(isDamaged ? normals.IsEmpty()
                              : std::ranges::equal(NumbersOf(normals), NumbersOf(expectedNormals)));
    }
}

TEST(Fbx7Mesh, IsTooLargeRatherThanDamagedWhenArraysUnpackIntoVeryMuch) {
    Doubles points;
    for (int i = 0; i < 30'000; ++i) points.push_back(std::sin(i));
    std::vector<std::byte> bytes = test::WriteFbxFile(SceneFields({SceneObject(
        "Geometry", 1, "Part", "Mesh", {{"Vertices", {points}}, {"PolygonVertexIndex", {Ints{0, 1, -3}}}})}));
    constexpr std::string_view kBeforeCount = "Verticesd";
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    const std::uint32_t count = 25'000'000;  // which zeros could have in as many bytes
    std::memcpy(bytes.data() + text.find(kBeforeCount) + kBeforeCount.size(), &count, sizeof count);
    const LoadedScene loaded(std::move(bytes));
    EXPECT_TRUE(loaded.isRead);
    EXPECT_EQ(loaded.manager->GetService<FbxLoadBudget>().GetMissingContent(),
              "The scene is too large: parts of surfaces are missing");
}

TEST(Fbx7Mesh, CornersThatArePackedAThousandfoldCostTheLoadSomething) {
    Ints corners;
    while (corners.size() < 60'000) corners.insert(corners.end(), {0, 1, ~2});
    const std::vector<FbxField> fields = {{"PolygonVertexIndex", {corners}}};
    EXPECT_EQ(LoadedMesh(fields).mesh->CountPolygons(), 20'000);
    EXPECT_EQ(LoadedMesh(fields, {.deflatesArrays = false}, test::SpendReserve).mesh->CountPolygons(),
              20'000);
    const std::vector<FbxField> padded = {fields[0], {"Padding", {std::string(corners.size(), ' ')}}};
    EXPECT_EQ(LoadedMesh(padded, {}, test::SpendReserve).mesh->CountPolygons(), 20'000)
        << "honest grids are packed to a byte for each corner";
    const LoadedMesh loaded(fields, {}, test::SpendReserve);
    EXPECT_EQ(loaded.mesh->CountPolygons(), 0);
    EXPECT_EQ(loaded.importer->GetMissingContent(), "The scene is too large: polygons are missing");
}

TEST(Fbx7Mesh, KeepsBadCornersAndTellsTheHost) {
    for (const int corner : {4, ~4, -2147483647 - 1}) {
        SCOPED_TRACE(corner);
        const std::vector<test::FbxField> fields = {{"PolygonVertexIndex", {Ints{0, 1, corner, 2, 3, ~0}}}};
        const LoadedMesh strict(fields);
        EXPECT_TRUE(strict.isRead);
        ASSERT_NE(strict.mesh, nullptr);
        EXPECT_EQ(strict.mesh->GetPolygonVertexCount(), 6);
        EXPECT_EQ(strict.Status().GetCode(), kStatusIndexOutOfRange);
        EXPECT_EQ(strict.Message(),
                  "[Mesh] Bad value in array (PolygonVertexIndex) would cause an out of bounds access");

        const LoadedMesh relaxed(fields, {}, test::RelaxChecks);
        EXPECT_EQ(relaxed.Message(), "");
    }
}

TEST(Fbx7Mesh, BadEdgesCostOnlyThemselves) {
    const LoadedMesh loaded({{"Edges", {Ints{1, 6, 5, -1}}},
                             {"LayerElementUV", {0}, {{"MappingInformationType", {"ByPolygonVertex"}}}},
                             {"Layer", {0}, {{"LayerElement", {}, {{"Type", {"LayerElementUV"}}}}}}});
    ASSERT_NE(loaded.mesh, nullptr);
    EXPECT_THAT(loaded.mesh->GetMeshEdges(), ElementsAre(1, 0, 5, 0));
    EXPECT_EQ(loaded.Message(), "[Mesh] Bad value in array (Edges) would cause an out of bounds access");
    EXPECT_NE(loaded.mesh->GetUVSetElement(), nullptr);
}

TEST(Fbx7Mesh, SubdivisionNeedsItsFirstField) {
    const std::vector<test::FbxField> others = {{"RenderDivisionLevels", {3}}, {"PreserveBorders", {1}}};
    EXPECT_EQ(LoadedMesh(others).mesh->GetSubdivisionSettings().renderDivisionLevels, 0);
    std::vector<test::FbxField> all = others;
    all.push_back({"Smoothness", {2}});
    all.push_back({"PreviewDivisionLevels", {-5}});
    const LoadedMesh loaded(all);
    const FbxSubdivisionSettings& settings = loaded.mesh->GetSubdivisionSettings();
    EXPECT_EQ(settings.smoothness, 2);
    EXPECT_EQ(settings.previewDivisionLevels, 0);
    EXPECT_EQ(settings.renderDivisionLevels, 3);
    EXPECT_TRUE(settings.preserveBorders);
    EXPECT_FALSE(settings.preserveHardEdges);
}

TEST(Fbx7Mesh, CanHaveItsSkinInside) {
    const Doubles shifted = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 5, 0, 0, 1};
    const Doubles doubled = {2, 0, 0, 0, 0, 2, 0, 0, 0, 0, 2, 0, 0, 0, 0, 1};
    const LoadedMesh loaded({{"Link",
                              {"Model::Hip"},
                              {{"Mode", {"total1"}},
                               {"Indexes", {0, 3, 1}},
                               {"Weights", {0.5, 1.0}},
                               {"Transform", {shifted}},
                               {"TransformLink", {doubled}}}},
                             {"Link", {"Model::Knee"}, {{"Indexes", {2}}, {"Weights", {1.0}}}}});
    ASSERT_NE(loaded.mesh, nullptr);
    ASSERT_EQ(loaded.mesh->GetDeformerCount(FbxDeformerType::kSkin), 1);
    const auto* skin = static_cast<FbxSkin*>(loaded.mesh->GetDeformer(0));
    ASSERT_EQ(skin->GetClusterCount(), 2);
    const FbxCluster& cluster = *skin->GetCluster(0);
    EXPECT_EQ(cluster.GetLinkName(), "Model::Hip");
    EXPECT_EQ(cluster.GetMode(), FbxClusterMode::kTotalOne);
    EXPECT_THAT(cluster.GetIndexes(), ElementsAre(0, 3, 1));
    EXPECT_THAT(cluster.GetWeights(), ElementsAre(0.5, 1, 0));
    EXPECT_DOUBLE_EQ(cluster.GetTransform().GetTranslation().x, 10) << "the link's transform comes second";
    EXPECT_EQ(skin->GetCluster(1)->GetMode(), FbxClusterMode::kNormalize);
}

TEST(Fbx7Mesh, CanHaveItsBlendShapesInside) {
    const auto shape = [](const char* name, Ints indices, Doubles vertices) {
        return test::FbxField{"Shape", {name}, {{"Indexes", {indices}}, {"Vertices", {vertices}}}};
    };
    const LoadedMesh loaded({shape("Shape::Smile.Left", {1, 3}, {0, 1, 0, 0, 2, 0}),
                             shape("Shape::Smile.Right", {2}, {1, 1, 1, 7, 7, 7})});
    ASSERT_NE(loaded.mesh, nullptr);
    ASSERT_EQ(loaded.mesh->GetDeformerCount(), 1);
    const auto* blendShape = static_cast<FbxBlendShape*>(loaded.mesh->GetDeformer(0));
    EXPECT_STREQ(blendShape->GetName(), "Smile");
    ASSERT_EQ(blendShape->GetChannelCount(), 2);
    EXPECT_STREQ(blendShape->GetChannel(0)->GetName(), "Left");
    EXPECT_STREQ(blendShape->GetChannel(1)->GetName(), "Right");
    const FbxShape& left = *blendShape->GetChannel(0)->GetTargetShape(0);
    EXPECT_THAT(left.GetControlPointIndices(), ElementsAre(1, 3));
    EXPECT_THAT(Components(left.GetControlPointAt(1)), ElementsAre(1, 1, 0, 0))
        << "the mesh has it at (1, 0, 0)";
    EXPECT_EQ(blendShape->GetChannel(1)->GetTargetShape(0)->GetControlPointsCount(), 4);
    EXPECT_EQ(loaded.Message(), "[Shape] Bad number of elements in array (Control Points)");

    const LoadedMesh unwanted({shape("Shape::Blink", {1}, {0, 1, 0})}, {}, [](FbxIOSettings& settings) {
        settings.WriteBool("Import|AdvOptGrp|FileFormat|Fbx|Shape", false);
    });
    EXPECT_EQ(unwanted.mesh->GetDeformerCount(), 0);
}

TEST(Fbx7SelectionNode, KnowsWhatIsSelected) {
    const LoadedScene loaded(SceneFields(
        {SceneObject("SelectionNode", 1, "Some", "",
                     {{"IsTheNodeInSet", {1}}, {"VertexIndexArray", {4, 2}}, {"PolygonIndexArray", {7}}})}));
    const auto* node = loaded.Find<FbxSelectionNode>("Some");
    ASSERT_NE(node, nullptr) << loaded.Message();
    EXPECT_TRUE(node->isTheNodeInSet);
    EXPECT_THAT(node->vertexIndices, ElementsAre(4, 2));
    EXPECT_THAT(node->edgeIndices, SizeIs(0));
    EXPECT_THAT(node->polygonIndices, ElementsAre(7));
}

}  // namespace
}  // namespace fbxkit
