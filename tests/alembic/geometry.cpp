#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/geometry/mesh.h"
#include "tests/alembic/archive.h"

namespace fbxkit {
namespace {

using namespace test;
using testing::ElementsAre;

const FbxMesh* MeshOf(const Archive& archive, const char* node = "mesh") {
    const FbxNode* found = archive.loaded.Find<FbxNode>(node);
    return found ? found->GetMesh() : nullptr;
}

/// The x of what each corner has, polygon after polygon.
template <class Element>
std::vector<double> CornerValues(const FbxMesh& mesh, const Element* element) {
    const FbxCornerValues values(element);
    std::vector<double> result;
    for (int polygon = 0; polygon < mesh.CountPolygons(); ++polygon) {
        for (int v = mesh.GetPolygonStarts()[polygon]; v < mesh.GetPolygonStarts()[polygon + 1]; ++v) {
            const auto* const value = values.Find(mesh.GetPolygonVertices()[v], v, polygon);
            result.push_back(value ? value->x : -1);
        }
    }
    return result;
}

TEST(AlembicGeometry, PolygonsTurnTheirFrontOutwards) {
    const Archive archive(
        {Mesh("mesh", {Array<float>("P", 3, {{0, 0, 0, 0, 1, 0, 1, 1, 0, 1, 0, 0, 2, 2, 5}}),
                       Array<int>(".faceIndices", 1, {{0, 1, 2, 3, 2, 4, 3}}),
                       Array<int>(".faceCounts", 1, {{4, 0, 3}})})});
    ASSERT_TRUE(archive.loaded.isRead) << archive.loaded.Message();
    const FbxMesh* const mesh = MeshOf(archive);
    ASSERT_TRUE(mesh);
    EXPECT_THAT(mesh->GetPolygonVertices(), ElementsAre(3, 2, 1, 0, 3, 4, 2));
    EXPECT_THAT(mesh->GetPolygonStarts(), ElementsAre(0, 4, 7));
    EXPECT_EQ(mesh->GetControlPointAt(4).z, 5);
    FbxVec4 normal;
    ASSERT_TRUE(mesh->CornerNormalAt(0, 3, normal)) << "a mesh without normals gets some";
    EXPECT_EQ(normal.z, 1);
}

TEST(AlembicGeometry, ValuesStayAtTheirCornersAndPoints) {
    const auto indexed = [](const char* name, int size, const char* scope, std::vector<float> values,
                            std::vector<unsigned> indices) {
        return Compound(name,
                        {Array<float>(".vals", size, {std::move(values)}),
                         Array<unsigned>(".indices", 1, {std::move(indices)})},
                        std::string("isGeomParam=true;geoScope=") + scope);
    };
    const struct {
        const char* what;
        ArchiveProperty normals;
        std::vector<double> expected;
    } cases[] = {
        {"by corner",
         Array<float>("N", 3, {{1, 0, 0, 2, 0, 0, 3, 0, 0, 4, 0, 0}}, "geoScope=fvr"),
         {4, 3, 2, 1}},
        {"by point",
         Array<float>("N", 3, {{1, 0, 0, 2, 0, 0, 3, 0, 0, 4, 0, 0}}, "geoScope=vtx"),
         {4, 3, 2, 1}},
        {"by indexed corner", indexed("N", 3, "fvr", {5, 0, 0, 6, 0, 0}, {0, 0, 1, 1}), {6, 6, 5, 5}},
        {"by indexed point", indexed("N", 3, "var", {5, 0, 0, 6, 0, 0}, {1, 0, 0, 0}), {5, 5, 5, 6}},
        {"too few", Array<float>("N", 3, {{1, 0, 0, 2, 0, 0}}, "geoScope=fvr"), {0, 0, 0, 0}},
        {"of doubles", Array<double>("N", 3, {{1, 0, 0}}, "geoScope=fvr"), {0, 0, 0, 0}},
        {"index astray", indexed("N", 3, "fvr", {5, 0, 0}, {0, 0, 0, 4'000'000'000}), {-1, 5, 5, 5}},
    };
    for (const auto& [what, normals, expected] : cases) {
        const Archive archive({Mesh("mesh", Quad({normals}))});
        ASSERT_TRUE(MeshOf(archive)) << what;
        EXPECT_EQ(CornerValues(*MeshOf(archive), MeshOf(archive)->GetNormalElement()), expected) << what;
    }
    const Archive archive({Mesh("mesh", Quad({indexed("uv", 2, "fvr", {5, 0, 6, 0}, {0, 0, 0, 1})}))});
    const FbxLayerElementUV* const uvs = MeshOf(archive)->GetUVSetElement();
    ASSERT_TRUE(uvs);
    EXPECT_EQ(uvs->name, "uv");
    EXPECT_THAT(CornerValues(*MeshOf(archive), uvs), ElementsAre(6, 5, 5, 5));
}

TEST(AlembicGeometry, PolygonsHaveNormalsOfTheirOwn) {
    const Archive archive({Mesh(
        "mesh", {Array<float>("P", 3, {{0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 5, 1, 0, 5, 0, 1, 5}}),
                 Array<int>(".faceIndices", 1, {{5, 4, 3, 2, 1, 0}}), Array<int>(".faceCounts", 1, {{3, 3}}),
                 Array<float>("N", 3, {{7, 0, 0, 8, 0, 0}}, "geoScope=var")})});
    ASSERT_TRUE(MeshOf(archive));
    EXPECT_THAT(CornerValues(*MeshOf(archive), MeshOf(archive)->GetNormalElement()),
                ElementsAre(7, 7, 7, 8, 8, 8));
}

TEST(AlembicGeometry, DamagedMeshesLeaveTheirNodes) {
    const auto withCounts = [](std::vector<int> counts) {
        ArchiveProperties quad = Quad();
        quad.back() = Array<int>(".faceCounts", 1, {std::move(counts)});
        return quad;
    };
    ArchiveProperties doubles = Quad();
    doubles.front() = Array<double>("P", 3, {{0, 0, 0}});
    const Archive archive({Mesh("long", withCounts({4, 1})), Mesh("negative", withCounts({-1})),
                           Mesh("doubles", doubles), Mesh("empty", {}), Mesh("mesh", Quad())});
    ASSERT_TRUE(archive.loaded.isRead);
    for (const char* name : {"long", "negative", "doubles", "empty"}) {
        ASSERT_TRUE(archive.loaded.Find<FbxNode>(name)) << name;
        EXPECT_FALSE(MeshOf(archive, name)) << name;
    }
    EXPECT_TRUE(MeshOf(archive));
    EXPECT_EQ(archive.loaded.scene->GetSrcObjectCount<FbxMesh>(), 1) << "nothing else stays behind";
}

}  // namespace
}  // namespace fbxkit
