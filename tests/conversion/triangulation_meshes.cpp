#include <gmock/gmock.h>

#include <numeric>

#include "fbxkit/deformation/blend_shape.h"
#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/geometry/polygon_normal.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/triangulation/geometry_reshaper.h"
#include "tests/geometry/meshes.h"

namespace fbxkit::test {
namespace {

using ::testing::Each;
using ::testing::ElementsAre;
using ::testing::IsEmpty;
using Mapping = FbxMappingMode;
using Reference = FbxReferenceMode;

class TriangulatedMeshes : public GeometryTest {
protected:
    /// An L, a triangle and a quad.
    FbxMesh& MakeLetters() {
        return MakeMesh(
            {{0, 0, 0}, {3, 0, 0}, {3, 1, 0}, {1, 1, 0}, {1, 3, 0}, {0, 3, 0}, {5, 0, 0}, {5, 1, 0}},
            {0, 1, 2, 3, 4, ~5, 4, 3, ~2, 1, 6, 7, ~2});
    }

    FbxGeometryReshaper reshaper{manager.get()};
};

/// What an element has for a corner is told by the control point there.
template <class Element>
void NumberCorners(const FbxMesh& mesh, Element& element) {
    element.mappingMode = Mapping::kByPolygonVertex;
    element.RequireDirectArray().Resize(mesh.GetPolygonVertexCount());
    for (int i = 0; i < mesh.GetPolygonVertexCount(); ++i)
        element.RequireDirectArray()[i].x = mesh.GetPolygonVertices()[i] + 100;
}

template <class Element>
void ExpectNumberedCorners(const FbxMesh& mesh, const Element& element) {
    const FbxCornerValues values(&element);
    for (int i = 0; i < mesh.GetPolygonVertexCount(); ++i) {
        const int point = mesh.GetPolygonVertices()[i];
        const auto* value = values.Find(point, i, i / 3);
        ASSERT_NE(value, nullptr);
        EXPECT_EQ(value->x, point + 100);
    }
}

TEST_F(TriangulatedMeshes, CoverTheirPolygonsAndKeepWhatCornersHave) {
    FbxMesh& mesh = MakeLetters();
    NumberCorners(mesh, *mesh.CreateNormalElement());
    FbxLayerElementUV& uvs = *mesh.CreateUVSet("map", FbxLayerElement::kBump);
    NumberCorners(mesh, uvs);
    uvs.referenceMode = Reference::kIndexToDirect;
    uvs.indexArray.Resize(mesh.GetPolygonVertexCount());
    std::iota(uvs.indexArray.begin(), uvs.indexArray.end(), 0);
    // Two layers may share an element.
    mesh.RequireLayer(1).SetNormals(mesh.GetNormalElement());
    mesh.CreateMaterialElement()->mappingMode = Mapping::kByPolygon;
    mesh.GetMaterialIndices()->Assign(std::vector{7, 8, 9});
    auto& colors =
        mesh.RequireLayer(0).RequireElement<FbxLayerElementVertexColor>(FbxLayerElement::kVertexColor);
    colors.mappingMode = Mapping::kByControlPoint;
    colors.RequireDirectArray().Resize(8);

    const FbxMesh& result = *reshaper.TriangulateMesh(&mesh);
    ASSERT_TRUE(result.IsTriangleMesh());
    ASSERT_EQ(result.CountPolygons(), 4 + 1 + 2);
    double area = 0;
    for (int p = 0; p < result.CountPolygons(); ++p) {
        const double doubled =
            FbxComputePolygonNormal(result.GetControlPoints(), result.GetPolygons().GetPolygon(p)).z;
        EXPECT_GT(doubled, 0);
        area += doubled / 2;
    }
    EXPECT_DOUBLE_EQ(area, 5 + 2 + 2);

    ExpectNumberedCorners(result, *result.GetNormalElement());
    EXPECT_EQ(result.GetNormalElement(1), result.GetNormalElement());
    ExpectNumberedCorners(result, *result.GetUVSetElement());
    EXPECT_EQ(result.GetUVSetElement()->RequireDirectArray().GetCount(), 13);
    EXPECT_THAT(*result.GetMaterialIndices(), ElementsAre(7, 7, 7, 7, 8, 9, 9));
    EXPECT_EQ(result.GetVertexColorElement()->RequireDirectArray().GetCount(), 8);
    EXPECT_EQ(Ints(result.GetOriginalTopology().polygons.GetVertices()), Ints(mesh.GetPolygonVertices()));
    EXPECT_EQ(result.GetMeshEdgeCount(), 0);
    EXPECT_EQ(mesh.CountPolygons(), 3) << "the source stays";
}

TEST_F(TriangulatedMeshes, TellSmoothFromHardByPolygon) {
    // Two quads side by side, smooth where they meet, and a third one behind a hard edge.
    FbxMesh& mesh = MakeMesh(std::vector<FbxVec3>(8), {0, 1, 3, ~2, 2, 3, 5, ~4, 4, 5, 7, ~6});
    mesh.BuildMeshEdgeArray();
    auto& smoothing =
        mesh.RequireLayer(0).RequireElement<FbxLayerElementSmoothing>(FbxLayerElement::kSmoothing);
    smoothing.mappingMode = Mapping::kByEdge;
    for (int edge = 0; edge < mesh.GetMeshEdgeCount(); ++edge) {
        int start, end;
        mesh.GetMeshEdgeVertices(edge, start, end);
        smoothing.RequireDirectArray().Append(start + end != 4 + 5);
    }
    const FbxMesh& result = *reshaper.TriangulateMesh(&mesh);
    EXPECT_EQ(result.GetSmoothingElement()->mappingMode, Mapping::kByPolygon);
    EXPECT_THAT(result.GetSmoothingElement()->RequireDirectArray(), ElementsAre(1, 1, 1, 1, 2, 2));
    EXPECT_EQ(result.GetMeshEdgeCount(), 10 + 3);
}

TEST_F(TriangulatedMeshes, GiveMaterialsIndicesAndSkipElementsWithoutValues) {
    FbxMesh& mesh = MakeStrip();
    FbxLayerElementMaterial& materials = *mesh.CreateMaterialElement();
    materials.mappingMode = Mapping::kByPolygon;
    materials.referenceMode = Reference::kDirect;
    materials.RequireDirectArray().Resize(2);
    FbxLayerElementNormal& normals = *mesh.CreateNormalElement();
    FbxLayerDataArray* const values = std::exchange(normals.directArray, nullptr);
    EXPECT_EQ(reshaper.TriangulateAttribute(&mesh, true), &mesh);
    EXPECT_THAT(*mesh.GetMaterialIndices(), ElementsAre(0, 0, 1, 1));
    normals.directArray = values;
}

TEST_F(TriangulatedMeshes, TakeTheNormalsOfTargetShapesAlong) {
    FbxMesh& mesh = MakeLetters();
    auto& blendShape = *FbxBlendShape::Create(manager.get(), "");
    auto& shape = *FbxShape::Create(manager.get(), "");
    mesh.AddDeformer(&blendShape);
    for (int channel = 0; channel < 2; ++channel) {
        blendShape.AddChannel(FbxBlendShapeChannel::Create(manager.get(), ""));
        mesh.AddShape(0, channel, &shape, 100);
    }
    NumberCorners(mesh, *shape.CreateNormalElement());
    EXPECT_EQ(reshaper.TriangulateAttribute(&mesh, true), &mesh);
    ExpectNumberedCorners(mesh, *shape.GetNormalElement());
}

TEST_F(TriangulatedMeshes, KeepTheNumbersOfTheirEdgesInTheLegacyWay) {
    // A polygon of seven corners behind a triangle.
    FbxMesh& mesh = MakeMesh(std::vector<FbxVec3>(10), {7, 8, ~9, 0, 1, 2, 3, 4, 5, ~6});
    mesh.BuildMeshEdgeArray();
    const FbxMesh& result = *reshaper.TriangulateMeshLegacy(&mesh);
    EXPECT_THAT(Ints(result.GetPolygonVertices()),
                ElementsAre(7, 8, 9, 0, 1, 2, 2, 3, 0, 0, 3, 6, 3, 4, 6, 6, 4, 5));
    const auto endsOf = [](const FbxMesh& of, int edge) {
        std::pair<int, int> ends;
        of.GetMeshEdgeVertices(edge, ends.first, ends.second);
        return ends;
    };
    ASSERT_EQ(result.GetMeshEdgeCount(), 14);
    for (int edge = 0; edge < 10; ++edge) EXPECT_EQ(endsOf(result, edge), endsOf(mesh, edge));
    const std::pair<int, int> inner[] = {{2, 0}, {3, 0}, {3, 6}, {4, 6}};
    for (int edge = 0; edge < 4; ++edge) EXPECT_EQ(endsOf(result, 10 + edge), inner[edge]);
}

/// As many exporters store triangles, or larger polygons.
TEST_F(TriangulatedMeshes, LeaveOutRepeatedCornersOnly) {
    FbxMesh& mesh = MakeMesh({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}},
                             {0, 1, 2, ~2, 0, 0, 1, ~2, 0, 1, 2, ~0, 0, 1, 1, 1, 2, ~3});
    mesh.BuildMeshEdgeArray();
    for (const bool isLegacy : {false, true}) {
        const FbxMesh* result =
            isLegacy ? reshaper.TriangulateMeshLegacy(&mesh) : reshaper.TriangulateMesh(&mesh);
        ASSERT_NE(result, nullptr);
        ASSERT_EQ(result->CountPolygons(), 5);
        for (int p = 0; p < 5; ++p)
            EXPECT_EQ(
                FbxComputePolygonNormal(result->GetControlPoints(), result->GetPolygons().GetPolygon(p)).z, 1)
                << p;
        for (int edge = 0; edge < result->GetMeshEdgeCount(); ++edge) {
            int start, end;
            result->GetMeshEdgeVertices(edge, start, end);
            EXPECT_NE(start, end);
        }
        EXPECT_EQ(result->GetMeshEdgeCount(), 5 + isLegacy) << "the legacy way adds the cuts to those it has";
    }
}

TEST_F(TriangulatedMeshes, CanBeReadWithoutChangingTheMesh) {
    FbxMeshTriangles triangles;
    ASSERT_TRUE(triangles.Cut(MakeLetters()));
    EXPECT_THAT(Ints(triangles.GetPolygons()), ElementsAre(0, 0, 0, 0, 1, 2, 2));
    EXPECT_THAT(Ints(triangles.GetCorners().subspan(12, 3)), ElementsAre(6, 7, 8));
    // A triangle that has no area may stay; lines and corners without a point may not.
    EXPECT_FALSE(triangles.Cut(MakeMesh({{}, {}, {}, {}}, {0, 1, 1, ~0, 0, 2, ~3, 0, ~1, 0, 1, ~4})));
    EXPECT_THAT(Ints(triangles.GetPolygons()), ElementsAre(1));
    EXPECT_THAT(Ints(triangles.GetCorners()), ElementsAre(4, 5, 6));
    EXPECT_FALSE(triangles.Cut(MakeMesh({}, {0, 1, 2, ~3})));
    EXPECT_TRUE(triangles.Cut(MakeMesh({}, {})));
    EXPECT_EQ(triangles.GetCount(), 0);
}

}  // namespace
}  // namespace fbxkit::test
