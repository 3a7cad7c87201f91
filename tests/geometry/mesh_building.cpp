#include <gmock/gmock.h>

#include <limits>

#include "fbxkit/geometry/mesh.h"
#include "tests/geometry/meshes.h"

namespace fbxkit::test {
namespace {

using ::testing::ElementsAre;

class MeshBuilding : public GeometryTest {
protected:
    FbxMesh& mesh = *FbxMesh::Create(manager.get(), "Mesh");
};

TEST_F(MeshBuilding, TakesPolygonsInTheOrderOfFiles) {
    struct Case {
        std::vector<std::int32_t> file;
        std::vector<int> corners;
        std::vector<int> starts;
    };
    const Case cases[] = {
        {{}, {}, {0}},
        {{0, 1, ~2, 2, 1, 0, ~3}, {0, 1, 2, 2, 1, 0, 3}, {0, 3, 7}},
        {{0, 1, ~2, 3, 4}, {0, 1, 2, 3, 4}, {0, 3, 5}},  // the last polygon has no end
        {{~0, ~0}, {0, 0}, {0, 1, 2}},
    };
    for (const Case& c : cases) {
        mesh.SetPolygonsInFileOrder(Vector<std::int32_t>(c.file.begin(), c.file.end()));
        EXPECT_EQ(Ints(mesh.GetPolygonVertices()), c.corners);
        EXPECT_EQ(Ints(mesh.GetPolygonStarts()), c.starts);
        EXPECT_EQ(mesh.CountPolygons(), static_cast<int>(c.starts.size()) - 1);
    }
    EXPECT_EQ(mesh.GetLayerCount(), 1);
}

TEST_F(MeshBuilding, TellsWhetherCornersNameControlPoints) {
    mesh.InitControlPoints(3);
    EXPECT_TRUE(mesh.SetPolygonsInFileOrder({0, 1, ~2}));
    EXPECT_FALSE(mesh.SetPolygonsInFileOrder({0, 1, ~3}));
    EXPECT_FALSE(mesh.SetPolygonsInFileOrder({0, 1, std::numeric_limits<std::int32_t>::min()}));
    EXPECT_TRUE(mesh.SetPolygonsInFileOrder({}));
}

TEST_F(MeshBuilding, BuildsPolygonsOneByOne) {
    mesh.AddPolygon(9);  // there is no polygon yet
    mesh.BeginPolygon(2);
    for (const int corner : {0, 1, 2}) mesh.AddPolygon(corner, corner + 10);
    mesh.EndPolygon();
    mesh.BeginPolygon(0, 4, 7);
    mesh.AddPolygon(3);
    mesh.AddPolygon(4, 14);

    EXPECT_EQ(mesh.PolygonSizeAt(0), 3);
    EXPECT_EQ(mesh.PolygonVertexAt(1, 1), 4);
    EXPECT_EQ(mesh.GetPolygonVertexStart(1), 3);
    EXPECT_EQ(mesh.GetPolygonGroup(0), -1);
    EXPECT_EQ(mesh.GetPolygonGroup(1), 7);
    for (const int outside : {-1, 2}) {
        EXPECT_EQ(mesh.PolygonSizeAt(outside), -1);
        EXPECT_EQ(mesh.PolygonVertexAt(outside, 0), -1);
        EXPECT_EQ(mesh.PolygonVertexAt(1, outside), -1);
        EXPECT_EQ(mesh.GetPolygonVertexStart(outside), -1);
        EXPECT_EQ(mesh.GetPolygonGroup(outside), -1);
    }
    EXPECT_THAT(*mesh.GetMaterialIndices(), ElementsAre(2, 0));
    EXPECT_EQ(mesh.GetMaterialElement()->mappingMode, FbxMappingMode::kByPolygon);
    EXPECT_EQ(mesh.GetLayer(0)->GetChannelTextures(FbxLayerElement::kDiffuse), nullptr)
        << "the first polygon had no texture";
    EXPECT_THAT(mesh.GetUVSetElement()->indexArray, ElementsAre(10, 11, 12, 0, 14));
}

TEST_F(MeshBuilding, RecognisesTriangleMeshesAndBadPolygons) {
    struct Case {
        Vector<std::int32_t> file;
        bool isTriangleMesh;
        bool isBad;
    };
    const Case cases[] = {
        {{}, true, false},
        {{0, 1, ~2, 3, 4, ~5}, true, false},
        {{0, 1, ~2, 3, 4, 6, ~5}, false, false},
        {{0, 1, 2, ~3, 4, ~5}, false, true},  // as many corners as two triangles
        {{0, 1, ~1}, true, true},
        {{0, 1, 2, 0, ~3}, false, false},  // around a hole, polygons come back to a point
        {{0, 1, 2, ~2, 0, 0, 1, ~2, 0, 1, 2, ~0}, false, false},  // triangles stored as quads
        {{0, 1, 1, ~0}, false, true},
        {{0, 1, 1, 2, 0, ~3}, false, false},
    };
    for (const Case& c : cases) {
        mesh.SetPolygonsInFileOrder(Vector<std::int32_t>(c.file));
        EXPECT_EQ(mesh.IsTriangleMesh(), c.isTriangleMesh) << testing::PrintToString(c.file);
        EXPECT_EQ(mesh.HasBadPolygons(), c.isBad) << testing::PrintToString(c.file);
    }
    mesh.SetUniformPolygons({0, 1, -1}, 3);
    EXPECT_FALSE(mesh.HasBadPolygons());
    mesh.SetUniformPolygons({0, -1, 1}, 3);
    EXPECT_TRUE(mesh.HasBadPolygons());
}

TEST_F(MeshBuilding, RefusesStartsThatDontFitTheCorners) {
    FbxPolygonArray polygons;
    EXPECT_TRUE(polygons.Assign({5, 6, 7, 8}, {0, 3, 4}));
    EXPECT_EQ(Ints(polygons.GetPolygon(1)), std::vector{8});
    for (const Vector<std::int32_t>& starts :
         {Vector<std::int32_t>{}, {1, 4}, {0, 3}, {0, 5, 4}, {0, 3, 2, 4}, {-1, 4}}) {
        EXPECT_FALSE(polygons.Assign({5, 6, 7, 8}, Vector<std::int32_t>(starts)));
        EXPECT_EQ(polygons.GetCount(), 0);
    }
}

TEST_F(MeshBuilding, PreparesTheElementsOfOlderFormats) {
    constexpr int kDiffuse = FbxLayerElement::kDiffuse;
    mesh.InitControlPoints(5);
    mesh.SetUniformPolygons({0, 1, 2, 2, 3, 4}, 3);

    mesh.InitMaterialIndices(FbxMappingMode::kByPolygon);
    EXPECT_THAT(*mesh.GetMaterialIndices(), ElementsAre(0, 0));
    mesh.InitMaterialIndices(FbxMappingMode::kByControlPoint);
    EXPECT_EQ(mesh.GetMaterialIndices()->GetCount(), 5);
    mesh.InitTextureIndices(FbxMappingMode::kAllSame, kDiffuse);
    EXPECT_THAT(mesh.GetLayer(0)->GetChannelTextures(kDiffuse)->indexArray, ElementsAre(0));

    mesh.InitTextureUV(FbxMappingMode::kByPolygonVertex, kDiffuse);
    mesh.InitTextureUVCount(6, kDiffuse);
    EXPECT_EQ(mesh.GetTextureUVCount(kDiffuse), 6);
    EXPECT_EQ(mesh.GetTextureUVCount(FbxLayerElement::kBump), 0);
    EXPECT_EQ(mesh.GetUVSetElement()->referenceMode, FbxReferenceMode::kIndexToDirect);
    mesh.InitTextureUV(FbxMappingMode::kByPolygon, kDiffuse);
    EXPECT_EQ(mesh.GetTextureUVCount(kDiffuse), 0);
    EXPECT_EQ(mesh.GetUVSetElement()->mappingMode, FbxMappingMode::kNone);
    mesh.InitTextureUVCount(1, 31);  // no channel

    mesh.InitNormals(6);
    EXPECT_EQ(mesh.GetNormalElement()->mappingMode, FbxMappingMode::kByPolygonVertex);
    mesh.InitNormals();
    EXPECT_EQ(mesh.GetNormalElement()->mappingMode, FbxMappingMode::kByControlPoint);
    EXPECT_EQ(mesh.GetNormalsDirectArray()->GetCount(), 5);
}

TEST_F(MeshBuilding, CopiesEverythingOrAllButPolygons) {
    FbxMesh& strip = MakeStrip();
    strip.GenerateNormals();
    strip.BuildMeshEdgeArray();
    strip.SetSubdivisionSettings({.previewDivisionLevels = -2, .renderDivisionLevels = 3});
    strip.SetPolygonGroup(1, 8);

    mesh.Copy(strip);
    EXPECT_STREQ(mesh.GetName(), "Mesh");
    EXPECT_EQ(Ints(mesh.GetPolygonStarts()), Ints(strip.GetPolygonStarts()));
    EXPECT_EQ(mesh.GetPolygonGroup(1), 8);
    EXPECT_EQ(mesh.GetMeshEdgeCount(), 7);
    EXPECT_EQ(mesh.GetNormalsDirectArray()->GetCount(), 8);
    EXPECT_EQ(mesh.GetSubdivisionSettings().previewDivisionLevels, 0);
    EXPECT_EQ(mesh.GetSubdivisionSettings().renderDivisionLevels, 3);
}

TEST_F(MeshBuilding, KeepsTheBoxAroundItsPoints) {
    mesh.SetControlPointAt({1, -2, 3, 0}, 0);
    mesh.SetControlPointAt({-1, 5, 4, 0}, 2);
    mesh.SetControlPointAt({9, 9, 9, 0}, -1);
    EXPECT_EQ(mesh.GetControlPointsCount(), 3);
    EXPECT_EQ(mesh.GetControlPointAt(3).x, 0);
    mesh.UpdateBoundingBoxProperties();
    EXPECT_EQ(FbxVec3CompareWithin(mesh.BBoxMin().Get(), {-1, -2, 0}, 0), 0);
    EXPECT_EQ(FbxVec3CompareWithin(mesh.BBoxMax().Get(), {1, 5, 4}, 0), 0);
    mesh.SetControlPointAt({NAN, -2, 3, 0}, 0);
    mesh.UpdateBoundingBoxProperties();
    EXPECT_EQ(mesh.BBoxMin().Get().x, -1) << "of the other points";
    mesh.InitControlPoints(0);
    mesh.UpdateBoundingBoxProperties();
    EXPECT_EQ(FbxVec3CompareWithin(mesh.BBoxMax().Get(), {}, 0), 0);
}

}  // namespace
}  // namespace fbxkit::test
