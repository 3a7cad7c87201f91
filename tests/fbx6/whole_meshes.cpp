// What a host sees of the meshes of an FBX 6 file, once all their parts are connected.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/sub_div.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/surface_phong.h"
#include "tests/fbx6/text_scene.h"

namespace fbxkit {
namespace {

using test::LoadedScene;
using test::LoadText;
using test::ObjectSections;
using testing::ElementsAre;

constexpr std::string_view kPart = R"(
    Model: "Model::Part", "Mesh" {
        Version: 232
        Properties60:  {
            Property: "Size", "double", "",100
        }
        Vertices: 0,0,0,1,0,0,1,1,0,0,1,0
        PolygonVertexIndex: 0,1,-3,2,3,-1
        LayerElementMaterial: 0 {
            MappingInformationType: "AllSame"
            ReferenceInformationType: "IndexToDirect"
            Materials: 0
        }
        LayerElementTexture: 0 {
            MappingInformationType: "ByPolygon"
            ReferenceInformationType: "IndexToDirect"
            TextureId: 1,0
        }
        Layer: 0 {
            LayerElement:  {
                Type: "LayerElementMaterial"
                TypedIndex: 0
            }
            LayerElement:  {
                Type: "LayerElementTexture"
                TypedIndex: 0
            }
        }
    }
)";

TEST(Fbx6WholeMeshes, ShowTheTexturesOfTheirPolygons) {
    const auto loaded = LoadText(ObjectSections(std::string(kPart) + R"(
    Material: "Material::Wall", "" { ShadingModel: "phong" }
    Texture: "Texture::Brick", "TextureVideoClip" { FileName: "brick.png" }
    Texture: "Texture::Moss", "TextureVideoClip" { FileName: "moss.png" })") +
                                 R"(
Connections: {
    Connect: "OO", "Model::Part", "Model::Scene"
    Connect: "OO", "Material::Wall", "Model::Part"
    Connect: "OO", "Texture::Brick", "Model::Part"
    Connect: "OO", "Texture::Moss", "Model::Part"
}
)");
    ASSERT_TRUE(loaded->isRead) << loaded->Message();
    const FbxNode* part = loaded->Find<FbxNode>("Part");
    const auto& materials = *part->GetMesh()->GetLayer(0)->GetMaterials();
    ASSERT_EQ(materials.mappingMode, FbxMappingMode::kByPolygon);
    const auto textureAt = [&](std::size_t polygon) {
        const auto* material = part->GetSrcObject<FbxSurfacePhong>(materials.indexArray[polygon]);
        return std::string(material->DiffuseColor().GetSrcObject<FbxFileTexture>()->GetName());
    };
    EXPECT_EQ(textureAt(0), "Moss");
    EXPECT_EQ(textureAt(1), "Brick");
}

/// Polygons name materials by their numbers on the node.
TEST(Fbx6WholeMeshes, CanHaveAMaterialTwice) {
    std::string model(kPart);
    model.replace(model.find("AllSame"), 7, "ByPolygon");
    model.replace(model.find("Materials: 0"), 12, "Materials: 2,1");
    const auto loaded = LoadText(ObjectSections(model + R"(
    Material: "Material::Wall", "" { ShadingModel: "phong" }
    Material: "Material::Roof", "" { ShadingModel: "phong" })") +
                                 R"(
Connections: {
    Connect: "OO", "Model::Part", "Model::Scene"
    Connect: "OO", "Material::Wall", "Model::Part"
    Connect: "OO", "Material::Wall", "Model::Part"
    Connect: "OO", "Material::Roof", "Model::Part"
}
)");
    ASSERT_TRUE(loaded->isRead) << loaded->Message();
    const FbxNode* part = loaded->Find<FbxNode>("Part");
    EXPECT_THAT(part->GetMesh()->GetLayer(0)->GetMaterials()->indexArray, ElementsAre(2, 1));
    ASSERT_EQ(part->GetMaterialCount(), 3);
    EXPECT_STREQ(part->GetMaterial(1)->GetName(), "Wall");
    EXPECT_STREQ(part->GetMaterial(2)->GetName(), "Roof");
}

TEST(Fbx6WholeMeshes, FollowTheirJoints) {
    const auto loaded = LoadText(ObjectSections(std::string(kPart) + R"(
    Model: "Model::Joint", "LimbNode" { Version: 232 }
    Deformer: "Deformer::Skin Part", "Skin" {
        Version: 100
        Link_DeformAcuracy: 50
    }
    Deformer: "SubDeformer::Cluster Joint", "Cluster" {
        Version: 100
        UserData: "", ""
        Indexes: 0,3
        Weights: 1,0.25
        Transform: 1,0,0,0,0,1,0,0,0,0,1,0,0,0,0,1
        TransformLink: 1,0,0,0,0,1,0,0,0,0,1,0,0,2,0,1
    })") + R"(
Connections: {
    Connect: "OO", "Model::Part", "Model::Scene"
    Connect: "OO", "Model::Joint", "Model::Scene"
    Connect: "OO", "Deformer::Skin Part", "Model::Part"
    Connect: "OO", "SubDeformer::Cluster Joint", "Deformer::Skin Part"
    Connect: "OO", "Model::Joint", "SubDeformer::Cluster Joint"
}
)");
    ASSERT_TRUE(loaded->isRead) << loaded->Message();
    FbxMesh* const mesh = loaded->Find<FbxNode>("Part")->GetMesh();
    const auto* skin = static_cast<const FbxSkin*>(mesh->GetDeformer(0, FbxDeformerType::kSkin));
    ASSERT_TRUE(skin && skin->GetClusterCount() == 1);
    EXPECT_EQ(skin->GetDeformAccuracy(), 50);
    const FbxCluster& cluster = *skin->GetCluster(0);
    EXPECT_EQ(cluster.GetLinkNode(), loaded->Find<FbxNode>("Joint"));
    EXPECT_THAT(cluster.GetWeights(), ElementsAre(1, 0.25));
    EXPECT_EQ(cluster.GetTransformLink().GetTranslation().y, 2);
}

/// Version 5.7 has all that belongs to a mesh in the block of its model.
TEST(Fbx5WholeMeshes, FollowTheJointsThatTheyName) {
    std::string text = R"(; FBX 5.7.0 project file
FBXHeaderExtension: { FBXVersion: 5700 }
Model: "Model::Part" {
    Type: "Mesh"
    Vertices: 0,0,0,1,0,0,1,1,0,0,1,0
    PolygonVertexIndex: 0,1,-3,2,3,-1
    Link: "Model::Joint" {
        Indexes: 0,3
        Weights: 1,0.25
    }
    Material: "Material::Red" { Diffuse: 1,0,0 }
    Children: "Model::Joint"
}
Model: "Model::Joint" { Type: "LimbNode" }
)";
    const auto bytes = std::as_bytes(std::span(text));
    const LoadedScene loaded(std::vector(bytes.begin(), bytes.end()));
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    const FbxNode* part = loaded.Find<FbxNode>("Part");
    const auto* skin = static_cast<const FbxSkin*>(part->GetMesh()->GetDeformer(0, FbxDeformerType::kSkin));
    ASSERT_TRUE(skin && skin->GetClusterCount() == 1);
    EXPECT_EQ(skin->GetCluster(0)->GetLinkNode(), part->GetChildNodeAt(0));
    EXPECT_EQ(skin->GetCluster(0)->GetLinkName(), "Joint");
    ASSERT_EQ(part->GetSrcObjectCount<FbxSurfacePhong>(), 1) << "materials belong to nodes";
}

TEST(Fbx6WholeMeshes, CanBeLevelsOfASubdivisionSurface) {
    const auto loaded = LoadText(ObjectSections(R"(
    Model: "Model::Part", "Null" { Version: 232 }
    Geometry: "Geometry::Part", "Subdiv" {
        LevelCount: 3
        CurrentLevel: 1
        Smoothness: 2
    }
    Geometry: "Geometry::Base", "Mesh" { Vertices: 0,0,0 }
)") + R"(
Connections: {
    Connect: "OO", "Model::Part", "Model::Scene"
    Connect: "OO", "Geometry::Part", "Model::Part"
    Connect: "OO", "Geometry::Base", "Model::Part"
}
)");
    ASSERT_TRUE(loaded->isRead) << loaded->Message();
    const FbxSubDiv* subDiv = loaded->Find<FbxSubDiv>("Part");
    ASSERT_TRUE(subDiv);
    EXPECT_EQ(subDiv->GetLevelCount(), 3);
    EXPECT_EQ(subDiv->GetCurrentLevel(), 1);
    EXPECT_EQ(subDiv->GetSmoothness(), 2);
    EXPECT_EQ(loaded->Find<FbxMesh>("Base")->GetControlPointsCount(), 1);
}

}  // namespace
}  // namespace fbxkit
