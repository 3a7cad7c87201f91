#include "fbxkit/triangulation/topology_mesh.h"

#include <gtest/gtest.h>

#include <array>
#include <vector>

namespace fbxkit {
namespace {

std::array<int, 3> Corners(const FbxTopoMesh& mesh, int face) {
    const FbxTopoEdge& first = mesh.Edge(mesh.Face(face).edge);
    const FbxTopoEdge& second = mesh.Edge(first.next);
    return {first.origin, second.origin, mesh.Edge(second.next).origin};
}

std::vector<std::array<int, 3>> Faces(const FbxTopoMesh& mesh) {
    std::vector<std::array<int, 3>> faces;
    for (int face = mesh.FirstFace(); face != FbxTopoMesh::kNone; face = mesh.Face(face).next)
        faces.push_back(Corners(mesh, face));
    return faces;
}

std::vector<int> Neighbours(const FbxTopoMesh& mesh, int vertex) {
    std::vector<int> neighbours;
    for (FbxTopoRingIterator ring(mesh, vertex); ring.Current() != FbxTopoMesh::kNone; ring.Next())
        neighbours.push_back(mesh.Destination(ring.Current()));
    return neighbours;
}

TEST(TopologyMesh, FansAFaceAroundAVertexInOrder) {
    FbxTopoMesh mesh;
    mesh.Reset(4);
    mesh.SplitFaceAtVertex(mesh.AddTriangle(0, 1, 2), 3);
    EXPECT_EQ(Faces(mesh), (std::vector<std::array<int, 3>>{{0, 1, 3}, {1, 2, 3}, {2, 0, 3}}));
    EXPECT_EQ(Neighbours(mesh, 3), (std::vector{0, 1, 2}));
}

TEST(TopologyMesh, JoinsTrianglesAndFlipsTheirDiagonalOnce) {
    FbxTopoMesh mesh;
    mesh.Reset(4);
    mesh.AddTriangle(0, 1, 2);
    mesh.AddTriangle(2, 1, 3);
    EXPECT_EQ(Neighbours(mesh, 1), (std::vector{2, 3})) << "an edge on the border leaves one end only";
    EXPECT_EQ(mesh.FindEdge(1, 0), FbxTopoMesh::kNone);

    EXPECT_TRUE(mesh.FlipEdge(mesh.FindEdge(1, 2)));
    EXPECT_EQ(Faces(mesh), (std::vector<std::array<int, 3>>{{0, 3, 2}, {3, 0, 1}}));

    mesh.Reset(4);
    mesh.SplitFaceAtVertex(mesh.AddTriangle(0, 1, 2), 3);
    const auto before = Faces(mesh);
    EXPECT_FALSE(mesh.FlipEdge(mesh.FindEdge(3, 0))) << "1 and 2 are joined already";
    EXPECT_EQ(Faces(mesh), before);
}

TEST(TopologyMesh, MergesFacesAndCutsThemAnew) {
    FbxTopoMesh mesh;
    mesh.Reset(5);
    const int face = mesh.AddTriangle(0, 1, 4);
    mesh.AddTriangle(1, 2, 4);
    mesh.AddTriangle(2, 3, 4);
    EXPECT_FALSE(mesh.RemoveEdge(mesh.FindEdge(0, 1))) << "nothing lies beyond";
    EXPECT_TRUE(mesh.RemoveEdge(mesh.FindEdge(1, 4)));
    EXPECT_TRUE(mesh.RemoveEdge(mesh.FindEdge(2, 4)));
    EXPECT_EQ(mesh.FaceCount(), 1);

    const int cut = mesh.SplitFace(face, mesh.FaceEdgeFrom(face, 0), mesh.FaceEdgeFrom(face, 3));
    EXPECT_EQ(mesh.FindEdge(0, 3), cut);
    EXPECT_EQ(Corners(mesh, face), (std::array{0, 3, 4}));
    EXPECT_EQ(mesh.FaceCount(), 2);
}

}  // namespace
}  // namespace fbxkit
