#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/attributes/camera.h"
#include "fbxkit/attributes/light.h"
#include "fbxkit/attributes/marker.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/surface_phong.h"
#include "tests/studio3ds/loaded_file.h"
#include "tests/support/spent_load.h"

namespace fbxkit::test {
namespace {

using enum Fbx3dsTag;
using testing::DoubleNear;
using testing::ElementsAre;
using testing::Pointwise;

/// A roof of two triangles with the ridge from (0, 0, 1) to (0, 1, 1).
const std::string kPoints = Chunk(POINT_ARRAY, Shorts({4}), Floats({0, 0, 1, 0, 1, 1, -1, 0, 0, 1, 0, 0}));
const std::string kFaces = Shorts({2, 0, 1, 2, 0, 1, 0, 3, 0});
std::string Mesh(std::string_view name, const std::string& faceParts = "", const std::string& others = "") {
    return Chunk(NAMED_OBJECT, Text(name),
                 Chunk(N_TRI_OBJECT, kPoints, others, Chunk(FACE_ARRAY, kFaces, faceParts)));
}

std::vector<std::vector<double>> Points(const FbxMesh& mesh) {
    std::vector<std::vector<double>> points;
    for (const FbxVec4& point : mesh.GetControlPoints()) points.push_back({point.x, point.y, point.z});
    return points;
}

TEST(Studio3dsObjects, ComeWithoutMotionsAsTheyStand) {
    // Equal names are those that an exporter cut off.
    const std::string matrix = Chunk(MESH_MATRIX, Floats({1, 0, 0, 0, 1, 0, 0, 0, 1, 5, 5, 5}));
    const std::string objects = Chunk(MDATA, Chunk(MASTER_SCALE, Floats({0.5})), Mesh("Roof", "", matrix),
                                      Chunk(NAMED_OBJECT, Text("Roof"), Chunk(N_TRI_OBJECT)));
    const Loaded3ds file(objects);
    ASSERT_TRUE(file.loaded.isRead) << file.loaded.Message();
    const FbxNode* top = file.loaded.scene->GetRootNode()->GetChildNodeAt(0);
    EXPECT_STREQ(top->GetName(), "Fbx_Root");
    EXPECT_NEAR(top->LclScaling().Get().x, 1.27, 1e-9);
    ASSERT_EQ(top->GetChildNodeCount(), 2);
    EXPECT_EQ(top->GetChildNodeAt(1)->GetMesh()->CountPolygons(), 0);
    const FbxMesh* mesh = top->GetChildNodeAt(0)->GetMesh();
    EXPECT_THAT(Points(*mesh), ElementsAre(ElementsAre(0, 1, 0), ElementsAre(0, 1, -1), ElementsAre(-1, 0, 0),
                                           ElementsAre(1, 0, 0)));
    EXPECT_THAT(mesh->GetPolygonVertices(), ElementsAre(0, 1, 2, 1, 0, 3));

    const Loaded3ds scaled(objects, {"ReferenceNode", "Rescaling"});
    EXPECT_THAT(Points(*scaled.Node("Roof")->GetMesh())[0], ElementsAre(0, 0.5, 0));
    EXPECT_EQ(scaled.Node("Roof")->GetParentNode(), scaled.loaded.scene->GetRootNode());
    EXPECT_EQ(Loaded3ds(objects, {"Mesh"}).Node("Roof")->GetNodeAttribute(), nullptr);
}

TEST(Studio3dsObjects, HaveSharpEdgesBetweenSmoothingGroups) {
    struct Case {
        int first, second;
        Off off;
        int pointCount;
    };
    const Case cases[] = {
        {1, 2, {}, 6}, {1, 3, {}, 4}, {0, 0, {}, 4}, {0, 1, {}, 6}, {1, 2, {"Smoothgroup"}, 4}};
    for (const auto& [first, second, off, pointCount] : cases) {
        SCOPED_TRACE(testing::Message() << first << " and " << second);
        const Loaded3ds file(Chunk(MDATA, Mesh("Roof", Chunk(SMOOTH_GROUP, Raw<std::int32_t>(first),
                                                             Raw<std::int32_t>(second)))),
                             off);
        const FbxMesh* mesh = file.Node("Roof")->GetMesh();
        EXPECT_EQ(mesh->GetControlPointsCount(), pointCount);
        FbxVec4 normal;
        ASSERT_TRUE(mesh->CornerNormalAt(0, 0, normal));
        EXPECT_NEAR(normal.x, pointCount == 4 ? 0 : -std::sqrt(0.5), 1e-6);
        EXPECT_GT(normal.y, 0.5);
    }
}

// Materials

std::string Percent(int percent) {
    return Chunk(INT_PERCENTAGE, Shorts({percent}));
}
std::string Color(int red, int green, int blue) {
    return Chunk(COLOR_24, Raw(std::array{char(red), char(green), char(blue)}));
}
std::string Material(std::string_view name, const std::string& parts) {
    return Chunk(MAT_ENTRY, Chunk(MAT_NAME, Text(name)), parts);
}
std::string Group(std::string_view material, int face) {
    return Chunk(MSH_MAT_GROUP, Text(material), Shorts({1, face}));
}

TEST(Studio3dsMaterials, KeepTheirColorsAndStrengths) {
    const Loaded3ds file(Chunk(
        MDATA, Material("Lamp", Chunk(MAT_DIFFUSE, Color(255, 0, 51)) + Chunk(MAT_SHININESS, Percent(30)) +
                                    Chunk(MAT_SHIN2PCT, Percent(75)) + Chunk(MAT_TRANSPARENCY, Percent(40)) +
                                    Chunk(MAT_SELF_ILPCT, Percent(50)) +
                                    Chunk(Fbx3dsTag(0xA08A)))));  // what nobody knows is passed over
    const auto* lamp = file.loaded.Find<FbxSurfacePhong>("Lamp");
    ASSERT_NE(lamp, nullptr);
    EXPECT_THAT(Numbers(lamp->DiffuseColor().Get()), Pointwise(DoubleNear(1e-6), {1.0, 0.0, 0.2}));
    EXPECT_THAT(Numbers(lamp->EmissiveColor().Get()), Pointwise(DoubleNear(1e-6), {1.0, 0.0, 0.2}));
    EXPECT_NEAR(lamp->ShininessExponent().Get(), 64, 1e-4);
    EXPECT_NEAR(lamp->SpecularFactor().Get(), 1, 1e-6);
    EXPECT_NEAR(lamp->TransparencyFactor().Get(), 0.4, 1e-6);
    EXPECT_NEAR(lamp->EmissiveFactor().Get(), 0.5, 1e-6);
}

TEST(Studio3dsMaterials, BringTheirOwnTextures) {
    const std::string map = Chunk(MAT_MAPNAME, Text("../BRICKS.TGA"));
    const std::string placed = Percent(50) + Chunk(MAT_MAP_TILING, Shorts({1})) +
                               Chunk(MAT_MAP_USCALE, Floats({2})) + Chunk(MAT_MAP_UOFFSET, Floats({0.25}));
    const std::string texVerts = Chunk(TEX_VERTS, Shorts({4}), Floats({0, 0, 0, 1, 1, 0, 1, 1}));
    const Loaded3ds file(Chunk(
        MDATA, Material("Wall", Chunk(MAT_TEXMAP, map, placed)), Material("Plain", ""),
        Material("Both", Chunk(MAT_TEXMAP, map) + Chunk(MAT_TEX2MAP, Chunk(MAT_MAPNAME, Text("DIRT.TGA")))),
        Mesh("House", Group("Wall", 1) + Group("Plain", 0), texVerts),
        Mesh("Shed", Group("Both", 0) + Group("Both", 1), texVerts)));

    const auto texturesOf = [&](std::string_view name) {
        return file.loaded.Find<FbxSurfacePhong>(name)->DiffuseColor().GetSrcObjects<FbxFileTexture>();
    };
    ASSERT_EQ(texturesOf("Wall").size(), 1U);
    const FbxFileTexture& bricks = *texturesOf("Wall")[0];
    EXPECT_EQ(bricks.GetFileName(), FbxPathClean(file.folder.Path("../BRICKS.TGA")));
    EXPECT_EQ(bricks.WrapModeU().Get(), FbxTexture::WrapMode::kClamp);
    EXPECT_TRUE(bricks.UseMaterial().Get());
    EXPECT_THAT(Numbers(bricks.Scaling().Get()), ElementsAre(2, 1, 1));
    EXPECT_THAT(Numbers(bricks.Translation().Get()), ElementsAre(-1, 0, 0));
    EXPECT_THAT(texturesOf("Plain"), ElementsAre());
    EXPECT_EQ(texturesOf("Both").size(), 2U);

    const FbxNode* house = file.Node("House");
    ASSERT_EQ(house->GetMaterialCount(), 2);
    EXPECT_STREQ(house->GetMaterial(0)->GetName(), "Wall");
    EXPECT_THAT(*house->GetMesh()->GetMaterialIndices(), ElementsAre(1, 0));
    EXPECT_EQ(house->GetMesh()->CornerUVIndexAt(1, 2), 3);
}

TEST(Studio3dsMaterials, FindTexturesOfOtherMachinesBesideTheFile) {
    for (const char* name : {"C:\\maps\\WOOD.PNG", "\\\\server\\WOOD.PNG", "/home/ann/WOOD.PNG"}) {
        const Loaded3ds file(Chunk(MDATA, Material("M", Chunk(MAT_TEXMAP, Chunk(MAT_MAPNAME, Text(name))))));
        const auto textures = file.loaded.scene->GetSrcObjects<FbxFileTexture>();
        ASSERT_EQ(textures.size(), 1U);
        EXPECT_EQ(textures[0]->GetFileName(), file.folder.Path("WOOD.PNG"));
    }
}

/// Nodes share the mesh of an object, but each has its own list of materials.
TEST(Studio3dsMaterials, OfCopiesEndWithTheBudget) {
    std::string nodes;
    for (int i = 0; i < 20; ++i)
        nodes += Node(OBJECT_NODE_TAG, i, -1, "House", Chunk(INSTANCE_NAME, Text(std::to_string(i))));
    const Loaded3ds file(Chunk(MDATA, Material("Wall", ""), Material("Plain", ""),
                               Mesh("House", Group("Wall", 1) + Group("Plain", 0))) +
                             Chunk(KFDATA, nodes),
                         {}, LeavingBudget(3000));
    EXPECT_EQ(file.Node("House.1")->GetMaterialCount(), 2);
    EXPECT_EQ(file.Node("House.1")->GetMesh(), file.Node("House.0")->GetMesh());
    EXPECT_EQ(file.Node("House.19")->GetMesh(), nullptr) << "it would have wrong colours";
    EXPECT_EQ(file.loaded.importer->GetMissingContent(),
              "The scene is too large: copies of meshes are missing");
}

// Lights and cameras

TEST(Studio3dsObjects, LightsAndCamerasStandWhereTheFileSays) {
    const std::string objects = Chunk(
        MDATA, Chunk(AMBIENT_LIGHT, Color(0, 64, 128)), Chunk(SOLID_BGND, Chunk(COLOR_F, Floats({0, 1, 0}))),
        Chunk(NAMED_OBJECT, Text("Bulb"),
              Chunk(N_DIRECT_LIGHT, Floats({1, 2, 3}), Chunk(COLOR_F, Floats({1, 0, 0})),
                    Chunk(DL_MULTIPLIER, Floats({0.5})))),
        Chunk(
            NAMED_OBJECT, Text("Beam"),
            Chunk(N_DIRECT_LIGHT, Floats({0, 0, 9}),
                  Chunk(DL_SPOTLIGHT, Floats({4, 5, 6, 30, 40}), Chunk(DL_SPOT_PROJECTOR, Text("BAT.TGA"))))),
        Chunk(NAMED_OBJECT, Text("Eye"),
              Chunk(N_CAMERA, Floats({7, 0, 0, 0, 0, 8, 15, 48}), Chunk(CAM_RANGES, Floats({1, 100})))));
    const Loaded3ds file(objects, {"Rescaling"});
    ASSERT_TRUE(file.loaded.isRead) << file.loaded.Message();
    EXPECT_THAT(Numbers(file.loaded.scene->GetGlobalSettings()->AmbientColor().Get()),
                ElementsAre(0, 0.25, 0.5));

    const FbxNode* bulb = file.Node("Bulb");
    EXPECT_THAT(Numbers(bulb->LclTranslation().Get()), ElementsAre(1, 3, -2));
    EXPECT_EQ(bulb->GetLight()->LightType().Get(), FbxLight::Type::kPoint);
    EXPECT_EQ(bulb->GetLight()->Intensity().Get(), 50);
    EXPECT_THAT(Numbers(bulb->GetLight()->Color().Get()), ElementsAre(1, 0, 0));

    const FbxNode* beam = file.Node("Beam");
    EXPECT_EQ(beam->GetLight()->LightType().Get(), FbxLight::Type::kSpot);
    EXPECT_EQ(beam->GetLight()->InnerAngle().Get(), 30);
    EXPECT_EQ(beam->GetLight()->OuterAngle().Get(), 40);
    EXPECT_EQ(beam->GetLight()->FileName().Get(), "BAT.TGA");
    ASSERT_EQ(beam->GetLookAtTarget(), file.Node("Beam.Target"));
    EXPECT_THAT(Numbers(beam->GetLookAtTarget()->LclTranslation().Get()), ElementsAre(4, 6, -5));
    EXPECT_NE(beam->GetLookAtTarget()->GetMarker(), nullptr);

    const FbxNode* eye = file.Node("Eye");
    const FbxCamera& camera = *eye->GetCamera();
    EXPECT_EQ(camera.FieldOfView().Get(), 50);
    EXPECT_EQ(camera.FocalLength().Get(), 48);
    EXPECT_EQ(camera.Roll().Get(), 15);
    EXPECT_EQ(camera.GetFarPlane(), 1000);
    EXPECT_THAT(Numbers(camera.BackgroundColor().Get()), ElementsAre(0, 1, 0));
    EXPECT_THAT(Numbers(eye->GetLookAtTarget()->LclTranslation().Get()), ElementsAre(0, 8, 0));

    const Loaded3ds without(objects, {"Light", "Camera"});
    EXPECT_EQ(without.loaded.scene->GetRootNode()->GetChildNodeCount(true), 1);
}

}  // namespace
}  // namespace fbxkit::test
