#include <gmock/gmock.h>

#include "fbxkit/geometry/mesh.h"
#include "tests/geometry/meshes.h"

namespace fbxkit::test {
namespace {

using ::testing::Each;
using ::testing::ElementsAre;

class MeshTopology : public GeometryTest {};

/// The lists as vectors, which gtest prints and compares best.
std::vector<std::vector<int>> Lists(const FbxIndexLists& lists) {
    std::vector<std::vector<int>> result;
    for (int i = 0; i < lists.Count(); ++i) result.push_back(Ints(lists.ListAt(i)));
    return result;
}

// Edges

TEST_F(MeshTopology, FindsTheEdgesOfAClosedMesh) {
    FbxMesh& cube = MakeCube();
    const FbxEdgeAdjacency adjacency = cube.ComputeEdgeAdjacency();
    EXPECT_EQ(cube.GetMeshEdgeCount(), 12);
    for (const auto& polygons : Lists(adjacency.polygonsOfEdges)) EXPECT_EQ(polygons.size(), 2u);
    std::vector<int> uses(12);
    for (const auto& edges : Lists(adjacency.edgesOfPolygons)) {
        EXPECT_EQ(edges.size(), 4u);
        for (const int edge : edges) ++uses.at(edge);
    }
    EXPECT_THAT(uses, Each(2));
}

TEST_F(MeshTopology, FindsTheEdgesOfAnOpenMesh) {
    FbxMesh& strip = MakeStrip();
    const FbxEdgeAdjacency adjacency = strip.ComputeEdgeAdjacency();
    // The side from 4 to 1 is the second polygon's last one and the first polygon's second.
    EXPECT_EQ(Ints(strip.GetMeshEdges()), (std::vector{0, 1, 2, 3, 4, 5, 6}));
    EXPECT_THAT(Lists(adjacency.polygonsOfEdges),
                ElementsAre(ElementsAre(0), ElementsAre(0, 1), ElementsAre(0), ElementsAre(0), ElementsAre(1),
                            ElementsAre(1), ElementsAre(1)));
    EXPECT_THAT(Lists(adjacency.edgesOfPolygons),
                ElementsAre(ElementsAre(0, 1, 2, 3), ElementsAre(4, 5, 6, 1)));
    int start = 0, end = 0;
    strip.GetMeshEdgeVertices(3, start, end);
    EXPECT_THAT((std::vector{start, end}), ElementsAre(3, 0));
}

TEST_F(MeshTopology, LeavesOutSidesThatJoinNoTwoPoints) {
    FbxMesh& mesh = MakeMesh({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}}, {0, 1, 1, ~2, 0, 7, ~1, ~0});
    mesh.BuildMeshEdgeArray();
    EXPECT_EQ(Ints(mesh.GetMeshEdges()), (std::vector{0, 2, 3}));
}

TEST_F(MeshTopology, TakesEdgesFromFiles) {
    FbxMesh& strip = MakeStrip();
    EXPECT_TRUE(strip.SetMeshEdges({7, 1}));
    const FbxEdgeAdjacency adjacency = strip.ComputeEdgeAdjacency();
    // Both edges join the points 1 and 4; the first one counts.
    EXPECT_THAT(Lists(adjacency.polygonsOfEdges), ElementsAre(ElementsAre(0, 1), ElementsAre()));
    EXPECT_THAT(Lists(adjacency.edgesOfPolygons), ElementsAre(ElementsAre(0), ElementsAre(0)));

    EXPECT_FALSE(strip.SetMeshEdges({3, 8, -1}));
    EXPECT_EQ(Ints(strip.GetMeshEdges()), (std::vector{3, 0, 0}));
    strip.SetPolygonsInFileOrder({});
    for (const int edge : {-1, 0, 3}) {
        int start = 0, end = 0;
        strip.GetMeshEdgeVertices(edge, start, end);
        EXPECT_THAT((std::vector{start, end}), ElementsAre(-1, -1));
    }
    EXPECT_THAT(Lists(strip.ComputeEdgeAdjacency().polygonsOfEdges), Each(ElementsAre()));
}

TEST_F(MeshTopology, ListsTheCornersOfEachControlPoint) {
    const FbxControlPointPolygonVertexLists lists(
        MakeMesh({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {5, 5, 5}}, {0, 1, ~2, 2, 1, ~9}));
    EXPECT_THAT(Lists(lists),
                ElementsAre(ElementsAre(0), ElementsAre(1, 4), ElementsAre(2, 3), ElementsAre()));
    EXPECT_TRUE(lists.ListAt(4).empty());
    EXPECT_TRUE(lists.ListAt(-1).empty());

    FbxControlPointPolygonVertexLists filled;
    filled.Resize(3);
    for (const auto& [list, item] : {std::pair{2, 5}, {0, 7}, {0, 1}, {2, 4}}) filled.Append(list, item);
    EXPECT_THAT(Lists(filled), ElementsAre(ElementsAre(7, 1), ElementsAre(), ElementsAre(5, 4)));
}

// Normals

void ExpectNormal(const FbxVec4& actual, const FbxVec4& expected) {
    constexpr double tolerance = 1e-12;
    EXPECT_NEAR(actual.x, expected.x, tolerance);
    EXPECT_NEAR(actual.y, expected.y, tolerance);
    EXPECT_NEAR(actual.z, expected.z, tolerance);
    EXPECT_EQ(actual.w, 0);
}

TEST_F(MeshTopology, GivesACubeFlatNormals) {
    FbxMesh& cube = MakeCube();
    ASSERT_TRUE(cube.GenerateNormals());
    const FbxVec4 sides[] = {{0, 0, -1, 0}, {0, 0, 1, 0},  {0, -1, 0, 0},
                             {0, 1, 0, 0},  {-1, 0, 0, 0}, {1, 0, 0, 0}};
    for (int corner = 0; corner < 24; ++corner) {
        FbxVec4 normal;
        EXPECT_TRUE(cube.CornerNormalAt(corner / 4, corner % 4, normal));
        ExpectNormal(normal, sides[corner / 4]);
    }
    EXPECT_FALSE(cube.GenerateNormals()) << "it has normals already";
    EXPECT_TRUE(cube.GenerateNormals(true, false, true));
    ExpectNormal(cube.GetNormalsDirectArray()->Get(0), {0, 0, 1, 0});
}

TEST_F(MeshTopology, GivesASphereSmoothNormals) {
    FbxMesh& sphere = MakeSphere(32, 16);
    ASSERT_TRUE(sphere.GenerateNormals(false, true));
    double least = 1;
    for (int i = 0; i < sphere.GetControlPointsCount(); ++i) {
        const FbxVec4 normal = sphere.GetNormalsDirectArray()->Get(i);
        EXPECT_NEAR(normal.Length3(), 1, 1e-12);
        least = std::min(least, normal.Dot3(sphere.GetControlPointAt(i)));
    }
    EXPECT_GT(least, std::cos(3 * kRadiansPerDegree));
}

TEST_F(MeshTopology, GivesBadPolygonsZeroNormals) {
    FbxMesh& mesh = MakeMesh({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}}, {0, 1, ~2, 0, 1, ~3, 0, ~1});
    for (const bool byControlPoint : {false, true}) {
        ASSERT_TRUE(mesh.GenerateNormals(true, byControlPoint));
        ExpectNormal(mesh.GetNormalsDirectArray()->Get(0), {0, 0, 1, 0});
    }
    mesh.GenerateNormals(true);
    for (int corner = 3; corner < 8; ++corner) ExpectNormal(mesh.GetNormalsDirectArray()->Get(corner), {});
    EXPECT_FALSE(FbxMesh::Create(manager.get(), "")->GenerateNormals());
}

TEST_F(MeshTopology, SmoothsNormalsWhereAnotherMeshIsSmooth) {
    FbxMesh& flat = MakeCube();
    FbxMesh& other = MakeCube();
    flat.GenerateNormals();
    other.GenerateNormals();
    // At control point 0 three corners meet: 0, 8 and 16. In the other mesh the first two are smooth.
    other.GetNormalsDirectArray()->Edit<FbxVec4>()[8] = other.GetNormalsDirectArray()->Get(0);
    ASSERT_TRUE(flat.AlignNormalsWithMesh(other));
    const double half = std::sqrt(0.5);
    ExpectNormal(flat.GetNormalsDirectArray()->Get(0), {0, -half, -half, 0});
    ExpectNormal(flat.GetNormalsDirectArray()->Get(8), {0, -half, -half, 0});
    ExpectNormal(flat.GetNormalsDirectArray()->Get(16), {-1, 0, 0, 0});
    EXPECT_FALSE(flat.AlignNormalsWithMesh(MakeStrip()));
    other.GetNormalElement()->mappingMode = FbxMappingMode::kByPolygon;
    EXPECT_FALSE(flat.AlignNormalsWithMesh(other));
}

}  // namespace
}  // namespace fbxkit::test
