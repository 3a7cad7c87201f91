#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/geometry/mesh.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/shading/surface_lambert.h"
#include "tests/dxf/drawing.h"

namespace fbxkit {
namespace {

using namespace test;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

using Names = std::vector<std::string>;

const std::string kTriangle = Face("8 Wall", {"0 0 0", "2 0 0", "2 3 4", "2 3 4"});
const std::string kQuad = Face("8 wall", {"0 0 0", "2 3 4", "0 3 4", "-1 1 1"});
const std::string kPolyface = "0 POLYLINE 8 Wall 62 3 70 64 " + Vertex("10 0 20 0 30 0") +
                              Vertex("10 1 20 0 30 0") + Vertex("10 1 20 1 30 0") + Vertex("10 0 20 1 30 0") +
                              VertexFace("71 1 72 -2 73 3 74 4") + VertexFace("62 5 71 1 72 2 73 3") +
                              "0 SEQEND ";

Names ChildNames(const FbxNode* node) {
    Names names;
    for (int i = 0; node && i < node->GetChildNodeCount(); ++i)
        names.push_back(node->GetChildNodeAt(i)->GetName());
    return names;
}

std::vector<double> Components(const FbxVec4& v) {
    return {v.x, v.y, v.z, v.w};
}

const FbxMesh* MeshOf(const Drawing& drawing, const char* node) {
    const FbxNode* found = drawing.loaded.Find<FbxNode>(node);
    return found ? found->GetMesh() : nullptr;
}

TEST(Dxf, FacesOfALayerBecomeOneMeshWithSharedPoints) {
    for (const char* lineEnd : {"\n", "\r\n", "\r"}) {
        const Drawing drawing(Section("ENTITIES", kTriangle + "0 LINE 8 Wall 10 7 " + kQuad) + "0 EOF ", {},
                              lineEnd);
        ASSERT_TRUE(drawing.loaded.isRead) << drawing.loaded.Message();
        EXPECT_THAT(ChildNames(drawing.GetRoot()), ElementsAre("Wall"))
            << "layer names ignore the letter case";
        const FbxMesh* const mesh = MeshOf(drawing, "Wall");
        ASSERT_NE(mesh, nullptr);
        EXPECT_THAT(mesh->GetPolygonStarts(), ElementsAre(0, 3, 7));
        EXPECT_THAT(mesh->GetPolygonVertices(), ElementsAre(0, 1, 2, 0, 2, 3, 4));
        EXPECT_THAT(Components(mesh->GetControlPointAt(2)), ElementsAre(2, 4, -3, 1)) << "Y points up";
    }
}

TEST(Dxf, StandsUprightWhateverTheReferenceNode) {
    const std::string text = Section("ENTITIES", kTriangle);
    const Drawing with(text);
    EXPECT_EQ(with.loaded.scene->GetGlobalSettings()->GetAxisConvention(), FbxAxisConvention(3, -2, 0));
    EXPECT_THAT(Numbers(with.GetRoot()->LclRotation().Get()), ElementsAre(90, 0, 0));

    const Drawing without(text, [](FbxIOSettings& settings) {
        settings.WriteBool("Import|AdvOptGrp|Dxf|ReferenceNode", false);
    });
    EXPECT_EQ(without.loaded.scene->GetGlobalSettings()->GetAxisConvention(), FbxAxisConvention());
    EXPECT_THAT(ChildNames(without.loaded.scene->GetRootNode()), ElementsAre("Wall"));
}

TEST(Dxf, WeldsOnlyWhatIsEqualAndOnlyWhenAsked) {
    const std::string text =
        Section("ENTITIES", Face("8 A", {"0 0 0", "1 0 0", "1 1 0", "1 1 0"}) +
                                Face("8 A", {"0.0000009 0 0", "1 1 -0.0000009", "0 1 0", "0 1 0"}) +
                                Face("8 A", {"0.000002 0 0", "1 1 1", "0 1 1", "0 1 1"}));
    EXPECT_EQ(MeshOf(Drawing(text), "A")->GetControlPointsCount(), 7);
    const Drawing apart(text, [](FbxIOSettings& settings) {
        settings.WriteBool("Import|AdvOptGrp|Dxf|WeldVertices", false);
    });
    EXPECT_EQ(MeshOf(apart, "A")->GetControlPointsCount(), 9);
}

TEST(Dxf, AFaceWithoutAFourthCornerIsATriangle) {
    const Drawing drawing(Section("ENTITIES", Face("8 A", {"5 5 0", "6 5 0", "6 6 0"})));
    ASSERT_NE(MeshOf(drawing, "A"), nullptr);
    EXPECT_THAT(MeshOf(drawing, "A")->GetPolygonStarts(), ElementsAre(0, 3));
}

TEST(Dxf, RepeatedCornersMakeTrianglesOrNothing) {
    const char *a = "0 0 0", *b = "1 0 0", *c = "1 1 0";
    const std::pair<std::string, bool> cases[] = {
        {Face("8 A", {a, a, b, c}), true},  {Face("8 A", {a, b, b, c}), true},
        {Face("8 A", {a, b, c, c}), true},  {Face("8 A", {a, b, c, a}), true},
        {Face("8 A", {a, b, a, c}), false}, {Face("8 A", {a, b, c, b}), false},
        {Face("8 A", {a, a, b, b}), false}};
    for (const bool welds : {true, false}) {
        for (const auto& [face, isTriangle] : cases) {
            const Drawing drawing(Section("ENTITIES", face), [&](FbxIOSettings& settings) {
                settings.WriteBool("Import|AdvOptGrp|Dxf|WeldVertices", welds);
            });
            EXPECT_TRUE(drawing.loaded.isRead);
            const FbxMesh* const mesh = MeshOf(drawing, "A");
            const std::vector<int> expected = isTriangle ? std::vector<int>{0, 1, 2} : std::vector<int>();
            const std::span<const std::int32_t> corners =
                mesh ? mesh->GetPolygonVertices() : std::span<const std::int32_t>();
            EXPECT_EQ(std::vector<int>(corners.begin(), corners.end()), expected) << face;
        }
    }
}

TEST(Dxf, ReadsPolyfaceMeshes) {
    const Drawing drawing(Section("ENTITIES", kTriangle + kPolyface));
    const FbxMesh* const mesh = MeshOf(drawing, "Wall");
    ASSERT_NE(mesh, nullptr);
    EXPECT_THAT(mesh->GetPolygonStarts(), ElementsAre(0, 3, 7, 10));
    EXPECT_THAT(mesh->GetPolygonVertices(), ElementsAre(0, 1, 2, 3, 4, 5, 6, 3, 4, 5));
    EXPECT_THAT(*mesh->GetMaterialIndices(), ElementsAre(-1, 0, 1)) << "one for each colour";
}

TEST(Dxf, PolyfaceWithoutItsPointsLosesTheMeshAndNothingElse) {
    for (const char* corner : {"2", "2147483647", "-2147483648"}) {
        const Drawing drawing(
            Section("ENTITIES", Face("8 B", {"0 0 0", "1 0 0", "1 1 0", "1 1 0"}) + "0 POLYLINE 8 A " +
                                    Vertex("10 0") + VertexFace(std::string("71 1 72 1 73 3 74 ") + corner)));
        EXPECT_TRUE(drawing.loaded.isRead);
        EXPECT_THAT(ChildNames(drawing.GetRoot()), ElementsAre("B"));
        EXPECT_EQ(drawing.loaded.Status().GetCode(), kStatusIndexOutOfRange);
    }
}

TEST(Dxf, SurfacesOfOtherKindsAreReported) {
    const std::pair<const char*, const char*> cases[] = {
        {"0 LINE 8 A 10 7 ", ""},
        {"0 POLYLINE 8 A 70 8 ", ""},
        {"0 POLYLINE 8 A 70 17 ", "polygon mesh"},
        {"0 3DSOLID 8 A ", "3DSOLID"},
        {"0 EXTRUDEDSURFACE 8 A ", "EXTRUDEDSURFACE"},
    };
    for (const auto& [entity, kind] : cases) {
        const Drawing drawing(Section("ENTITIES", kTriangle + entity));
        EXPECT_NE(MeshOf(drawing, "Wall"), nullptr);
        const std::string text = "The drawing has surfaces of a kind that can't be read: ";
        EXPECT_EQ(drawing.loaded.importer->GetMissingContent(), *kind ? text + kind : "");
    }
}

TEST(Dxf, DerivationDecidesWhatBecomesANode) {
    const std::string text = Section("ENTITIES", kTriangle + kPolyface + kQuad);
    const Drawing byEntity(text, WithDerivation(1));
    EXPECT_THAT(ChildNames(byEntity.GetRoot()), ElementsAre("3DFACE", "POLYLINE", "3DFACE1"));
    EXPECT_THAT(MeshOf(byEntity, "3DFACE")->GetPolygonVertices(), ElementsAre(0, 1, 2));
    EXPECT_EQ(byEntity.loaded.Find<FbxNode>("3DFACE")->GetMaterialCount(), 0);
    EXPECT_EQ(byEntity.loaded.Find<FbxNode>("POLYLINE")->GetMaterialCount(), 2);

    const Drawing byBlock(text, WithDerivation(2));
    EXPECT_THAT(ChildNames(byBlock.GetRoot()), ElementsAre("ENTITIES"));
    EXPECT_EQ(MeshOf(byBlock, "ENTITIES")->CountPolygons(), 4);
}

TEST(Dxf, NothingIsBlackForWantOfAColor) {
    for (int derivation : {0, 1, 2}) {
        const Drawing plain(Section("ENTITIES", kTriangle), WithDerivation(derivation));
        EXPECT_EQ(plain.GetRoot()->GetChildNodeAt(0)->GetMaterialCount(), 0);
    }
}

TEST(Dxf, ColorsComeFromTheEntityOrItsLayer) {
    const std::initializer_list<const char*> corners = {"0 0 0", "1 0 0", "1 1 0", "1 1 0"};
    const Drawing drawing(Layers("0 LAYER 2 Off 62 -3 0 LAYER 2 Like_Off 0 LAYER 2 Grey 62 250 ") +
                          Section("ENTITIES", Face("8 Off", corners) + Face("8 Like_Off 62 7", corners) +
                                                  Face("8 grey 62 256", corners)));
    const auto find = [&](const char* name) { return drawing.loaded.Find<FbxNode>(name); };
    const auto color = [&](const char* name) {
        return Numbers(find(name)->GetSrcObject<FbxSurfaceLambert>()->DiffuseColor().Get());
    };
    EXPECT_THAT(color("Off"), ElementsAre(0, 1, 0));
    EXPECT_THAT(color("Like Off"), ElementsAre(1, 1, 1));
    EXPECT_THAT(color("grey"), ElementsAre(0.33, 0.33, 0.33));
    EXPECT_FALSE(find("Off")->GetVisibilityValue());
    EXPECT_FALSE(find("Off")->Show().Get());
    EXPECT_FALSE(find("Like Off")->Show().Get()) << "a layer without colour follows the one before it";
    EXPECT_TRUE(find("grey")->Show().Get());
    EXPECT_NE(drawing.loaded.Find<FbxSurfaceLambert>("Material0"), nullptr);
}

TEST(Dxf, TellsWhetherTheDrawingIsWhole) {
    const std::pair<std::string, bool> cases[] = {
        {"0 EOF", true},
        {"\xEF\xBB\xBF" + Section("ENTITIES", kTriangle), true},
        {"0 SECTION 2 HEADER 9 $X 1 EOF 0 ENDSEC " + Section("ENTITIES", kTriangle), true},
        {"", false},
        {"0 SECTION 2 HEADER 0 ENDSEC ", false},
        {"0 SECTION 2 ENTITIES " + kTriangle, false},
        {"0 SECTION 2 TABLES 0 TABLE 2 LAYER 0 LAYER 2 A", false},
    };
    for (const auto& [text, isWhole] : cases) {
        const Drawing drawing(text);
        EXPECT_EQ(drawing.loaded.isRead, isWhole) << text;
        EXPECT_EQ(drawing.loaded.Message(), isWhole ? "" : "The file ends before the drawing does") << text;
    }
    const TemporaryFolder folder;
    const LoadedScene binary(folder.Write("binary.dxf", "AutoCAD Binary DXF\r\n\x1a"));
    EXPECT_EQ(binary.Message(), "Binary DXF files can't be read. Save the drawing as a text DXF file.");
    const Drawing cut("0 SECTION 2 ENTITIES " + kTriangle + kQuad, WithDerivation(1));
    EXPECT_FALSE(cut.loaded.isRead);
    EXPECT_THAT(ChildNames(cut.loaded.scene->GetRootNode()), IsEmpty()) << "the first faces";

    LoadedScene missing(std::string("/nowhere/drawing.dxf"));
    EXPECT_FALSE(missing.isRead);
    EXPECT_EQ(missing.Message(), "File not opened");
}

}  // namespace
}  // namespace fbxkit
