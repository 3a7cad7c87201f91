#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/obj/obj_scene.h"
#include "tests/support/spent_load.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit {
namespace {

using test::ObjScene;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr std::string_view kSquare = "v 0 0 0\nv 1 0 0\nv 1 1 0\nv 0 1 0\n";

std::string WithSquare(std::string_view text) {
    return std::string(kSquare) += text;
}

std::vector<std::vector<int>> Polygons(const FbxMesh& mesh) {
    std::vector<std::vector<int>> polygons;
    for (int i = 0; i < mesh.CountPolygons(); ++i) {
        const std::span<const std::int32_t> corners = mesh.GetPolygons().GetPolygon(i);
        polygons.emplace_back(corners.begin(), corners.end());
    }
    return polygons;
}

/// The y of its control points, which tells those of the tests apart.
std::vector<double> Heights(const FbxMesh& mesh) {
    std::vector<double> heights;
    for (const FbxVec4& point : mesh.GetControlPoints()) heights.push_back(point.y);
    return heights;
}

TEST(ObjMeshes, EachGroupHasItsOwnControlPointsInOrderOfUse) {
    const ObjScene scene(
        "v 9 0 0\nv 9 1 0\nv 9 2 0\nv 9 3 0\nv 9 4 0\n"
        "f 4 3 2\n"
        "g left arm\nf 1 2 3\n"
        "o ignored\n"
        "g\nf 3 2 5 4\n"
        "g LEFT ARM\nf 5 1 2");
    EXPECT_THAT(scene.NodeNames(), ElementsAre("default", "left_arm"));
    EXPECT_THAT(Heights(scene.Mesh()), ElementsAre(3, 2, 1, 4));
    EXPECT_THAT(Polygons(scene.Mesh()), ElementsAre(ElementsAre(0, 1, 2), ElementsAre(1, 2, 3, 0)));
    EXPECT_THAT(Heights(scene.Mesh("left_arm")), ElementsAre(0, 1, 2, 4));
    EXPECT_THAT(Polygons(scene.Mesh("left_arm")), ElementsAre(ElementsAre(0, 1, 2), ElementsAre(3, 0, 1)));
}

TEST(ObjMeshes, TheReferenceNodeIsNamedAfterTheFile) {
    const ObjScene scene(WithSquare("g a\nf 1 2 3\n"), {}, true);
    EXPECT_THAT(scene.NodeNames(), ElementsAre("scene_root"));
    EXPECT_EQ(scene.loaded.Find<FbxNode>("a")->GetParentNode(), scene.loaded.Find<FbxNode>("scene_root"));

    const ObjScene empty("# nothing\n");
    EXPECT_TRUE(empty.loaded.isRead);
    EXPECT_THAT(empty.NodeNames(), IsEmpty());
}

TEST(ObjMeshes, ReadsFacesAsTheyAreWritten) {
    struct Case {
        std::string_view faces;
        std::vector<std::vector<int>> polygons;
    };
    const Case cases[] = {
        {"f 1 2 3 4", {{0, 1, 2, 3}}},
        {"f -4 -3 -1", {{0, 1, 2}}},
        {"f 1/7/7 2//9 3/-8", {{0, 1, 2}}},
        {"f\t1\t2\t3\r\n", {{0, 1, 2}}},
        {"f 1 2 \\\n  3 \\\r\n 4\n", {{0, 1, 2, 3}}},
        {"f 1 2 3 5\nf 1 2 5", {{0, 1, 2}}},  // there is no fifth position
        {"f 1 2 3 # top", {{0, 1, 2}}},
        {"# from C:\\models\\\nf 1 2 3", {{0, 1, 2}}},
        {"f 1 2 3\nf 1 2\nf 1 x 3\nf 0 1 2\nf 1 3 4", {{0, 1, 2}, {0, 2, 3}}},
    };
    for (const Case& c : cases) {
        const ObjScene scene(WithSquare(c.faces));
        ASSERT_TRUE(scene.loaded.isRead) << c.faces;
        EXPECT_EQ(Polygons(scene.Mesh()), c.polygons) << c.faces;
    }
}

TEST(ObjMeshes, ReadsFilesOfAnySystem) {
    for (const std::string lineEnd : {"\n", "\r\n", "\r"}) {
        std::string text = "\xEF\xBB\xBFv 0 0. 0";
        for (const char* line : {"# a comment", "v 1e0 .5 -0 ", "", "\tv +1 1E-5 0", "f 1 2 3"})
            text += lineEnd + line;
        const ObjScene scene(text);
        EXPECT_THAT(Heights(scene.Mesh()), ElementsAre(0, 0.5, 1e-5));
    }
}

TEST(ObjMeshes, AGroupWithoutGoodFacesIsLeftOut) {
    const ObjScene scene(WithSquare("g bad\nf 1 2\ng good\nf 1 2 3\n"));
    EXPECT_TRUE(scene.loaded.isRead);
    EXPECT_THAT(scene.NodeNames(), ElementsAre("good"));
}

TEST(ObjMeshes, TellsWeightsFromColors) {
    const ObjScene scene("v 0 0 0\nv 1 0 0 0.5\nv 1 1 0 0.2 0.3 0.4\nf 1 2 3\n");
    const std::span<const FbxVec4> points = scene.Mesh().GetControlPoints();
    EXPECT_EQ(points[0].w, 1);
    EXPECT_EQ(points[1].w, 0.5);
    EXPECT_EQ(points[2].w, 1);
    const FbxLayerElementVertexColor& colors = *scene.Mesh().GetVertexColorElement();
    EXPECT_EQ(colors.mappingMode, FbxMappingMode::kByControlPoint);
    std::vector<std::vector<double>> values;
    for (const FbxVec4& color : colors.RequireDirectArray())
        values.push_back({color.x, color.y, color.z, color.w});
    const std::vector<double> white = {1, 1, 1, 1};
    EXPECT_THAT(values, ElementsAre(white, white, std::vector{0.2, 0.3, 0.4, 1.0}));
    EXPECT_EQ(ObjScene("v 0 0 0\nv 1 0 0\nv 1 1 0 1\nf 1 2 3\n").Mesh().GetVertexColorElement(), nullptr);
}

TEST(ObjMeshes, CornersHaveTextureCoordinates) {
    const ObjScene scene(WithSquare("vt 0.25 0.5 9\nvt 0.75\nf 1 2/1 3/2 4/3\ng plain\nf 1 2 3\n"));
    const FbxLayerElementUV& element = *scene.Mesh().GetUVSetElement();
    EXPECT_EQ(element.mappingMode, FbxMappingMode::kByPolygonVertex);
    const FbxCornerValues values(&element);
    std::vector<std::pair<double, double>> read;
    for (int corner = 0; corner < 4; ++corner) {
        const FbxVec2* value = values.Find(0, corner, 0);
        ASSERT_TRUE(value);
        read.emplace_back(value->x, value->y);
    }
    EXPECT_THAT(read,
                ElementsAre(std::pair(0, 0), std::pair(0.25, 0.5), std::pair(0.75, 0), std::pair(0.75, 0)));
    EXPECT_EQ(scene.Mesh("plain").GetUVSetElement()->RequireDirectArray().GetCount(), 3);
    EXPECT_FALSE(ObjScene(WithSquare("f 1/1 2/1 3/1")).Mesh().GetUVSetElement());
}

TEST(ObjMeshes, AGroupHasNormalsWhenAllCornersHave) {
    const ObjScene scene(
        WithSquare("vn 1 0 0\nvn 0 1 0\n"
                   "g all\nf 1//1 2//2 3//1\n"
                   "g some\nf 1//1 2//2 3//1\nf 1//1 3//2 4//3\n"));
    FbxVec4 normal;
    ASSERT_TRUE(scene.Mesh("all").CornerNormalAt(0, 1, normal));
    EXPECT_EQ(normal.y, 1);
    EXPECT_FALSE(scene.Mesh("some").GetNormalElement());
}

TEST(ObjMeshes, FacesComeBySmoothingGroup) {
    const ObjScene scene(
        WithSquare("vt 1\nvt 2\nvt 3\n"
                   "s 2\nf 1/1 2/1 3/1\n"
                   "s 1\nf 1/2 3/2 4/2\n"
                   "s off\nf 2/3 3/3 4/3\n"
                   "g flat\nf 1 2 3\n"));
    const FbxMesh& mesh = scene.Mesh();
    EXPECT_THAT(Polygons(mesh),
                ElementsAre(ElementsAre(0, 1, 2), ElementsAre(3, 1, 2), ElementsAre(3, 0, 1)));
    EXPECT_THAT(mesh.GetSmoothingElement()->RequireDirectArray(), ElementsAre(0, 1, 2));
    EXPECT_EQ(mesh.GetSmoothingElement()->mappingMode, FbxMappingMode::kByPolygon);
    const FbxCornerValues coordinates(mesh.GetUVSetElement());
    EXPECT_EQ(coordinates.Find(0, 0, 0)->x, 3);
    EXPECT_EQ(coordinates.Find(0, 8, 2)->x, 1);
    EXPECT_FALSE(scene.Mesh("flat").GetSmoothingElement());
}

TEST(ObjMeshes, RefusesStatementsThatLackNumbers) {
    const std::string noFace = "None of the faces can be read. The first is in line 5";
    const std::pair<std::string, std::string> cases[] = {
        {"v 1 2", "Line 5 can't be read: v 1 2"},
        {"vn 1 x 3", "Line 5 can't be read: vn 1 x 3"},
        {"vt", "Line 5 can't be read: vt "},
        {"vp", "Line 5 can't be read: vp "},
        {"surf 0 1 0 1 1 2 3 4\nend\n", "Line 5 can't be read: surf 0 1 0 1 1 2 3 4"},
        {"f 1 2\n", noFace},
        {"f 7 8 9\n", noFace},
    };
    for (const auto& [text, reason] : cases) {
        const ObjScene scene(WithSquare(text));
        EXPECT_FALSE(scene.loaded.isRead) << text;
        EXPECT_EQ(scene.loaded.Message(), reason);
    }
}

TEST(ObjMeshes, RefusesFilesOfAnotherKind) {
    using namespace std::string_view_literals;
    for (const std::string_view text : {"\x7f"
                                        "ELF\2\1\n.text\n"sv,
                                        "\xff\xfev\0 \0"
                                        "1\0\n\0"sv}) {
        const ObjScene scene(text);
        EXPECT_FALSE(scene.loaded.isRead);
        EXPECT_EQ(scene.loaded.Message(), "The file has no OBJ statements, or its text is not in UTF-8");
    }
}

TEST(ObjMeshes, TellsOfStatementsThatItDoesNotKnow) {
    const ObjScene scene(WithSquare("V 1 2 3\nl 1 2\ncurv 0 1 1 2\nparm u 0 1\nend\nbmat u 1\nf 1 2 3\n"));
    EXPECT_TRUE(scene.loaded.isRead);
    EXPECT_THAT(scene.Notices(), ElementsAre("Object not supported : V\n", "Object not supported : l\n"));
}

/// A few letters make a group or a surface, and much more in memory.
TEST(ObjMeshes, EndWithTheBudget) {
    const TemporaryFolder folder;
    const std::string vertices = "v 0 0 0\nv 1 0 0\nv 0 1 0\nv 1 1 0\n";
    const std::string surface = "surf 0 1 0 1 1 2 3 4\nparm u 0 0 1 1\nparm v 0 0 1 1\nend\n";
    for (const auto& [content, text] : {std::pair("groups", std::string("g a\nf 1 2 3\ng b\nf 1 2 3\n")),
                                        {"surfaces", "cstype rat bspline\ndeg 1 1\n" + surface + surface}}) {
        const test::LoadedScene loaded(folder.Write("a.obj", vertices + text), test::LeavingBudget(5000));
        EXPECT_EQ(loaded.scene->GetSrcObjectCount<FbxGeometry>(), 1);
        EXPECT_EQ(loaded.importer->GetMissingContent(),
                  std::string("The scene is too large: ") + content + " are missing");
    }
}

TEST(ObjMeshes, AnyPartOfAFileIsAFailureOrASoundScene) {
    const std::string text = WithSquare(
        "vt 0 1\nvn 0 0 1\nmtllib a.mtl\ns 1\ng a b\nf 1/1/1 2/1/1 \\\n3/1/1\n"
        "cstype rat bspline\ndeg 1 1\nsurf 0 1 0 1 1 2 3 4\nparm u 0 0 1 1\nparm v 0 0 1 1\nend\n");
    for (std::size_t length = 0; length < text.size(); length += 3) {
        const ObjScene scene(std::string_view(text).substr(0, length));
        for (const FbxMesh* mesh : scene.loaded.scene->GetSrcObjects<FbxMesh>()) {
            EXPECT_TRUE(mesh->HasValidCorners()) << length;
        }
    }
}

}  // namespace
}  // namespace fbxkit
