#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/geometry/line.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/shading/surface_material.h"
#include "tests/collada/collada_scene.h"

namespace fbxkit::test {
namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;

std::string Source(const std::string& id, const std::string& values, int count, int stride) {
    return "<source id='" + id + "'><float_array>" + values +
           "</float_array><technique_common><accessor count='" + std::to_string(count) + "' stride='" +
           std::to_string(stride) + "'/></technique_common></source>";
}
std::string Input(const std::string& semantic, const std::string& source, int offset, int set = 0) {
    return "<input semantic='" + semantic + "' source='#" + source + "' offset='" + std::to_string(offset) +
           "' set='" + std::to_string(set) + "'/>";
}

const std::string kSquare = Source("p", "0 0 0  1 0 0  1 1 0  0 1 0", 4, 3);
const std::string kVertices = "<vertices id='v'><input semantic='POSITION' source='#p'/></vertices>";
const std::string kVertexInput = Input("VERTEX", "v", 0);

/// A node "a" with the mesh, in a document of centimetres.
ColladaScene LoadMesh(const std::string& mesh, const std::string& asset = "") {
    return ColladaScene("<asset><unit meter='0.01'/></asset><library_geometries><geometry id='g'><mesh>" +
                        mesh + "</mesh>" + asset + "</geometry></library_geometries>" +
                        ColladaScene::Scene("<node id='a'><instance_geometry url='#g'/></node>"));
}
const FbxMesh* MeshOf(const ColladaScene& scene) {
    return scene.Find<FbxNode>("a")->GetMesh();
}
std::vector<int> Sizes(const FbxMesh& mesh) {
    std::vector<int> sizes;
    for (int i = 0; i < mesh.CountPolygons(); ++i) sizes.push_back(mesh.PolygonSizeAt(i));
    return sizes;
}
template <class Value>
std::vector<double> FirstNumbers(const FbxLayerElement* element) {
    std::vector<double> numbers;
    for (const std::int32_t index : element->indexArray)
        numbers.push_back(element->directArray->View<Value>()[static_cast<std::size_t>(index)].x);
    return numbers;
}

TEST(ColladaGeometry, Polygons) {
    const struct {
        std::string primitive;
        std::vector<int> sizes;
        std::vector<int> corners;
    } cases[] = {
        {"<triangles count='2'>" + kVertexInput + "<p>0 1 2 0 2 3</p></triangles>",
         {3, 3},
         {0, 1, 2, 0, 2, 3}},
        {"<triangles count='1'>" + kVertexInput + "<p>0 1 2 0 2</p></triangles>", {3}, {0, 1, 2}},
        {"<polylist count='2'>" + kVertexInput + "<vcount>3 4</vcount><p>0 1 2 0 1 2 3</p></polylist>",
         {3, 4},
         {0, 1, 2, 0, 1, 2, 3}},
        {"<polylist count='2'>" + kVertexInput + "<vcount>3 9</vcount><p>0 1 2 0 1 2 3</p></polylist>",
         {3},
         {0, 1, 2}},
        {"<polygons count='2'>" + kVertexInput + "<p>0 1 2 3</p><p>2 1 0</p></polygons>",
         {4, 3},
         {0, 1, 2, 3, 2, 1, 0}},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.primitive);
        const ColladaScene scene = LoadMesh(kSquare + kVertices + test.primitive);
        const FbxMesh* const mesh = MeshOf(scene);
        ASSERT_TRUE(mesh);
        EXPECT_EQ(mesh->GetControlPointsCount(), 4);
        EXPECT_EQ(Sizes(*mesh), test.sizes);
        EXPECT_THAT(mesh->GetPolygonVertices(), ElementsAreArray(test.corners));
    }
}

TEST(ColladaGeometry, CornersHaveNormalsAndTextureCoordinates) {
    const ColladaScene scene =
        LoadMesh(kSquare + Source("n", "1 0 0  2 0 0", 2, 3) + Source("t", "5 0 9  6 0 9", 2, 3) + kVertices +
                 "<polylist count='1'>" + kVertexInput + Input("NORMAL", "n", 1) +
                 Input("TEXCOORD", "t", 2, 1) + "<vcount>3</vcount><p>0 0 1  1 1 0  2 0 1</p></polylist>");
    const FbxMesh* const mesh = MeshOf(scene);
    ASSERT_TRUE(mesh);
    EXPECT_THAT(mesh->GetPolygonVertices(), ElementsAre(0, 1, 2));
    EXPECT_THAT(FirstNumbers<FbxVec4>(mesh->GetNormalElement()), ElementsAre(1, 2, 1));
    EXPECT_EQ(mesh->GetLayer(0)->GetChannelUVs(FbxLayerElement::kDiffuse), nullptr);
    EXPECT_THAT(FirstNumbers<FbxVec2>(mesh->GetLayer(1)->GetChannelUVs(FbxLayerElement::kDiffuse)),
                ElementsAre(6, 5, 6));
}

/// Primitives can have sources of their own, and some have no texture.
TEST(ColladaGeometry, PrimitivesShareElements) {
    const auto triangle = [](const std::string& inputs, const std::string& p) {
        return "<triangles count='1'>" + kVertexInput + inputs + "<p>" + p + "</p></triangles>";
    };
    const ColladaScene scene =
        LoadMesh(kSquare + Source("n", "1 0 0", 1, 3) + Source("t", "5 0 6 0", 2, 2) +
                 Source("u", "7 0 8 0", 2, 2) + kVertices + triangle("", "0 1 2") +
                 triangle(Input("TEXCOORD", "t", 1) + Input("NORMAL", "n", 2), "0 1 0  1 0 0  2 1 0") +
                 triangle(Input("TEXCOORD", "u", 1) + Input("NORMAL", "n", 2), "0 1 0  1 0 0  2 1 0"));
    const FbxMesh* const mesh = MeshOf(scene);
    ASSERT_TRUE(mesh);
    EXPECT_EQ(mesh->GetNormalElement(), nullptr);  // not all corners have one
    EXPECT_THAT(FirstNumbers<FbxVec2>(mesh->GetUVSetElement()), ElementsAre(5, 5, 5, 6, 5, 6, 8, 7, 8));
}

TEST(ColladaGeometry, CornersKeepTheAlphaOfTheirColors) {
    const ColladaScene scene =
        LoadMesh(kSquare + Source("c", "1 0 0 0.5", 1, 4) + kVertices + "<triangles count='1'>" +
                 kVertexInput + Input("COLOR", "c", 1) +
                 "<p>0 0 1 0 2 0</p></triangles><tristrips count='1'><p>0 1 2</p></tristrips>");
    ASSERT_TRUE(MeshOf(scene));
    EXPECT_EQ(MeshOf(scene)->GetVertexColorElement()->RequireDirectArray().Get(0).w, 0.5);
    EXPECT_THAT(scene.Notices(), ElementsAre("Warning: <tristrips> is not supported."));
    EXPECT_EQ(scene.loaded.importer->GetMissingContent(), "<tristrips> is not supported.");
}

TEST(ColladaGeometry, ControlPointsHaveNormalsAndColors) {
    const ColladaScene scene =
        LoadMesh(Source("p", "0 0 0  1 0 0", 2, 3) + Source("n", "0 0 1  0 1 0", 2, 3) +
                 Source("c", "1 0 0 0.5  0 1 0 1", 2, 4) +
                 "<vertices><input semantic='NORMAL' source='#n'/><input semantic='POSITION' source='#p'/>"
                 "<input semantic='COLOR' source='#c'/><input semantic='WEIGHT' source='#n'/></vertices>");
    const FbxMesh* const mesh = MeshOf(scene);
    ASSERT_TRUE(mesh);
    const FbxLayerElementNormal& normals = *mesh->GetNormalElement();
    EXPECT_EQ(normals.mappingMode, FbxMappingMode::kByControlPoint);
    EXPECT_EQ(normals.RequireDirectArray().Get(1).y, 1);
    EXPECT_EQ(mesh->GetVertexColorElement()->RequireDirectArray().Get(0).w, 0.5);
    EXPECT_THAT(scene.Notices(), ElementsAre("ERROR: WEIGHT not supported in vertices element"));
}

TEST(ColladaGeometry, PolygonsHaveTheMaterialsOfTheirSymbols) {
    const auto triangle = [](const std::string& material) {
        return "<triangles count='1' material='" + material + "'>" + kVertexInput +
               "<p>0 1 2</p></triangles>";
    };
    const std::string effect =
        "<library_effects><effect id='e'><profile_COMMON><technique><phong/></technique></profile_COMMON>"
        "</effect><effect id='f'><profile_COMMON><technique><phong/></technique></profile_COMMON></effect>"
        "</library_effects><library_materials><material id='m'><instance_effect url='#e'/></material>"
        "<material id='n'><instance_effect url='#f'/></material></library_materials>";
    const auto node = [](const std::string& id, const std::string& materials) {
        return "<node id='" + id + "'><instance_geometry url='#g'><bind_material><technique_common>" +
               materials + "</technique_common></bind_material></instance_geometry></node>";
    };
    const std::string a = "<instance_material symbol='A' target='#m'/>";
    const std::string b = "<instance_material symbol='B' target='#n'/>";
    const ColladaScene scene(
        effect + "<library_geometries><geometry id='g'><mesh>" + kSquare + kVertices + triangle("B") +
        triangle("A") + triangle("C") + "</mesh></geometry></library_geometries>" +
        ColladaScene::Scene(node("none", "") + node("both", a + b) + node("again", a + b) +
                            node("turned", b + a) + node("one", b)));
    const auto materialsOf = [&](const char* name) {
        const FbxNode& shown = *scene.Find<FbxNode>(name);
        const FbxLayerElementMaterial* const element = shown.GetMesh()->GetMaterialElement();
        std::string materials;
        for (int polygon = 0; element && polygon < 3; ++polygon) {
            const bool isAllSame = element->mappingMode == FbxMappingMode::kAllSame;
            const auto* const material = shown.GetMaterial(element->indexArray[isAllSame ? 0 : polygon]);
            materials += material ? material->GetName() : "-";
        }
        return materials;
    };
    EXPECT_EQ(materialsOf("none"), "");
    EXPECT_EQ(materialsOf("both"), "nm-");
    EXPECT_EQ(materialsOf("turned"), "nm-");
    EXPECT_EQ(materialsOf("one"), "nnn") << "a single material is that of all polygons";
    EXPECT_EQ(scene.Find<FbxNode>("both")->GetMesh(), scene.Find<FbxNode>("again")->GetMesh());
    EXPECT_EQ(scene.Find<FbxNode>("both")->GetMesh(), scene.Find<FbxNode>("turned")->GetMesh());
}

TEST(ColladaGeometry, ConnectedSegmentsFormALine) {
    const auto lines = [](const std::string& kind, const std::string& points) {
        const ColladaScene scene = LoadMesh(kSquare + kVertices + "<" + kind + ">" + kVertexInput + points +
                                            "</" + kind + "><polygons count='0'/>");
        const FbxLine* const line = scene.Find<FbxNode>("a")->GetLine();
        if (!line) return std::vector<std::vector<int>>();
        const auto points1 = line->GetIndexArray(), ends = line->GetEndPointArray();
        return std::vector<std::vector<int>>{{points1.begin(), points1.end()}, {ends.begin(), ends.end()}};
    };
    EXPECT_THAT(lines("lines", "<p>0 1 1 2 3 0</p>"),
                ElementsAre(ElementsAre(0, 1, 2, 3, 0), ElementsAre(2, 4)));
    EXPECT_THAT(lines("linestrips", "<p>0 1 2</p><p>2 3</p>"),
                ElementsAre(ElementsAre(0, 1, 2, 2, 3), ElementsAre(2, 4)));
}

TEST(ColladaGeometry, LinesAndPolygonsShareTheirVertices) {
    const ColladaScene scene =
        LoadMesh(kSquare +
                 "<vertices id='v'><input semantic='POSITION' source='#p'/><input semantic='NORMAL' "
                 "source='#p'/></vertices><lines>" +
                 kVertexInput + "<p>0 1</p></lines><triangles>" + kVertexInput + "<p>0 1 2</p></triangles>");
    const FbxNode& node = *scene.Find<FbxNode>("a");
    ASSERT_EQ(node.GetNodeAttributeCount(), 2);
    for (int i = 0; i < 2; ++i) {
        const auto& geometry = *node.GetNodeAttributeAt(i)->As<FbxGeometry>();
        EXPECT_EQ(geometry.GetControlPointsCount(), 4);
        ASSERT_TRUE(geometry.GetNormalElement());
        EXPECT_EQ(geometry.GetNormalElement()->RequireDirectArray()[2].y, 1);
    }
}

TEST(ColladaGeometry, SetsCanHaveAnyNumbers) {
    const auto triangle = [](const std::string& first, const std::string& second) {
        return "<triangles>" + kVertexInput + Input("TEXCOORD", first, 0, 2000000000) +
               Input("COLOR", "p", 0, 100) + Input("TEXCOORD", second, 0, 100) +
               Input("TEXCOORD", "p", 0, 3) + "<p>0 1 2</p></triangles>";
    };
    const ColladaScene scene =
        LoadMesh(kSquare + Source("t", "5 0 6 0 7 0", 3, 2) + Source("u", "8 0 9 0 10 0", 3, 2) + kVertices +
                 triangle("t", "u") + triangle("u", "t"));
    const FbxMesh* const mesh = MeshOf(scene);
    ASSERT_TRUE(mesh);
    EXPECT_EQ(scene.loaded.importer->GetMissingContent(), "");
    ASSERT_EQ(mesh->GetUVSetElementCount(), 3);
    EXPECT_EQ(mesh->GetUVSetElement(0), mesh->GetLayer(3)->GetChannelUVs(FbxLayerElement::kDiffuse));
    EXPECT_THAT(FirstNumbers<FbxVec2>(mesh->GetUVSetElement(1)), ElementsAre(5, 6, 7, 8, 9, 10));
    EXPECT_THAT(FirstNumbers<FbxVec2>(mesh->GetUVSetElement(2)), ElementsAre(8, 9, 10, 5, 6, 7));
}

TEST(ColladaGeometry, SetsThatAreLeftOutAreNamed) {
    std::string inputs = kVertexInput;
    for (int set = 0; set < 33; ++set) inputs += Input("TEXCOORD", "p", 0, set);
    const ColladaScene scene =
        LoadMesh(kSquare + kVertices + "<triangles>" + inputs + "<p>0 1 2</p></triangles>");
    EXPECT_TRUE(MeshOf(scene));
    EXPECT_EQ(scene.loaded.importer->GetMissingContent(), "Geometry \"g\" has too many sets of inputs.");
}

TEST(ColladaGeometry, OwnUnit) {
    const ColladaScene scene = LoadMesh(kSquare + kVertices, "<asset><unit meter='1'/></asset>");
    ASSERT_TRUE(MeshOf(scene));
    EXPECT_EQ(MeshOf(scene)->GetControlPointAt(1).x, 100);
}

TEST(ColladaGeometry, DamagedMeshes) {
    const std::string triangles = "<triangles count='1'>" + kVertexInput;
    const std::string noPositions = "ERROR: Geometry \"g\" has no usable source for POSITION.";
    const struct {
        std::string mesh;
        std::vector<std::string> notices;
    } cases[] = {
        {kVertices, {noPositions}},
        {Source("p", "", 2, 3) + kVertices, {noPositions}},
        {Source("p", "0 0 0", 0, 3) + kVertices, {noPositions}},
        {kSquare + kVertices + triangles + Input("NORMAL", "x", 1) + "<p>0 0 1 0 2 0</p></triangles>",
         {"ERROR: source \"x\" not found as <source> for <input>"}},
        {kSquare + kVertices + "<triangles count='1'><p>0 1 2</p></triangles>",
         {"ERROR: No vertices defined in mesh "}},
        {kSquare + kVertices + "<triangles count='9'>" + Input("VERTEX", "v", 2147483647) +
             "<p>0 1 2</p></triangles>",
         {}},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.mesh);
        const ColladaScene scene = LoadMesh(test.mesh);
        EXPECT_TRUE(scene.loaded.isRead);
        EXPECT_FALSE(MeshOf(scene));
        EXPECT_EQ(scene.Notices(), test.notices);
    }
}

TEST(ColladaGeometry, PrimitivesWithoutPolygonsLackNothing) {
    const ColladaScene scene =
        LoadMesh(kSquare + kVertices + "<triangles count='0'/><trifans count='0'/><triangles count='1'>" +
                 kVertexInput + "<p>0 1 2</p></triangles>");
    ASSERT_TRUE(MeshOf(scene));
    EXPECT_EQ(MeshOf(scene)->CountPolygons(), 1);
    EXPECT_EQ(scene.loaded.importer->GetMissingContent(), "");
}

/// An accessor may choose some values of its array.
TEST(ColladaGeometry, SourcesUseAPartOfTheirArrays) {
    const ColladaScene scene = LoadMesh(
        "<source id='p'><float_array>9 9 9 1 2 3 8 8 8 4 5 6 7 7</float_array><technique_common>"
        "<accessor count='2' stride='6' offset='3'/></technique_common></source>"
        "<vertices id='v'><input semantic='POSITION' source='#p'/><input semantic='NORMAL' source='#n'/>"
        "</vertices>");
    ASSERT_TRUE(MeshOf(scene));
    ASSERT_EQ(MeshOf(scene)->GetControlPointsCount(), 2);
    EXPECT_TRUE(MeshOf(scene)->GetControlPointAt(1).IsEqual3({4, 5, 6, 1}));
    EXPECT_EQ(MeshOf(scene)->GetNormalElement(), nullptr);
    EXPECT_EQ(scene.loaded.importer->GetMissingContent(), "Geometry \"g\" has no usable source for NORMAL.");
}

TEST(ColladaGeometry, SourcesCanShareAnArray) {
    const auto accessor = [](int offset) {
        return "<technique_common><accessor source='#all' count='3' stride='6' offset='" +
               std::to_string(offset) + "'/></technique_common></source>";
    };
    const ColladaScene scene =
        LoadMesh("<source id='p'>" + accessor(0) +
                 "<source id='n'><float_array id='all'>0 0 0 0 0 1  1 0 0 0 0 1  0 1 0 0 0 1</float_array>" +
                 accessor(3) + kVertices + "<triangles count='1'>" + kVertexInput + Input("NORMAL", "n", 0) +
                 "<p>0 1 2</p></triangles>");
    ASSERT_TRUE(MeshOf(scene));
    EXPECT_TRUE(MeshOf(scene)->GetControlPointAt(2).IsEqual3({0, 1, 0, 1}));
    ASSERT_TRUE(MeshOf(scene)->GetNormalElement());
    EXPECT_EQ(MeshOf(scene)->GetNormalElement()->RequireDirectArray()[2].z, 1);
}

TEST(ColladaGeometry, CountsAreNoPromise) {
    const ColladaScene scene = LoadMesh(Source("p", "1 2 3 4 5", 2147483647, 3) + kVertices);
    ASSERT_TRUE(MeshOf(scene));
    EXPECT_EQ(MeshOf(scene)->GetControlPointsCount(), 2);
    EXPECT_TRUE(MeshOf(scene)->GetControlPointAt(1).IsEqual3({4, 5, 0, 1}));
}

}  // namespace
}  // namespace fbxkit::test
