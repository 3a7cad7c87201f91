#include <cmath>
#include <limits>
#include <random>

#include "tests/loader/image_of_scene.h"

namespace fbxkit {
namespace {

using test::Groups;
using test::Indices;
using test::Vertices;
using testing::Each;
using testing::ElementsAre;
using testing::SizeIs;
using enum FbxMappingMode;

class ImageMeshes : public test::ImageOfScene {
protected:
    void SetNormals(FbxMesh& mesh, FbxMappingMode mapping, std::vector<FbxVec4> values) {
        AddElement<FbxLayerElementNormal>(mesh, FbxLayerElement::kNormal, mapping, std::move(values));
    }
    void SetUVs(FbxMesh& mesh, FbxMappingMode mapping, std::vector<FbxVec2> values,
                std::vector<std::int32_t> indices = {}) {
        AddElement<FbxLayerElementUV>(mesh, FbxLayerElement::kUV, mapping, std::move(values),
                                      std::move(indices));
    }
};

TEST_F(ImageMeshes, CubeHasThreeVerticesAtEachCornerAndOneGroup) {
    FbxNode& node = AddNode("Cube");
    std::vector<FbxVec3> points;
    for (int i = 0; i < 8; ++i) points.push_back({double(i & 1), double(i >> 1 & 1), double(i >> 2)});
    FbxMesh& mesh =
        AddMesh(node, points, {0, 2, 3, ~1, 4, 5, 7, ~6, 0, 1, 5, ~4, 2, 6, 7, ~3, 0, 4, 6, ~2, 1, 3, 7, ~5});
    SetNormals(mesh, kByPolygon,
               {{0, 0, -1, 0}, {0, 0, 1, 0}, {0, -1, 0, 0}, {0, 1, 0, 0}, {-1, 0, 0, 0}, {1, 0, 0, 0}});

    const FbxMemoryNode& record = Convert()[0];
    EXPECT_STREQ(record.name, "Cube");
    EXPECT_THAT(Vertices(record), SizeIs(24));
    ASSERT_THAT(Groups(record), SizeIs(1));
    const FbxMemoryIndexGroup& group = Groups(record)[0];
    EXPECT_EQ(group.triangleCount, 12);
    EXPECT_EQ(group.materialId, -1);
    for (const int index : Indices(group)) {
        ASSERT_THAT(index, testing::AllOf(testing::Ge(0), testing::Lt(24)));
        // A side's vertices lie on it and look away from the cube.
        const FbxMemoryVertex& vertex = record.vertices[index];
        for (int axis = 0; axis < 3; ++axis) {
            if (vertex.normal[axis] == 0) continue;
            EXPECT_EQ(vertex.position[axis], vertex.normal[axis] > 0 ? 1 : 0);
        }
        EXPECT_THAT(vertex.uv, Each(0));
        EXPECT_THAT(vertex.colour, Each(1));
        EXPECT_THAT(vertex.reserved, Each(0));
    }
}

TEST_F(ImageMeshes, CornersAreOneVertexWhenTheyLookTheSame) {
    const struct {
        const char* name;
        double normalShift = 0, uvShift = 0;
        int vertexCount;
    } kCases[] = {
        {"equal", 0, 0, 4},
        {"almost the same normal", 9e-6, 0, 4},
        {"another normal", 2e-5, 0, 6},
        {"texture coordinates that differ in the last bit", 0, std::numeric_limits<double>::epsilon(), 6},
    };
    for (const auto& [name, normalShift, uvShift, vertexCount] : kCases) {
        SCOPED_TRACE(name);
        FbxMesh& mesh = AddSquare(AddNode(name));
        const FbxVec4 up(0, 0, 1, 0), other(normalShift, 0, 1, 0);
        SetNormals(mesh, kByPolygonVertex, {up, up, up, other, other, other});
        SetUVs(mesh, kByPolygonVertex, {{1, 1}, {1 + uvShift, 1}}, {0, 0, 0, 1, 1, 1});
        const FbxMemoryNode& record = Convert().back();
        EXPECT_EQ(record.vertexCount, vertexCount);
        EXPECT_EQ(record.vertices[record.indexGroups[0].indices[3]].normal[0],
                  vertexCount == 4 ? 0 : normalShift)
            << "the first corner gives the vertex its normal";
    }
}

/// A point where very many triangles meet is searched in another way than the points of usual surfaces. The
/// vertices have to be those that comparing each corner with all before it gives.
TEST_F(ImageMeshes, CrowdedPointGetsTheVerticesOfAPlainSearch) {
    constexpr int kTriangles = 3000;
    constexpr double kTolerance = 1e-5;
    std::mt19937 random(7);
    const auto pick = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
    Vector<std::int32_t> corners;
    std::vector<FbxVec4> normals;
    std::vector<FbxVec2> uvs;
    for (int i = 0; i < kTriangles; ++i) {
        corners.insert(corners.end(), {0, 1, ~2});
        // Steps of about half the tolerance, on both sides of 0.
        const FbxVec4 normal((pick(12) - 6) * 0.51 * kTolerance, (pick(12) - 6) * 0.51 * kTolerance,
                             pick(100) == 0 ? std::nan("") : 1, 0);
        const FbxVec2 uv(pick(2) ? 0.0 : -0.0, pick(2));
        for (int corner = 0; corner < 3; ++corner) {
            normals.push_back(corner == 0 ? normal : FbxVec4());
            uvs.push_back(corner == 0 ? uv : FbxVec2());
        }
    }
    FbxMesh& mesh = AddMesh(AddNode("Fan"), {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, std::move(corners));
    SetNormals(mesh, kByPolygonVertex, normals);
    SetUVs(mesh, kByPolygonVertex, uvs);
    const FbxMemoryNode& record = Convert()[0];

    std::vector<std::size_t> kept;
    for (std::size_t triangle = 0; triangle < kTriangles; ++triangle) {
        const auto isSame = [&](std::size_t other) {
            const FbxVec4 &a = normals[3 * triangle], &b = normals[3 * other];
            return std::fabs(a.x - b.x) <= kTolerance && std::fabs(a.y - b.y) <= kTolerance &&
                   std::fabs(a.z - b.z) <= kTolerance && uvs[3 * triangle] == uvs[3 * other];
        };
        const auto found = std::ranges::find_if(kept, isSame);
        ASSERT_EQ(record.indexGroups[0].indices[3 * triangle], found - kept.begin()) << triangle;
        if (found == kept.end()) kept.push_back(triangle);
    }
    EXPECT_EQ(record.vertexCount, std::ssize(kept) + 2);
}

TEST_F(ImageMeshes, TextureCoordinatesAndColoursComeByTheMappingsThatVerticesHave) {
    const FbxVec4 red(1, 0, 0, 1);
    const struct {
        FbxMappingMode mapping;
        bool givesUVs, givesColours;
    } kCases[] = {{kByControlPoint, true, true}, {kByPolygonVertex, true, false}, {kByPolygon, false, false}};
    for (const auto& [mapping, givesUVs, givesColours] : kCases) {
        SCOPED_TRACE(static_cast<int>(mapping));
        FbxMesh& mesh = AddSquare(AddNode(""));
        SetUVs(mesh, mapping, std::vector<FbxVec2>(6, {0.5, 2}));
        AddElement<FbxLayerElementVertexColor>(mesh, FbxLayerElement::kVertexColor, mapping,
                                               std::vector<FbxVec4>(6, red));
        for (const FbxMemoryVertex& vertex : Vertices(Convert().back())) {
            EXPECT_EQ(vertex.uv[1], givesUVs ? 2 : 0);
            EXPECT_EQ(vertex.colour[1], givesColours ? 0 : 1);
        }
    }
}

TEST_F(ImageMeshes, MissingValuesAreZero) {
    FbxMesh& mesh = AddSquare(AddNode(""));
    SetUVs(mesh, kByPolygonVertex, {{1, 1}}, {0, 7, -1});
    SetNormals(mesh, kByPolygonVertex, {{0, 0, 1, 0}});
    AddElement<FbxLayerElementVertexColor>(mesh, FbxLayerElement::kVertexColor, kByControlPoint,
                                           {{1, 1, 1, 1}});
    const auto vertices = Vertices(Convert()[0]);
    ASSERT_THAT(vertices, SizeIs(5)) << "the first corner is the only one with values";
    EXPECT_THAT(vertices[0].uv, Each(1));
    EXPECT_THAT(vertices[0].colour, Each(1));
    for (const FbxMemoryVertex& vertex : vertices.subspan(1)) {
        EXPECT_THAT(vertex.uv, Each(0));
        EXPECT_THAT(vertex.normal, Each(0));
    }
    EXPECT_THAT(vertices[4].colour, Each(0));

    mesh.GetNormalElement()->directArray = nullptr;
    mesh.GetUVSetElement()->directArray = nullptr;
    mesh.GetVertexColorElement()->directArray = nullptr;
    EXPECT_THAT(Vertices(Convert()[0]), SizeIs(4));
}

TEST_F(ImageMeshes, NumbersThatAreNotFiniteAreZero) {
    constexpr double kNothing = std::numeric_limits<double>::quiet_NaN();
    constexpr double kInfinity = std::numeric_limits<double>::infinity();
    FbxNode& node = AddNode("");
    FbxMesh& mesh = AddMesh(node, {{5, kNothing, 1}, {6, 1, kInfinity}, {7, 3, 2}}, {0, 1, ~2});
    SetUVs(mesh, kByControlPoint, {{kNothing, 1}, {1, kInfinity}, {1, 1}});
    SetNormals(mesh, kByControlPoint, {{0, -kInfinity, 1, 0}, {0, 0, 1, 0}, {0, 0, 1, 0}});
    node.LclTranslation().Set({kInfinity, 2, 3});
    const FbxMemoryNode& record = Convert()[0];
    const auto vertices = Vertices(record);
    ASSERT_THAT(vertices, SizeIs(3));
    EXPECT_THAT(vertices[0].position, ElementsAre(5, 0, 1));
    EXPECT_THAT(vertices[0].normal, ElementsAre(0, 0, 1));
    EXPECT_THAT(vertices[0].uv, ElementsAre(0, 1));
    EXPECT_THAT(vertices[1].position, ElementsAre(6, 1, 0));
    for (const double number : record.transform) EXPECT_TRUE(std::isfinite(number));
    mesh.UpdateBoundingBoxProperties();
    EXPECT_EQ(mesh.BBoxMin().Get().y, 0) << "the box is around what the image shows";
    EXPECT_EQ(mesh.BBoxMax().Get().z, 2);
}

/// So many that several threads write them.
TEST_F(ImageMeshes, ManyLargeMeshesComeAsEachAlone) {
    constexpr int kQuads = 20'000;
    std::vector<FbxVec3> points;
    for (int i = 0; i < 2 * (kQuads + 1); ++i) points.push_back({i * 0.5, double(i % 2), 0});
    Vector<std::int32_t> corners;
    for (int i = 0; i < 2 * kQuads; i += 2) corners.insert(corners.end(), {i, i + 1, i + 3, ~(i + 2)});

    AddMesh(AddNode("Alone"), points, corners);
    const std::vector<int> expected = Indices(Groups(Convert()[0])[0]);
    for (int i = 0; i < 8; ++i) {
        for (FbxVec3& point : points) point.z = i;
        FbxNode& node = AddNode("");
        AddMesh(node, points, corners);
        AddMaterial({&node});
    }
    const auto records = Convert();
    ASSERT_THAT(records, SizeIs(9));
    for (int i = 0; i < 8; ++i) {
        const FbxMemoryNode& record = records[i + 1];
        ASSERT_THAT(Vertices(record), SizeIs(points.size()));
        EXPECT_EQ(Vertices(record)[0].position[2], i);
        ASSERT_THAT(Groups(record), SizeIs(1));
        EXPECT_EQ(Indices(Groups(record)[0]), expected);
    }
}

/// Files have loose edges as polygons of two corners. The rest of the mesh is still there.
TEST_F(ImageMeshes, PolygonThatCannotBeCutIsLeftOut) {
    AddMesh(AddNode(""), {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {2, 2, 2}},
            {0, 1, ~2, 0, 1, 1, ~0, 0, ~4, 0, 1, 2, ~3, 0, 2, 3, ~3});
    const FbxMemoryNode& record = Convert()[0];
    EXPECT_EQ(record.vertexCount, 4);
    ASSERT_EQ(record.indexGroupCount, 1);
    EXPECT_EQ(record.indexGroups[0].triangleCount, 4) << "a triangle may be stored as a quad";
}

TEST_F(ImageMeshes, CornerWithoutAPointCostsOnlyItsPolygon) {
    FbxMesh& mesh = AddSquare(AddNode(""));
    mesh.GetPolygonVertices()[4] = 4;
    const FbxMemoryNode& record = Convert()[0];
    EXPECT_EQ(record.vertexCount, 3);
    ASSERT_EQ(record.indexGroupCount, 1);
    EXPECT_EQ(record.indexGroups[0].triangleCount, 1);
}

/// A square with a square hole: one polygon, which crosses to the hole and back.
TEST_F(ImageMeshes, FacesCanHaveHoles) {
    AddMesh(AddNode(""),
            {{0, 0, 0}, {4, 0, 0}, {4, 4, 0}, {0, 4, 0}, {1, 1, 0}, {1, 3, 0}, {3, 3, 0}, {3, 1, 0}},
            {0, 1, 2, 3, 0, 4, 5, 6, 7, ~4});
    const FbxMemoryNode& record = Convert()[0];
    double area = 0;
    const std::vector<std::int32_t> indices = test::Indices(record.indexGroups[0]);
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
        const auto at = [&](std::size_t corner) { return record.vertices[indices[i + corner]].position; };
        const double *a = at(0), *b = at(1), *c = at(2);
        const double twice = (b[0] - a[0]) * (c[1] - a[1]) - (b[1] - a[1]) * (c[0] - a[0]);
        EXPECT_GT(twice, 0);
        area += twice / 2;
    }
    EXPECT_DOUBLE_EQ(area, 12);
}

}  // namespace
}  // namespace fbxkit
