#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/geometry/mesh.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/surface_phong.h"
#include "tests/alembic/archive.h"

namespace fbxkit {
namespace {

using namespace test;
using testing::DoubleNear;
using testing::ElementsAre;

ArchiveProperty Node(const char* name, const char* type, ArchiveProperties parameters,
                     const std::vector<std::string>& connections = {}) {
    return Compound(name, {Text("type", type), Compound("params", std::move(parameters)),
                           Texts("connections", connections)});
}

ArchiveObject Material(const char* name, ArchiveProperties nodes) {
    return {name,
            Schema("AbcMaterial_Material_v1"),
            {Compound(".material", {Compound(".nodes", std::move(nodes))})}};
}

/// A mesh that comes before its material.
Archive LoadWithMaterial(ArchiveProperties nodes) {
    ArchiveObject mesh = Mesh("mesh", Quad());
    mesh.properties.push_back(Text(".material.assign", "/looks/red"));
    return Archive({mesh, ArchiveObject{"looks", "", {}, {Material("red", std::move(nodes))}}});
}

TEST(AlembicMaterials, ShadersBecomeMaterialsOfTheirMeshes) {
    const Archive archive = LoadWithMaterial(
        {Node("look", "lambert",
              {Scalar<float>("color", {{0.5F, 0.25F, 0.125F}}), Scalar<float>("diffuse", {{0.75F}}),
               Scalar<float>("transparency", {{0.5F, 0.5F, 0.5F}}),
               Scalar<float>("specularColor", {{1, 1, 1}}), Scalar<double>("incandescence", {{1, 1, 1}})})});
    const FbxNode& node = *archive.loaded.Find<FbxNode>("mesh");
    ASSERT_EQ(node.GetMaterialCount(), 1);
    const FbxSurfaceMaterial* const material = node.GetMaterial(0);
    EXPECT_STREQ(material->GetName(), "red");
    EXPECT_FALSE(material->Is<FbxSurfacePhong>());
    const auto& lambert = static_cast<const FbxSurfaceLambert&>(*material);
    EXPECT_THAT(Numbers(lambert.DiffuseColor().Get()), ElementsAre(0.5, 0.25, 0.125));
    EXPECT_EQ(lambert.DiffuseFactor().Get(), 0.75);
    EXPECT_THAT(Numbers(lambert.TransparentColor().Get()), ElementsAre(0.5, 0.5, 0.5));
    EXPECT_EQ(lambert.TransparencyFactor().Get(), 1) << "the colour alone would leave it opaque";
    const FbxLayerElementMaterial* const element = node.GetMesh()->GetMaterialElement();
    ASSERT_TRUE(element);
    EXPECT_EQ(element->mappingMode, FbxMappingMode::kAllSame);
    EXPECT_THAT(element->indexArray, ElementsAre(0));
}

TEST(AlembicMaterials, EccentricityIsTheWidthOfHighlights) {
    constexpr struct {
        float eccentricity;
        double shininess;
    } kCases[] = {{0.01F, 300}, {0.3F, 6.3117}, {0.9F, 2.1525}};
    for (const auto& [eccentricity, shininess] : kCases) {
        const Archive archive =
            LoadWithMaterial({Node("look", "blinn", {Scalar<float>("eccentricity", {{eccentricity}})})});
        const auto* const phong = archive.loaded.Find<FbxSurfacePhong>("red");
        ASSERT_TRUE(phong);
        EXPECT_THAT(phong->ShininessExponent().Get(), DoubleNear(shininess, 1e-3));
    }
}

TEST(AlembicMaterials, ImageFilesBecomeTextures) {
    ArchiveProperty wideName{
        "fileTextureName", 1, 13, 1, {Bytes(std::u32string(U"\u00e4\U0001F332.png\0", 7))}};
    const Archive archive = LoadWithMaterial(
        {Node("file2", "file", {wideName}),
         Node("look", "phong", {Scalar<float>("color", {{0, 0, 0}})},
              {"color", "file1.outColor.all", "specularColor", "file2.outColor", "color", "gone.outColor"}),
         Node("file1", "file", {Text("fileTextureName", "maps/skin.png")}), Node("other", "lambert", {})});
    const auto* const phong = archive.loaded.Find<FbxSurfacePhong>("red");
    ASSERT_TRUE(phong);
    EXPECT_EQ(archive.loaded.Find<FbxNode>("mesh")->GetMaterial(0), phong) << "of two shaders the first one";
    EXPECT_THAT(Numbers(phong->DiffuseColor().Get()), ElementsAre(1, 1, 1)) << "it would tint the image";
    ASSERT_EQ(phong->DiffuseColor().GetSrcObjectCount<FbxFileTexture>(), 1);
    EXPECT_EQ(phong->DiffuseColor().GetSrcObject<FbxFileTexture>()->GetFileName(),
              archive.folder.Path("maps/skin.png"));
    ASSERT_EQ(phong->SpecularColor().GetSrcObjectCount<FbxFileTexture>(), 1);
    EXPECT_EQ(phong->SpecularColor().GetSrcObject<FbxFileTexture>()->GetFileName(),
              archive.folder.Path("\u00e4\U0001F332.png"));
}

}  // namespace
}  // namespace fbxkit
