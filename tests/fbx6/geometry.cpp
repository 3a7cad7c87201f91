// Geometry as files before version 7 have it: in the block of its model, with lists instead of arrays.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/deformation/blend_shape.h"
#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/fileio/fbx/legacy/connections.h"
#include "fbxkit/fileio/fbx/legacy/engine.h"
#include "fbxkit/fileio/fbx/legacy/finish_geometry.h"
#include "fbxkit/fileio/fbx/legacy/version5_layers.h"
#include "fbxkit/fileio/fbx/objects/object_readers.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/nurbs.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/surface_phong.h"
#include "tests/fbx_fields/opened_file.h"
#include "tests/support/loaded_scene.h"

namespace fbxkit {
namespace {

using test::BytesOf;
using test::OpenedFile;
using testing::ElementsAre;

std::vector<double> Numbers(const FbxVec4& vector) {
    return {vector.x, vector.y, vector.z};
}

/// A scene with the node "Part", whose block this is.
template <class Geometry, bool (*read)(FbxReadEngine&, Geometry&)>
struct GeometryBlock {
    explicit GeometryBlock(const std::string& block, int version = 6100)
        : opened(BytesOf("; FBX 6.1.0 project file\nFBXHeaderExtension:  {\n\tFBXVersion: " +
                         std::to_string(version) + "\n}\n" + block)) {
        node->SetNodeAttribute(geometry);
        engine.RegisterObject("Model::Part", *node);
        isRead = read(engine, *geometry);
    }
    const char* Message() const { return engine.status.GetMessage().GetText(); }

    OpenedFile opened;
    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxImporter* importer = FbxImporter::Create(manager.get(), "");
    FbxScene* scene = FbxScene::Create(manager.get(), "");
    FbxNode* node = FbxNode::CreateInContainer(scene, "Part");
    Geometry* geometry = Geometry::CreateInContainer(scene, "");
    FbxLegacyReadEngine engine{*importer, opened.file, *scene};
    bool isRead = false;
};
using MeshBlock = GeometryBlock<FbxMesh, ReadMeshFields>;
using NurbsBlock = GeometryBlock<FbxNurbs, ReadNurbsFields>;

/// Two triangles.
const std::string kShape = R"(
    Vertices: 0,0,0,1,0,0
    ,1,1,0,0,1,0.5
    PolygonVertexIndex: 0,1,-3,2,3,-1
    Edges: 0,1,2,3,4
    GeometryVersion: 124
)";

TEST(Fbx6Meshes, ReadFromListsOfValues) {
    const MeshBlock mesh(kShape + R"(
    LayerElementNormal: 0 {
        Version: 101
        Name: ""
        MappingInformationType: "ByVertice"
        ReferenceInformationType: "Direct"
        Normals: 0,0,1,0,0,1,0,1,0,0,0,1
    }
    LayerElementSmoothing: 0 {
        Version: 101
        MappingInformationType: "ByPolygon"
        ReferenceInformationType: "Direct"
        Smoothing: 0,5
    }
    LayerElementUV: 0 {
        Version: 101
        Name: "map1"
        MappingInformationType: "ByPolygonVertex"
        ReferenceInformationType: "IndexToDirect"
        UV: 0,0,0.5,1
        UVIndex: 0,1,0,1,0,-1
    }
    LayerElementMaterial: 0 {
        Version: 101
        MappingInformationType: "ByPolygon"
        ReferenceInformationType: "IndexToDirect"
        Materials: 1,0
    }
    Layer: 0 {
        Version: 100
        LayerElement:  {
            Type: "LayerElementNormal"
            TypedIndex: 0
        }
        LayerElement:  {
            Type: "LayerElementSmoothing"
            TypedIndex: 0
        }
        LayerElement:  {
            Type: "LayerElementMaterial"
            TypedIndex: 0
        }
        LayerElement:  {
            Type: "LayerElementUV"
            TypedIndex: 0
        }
    }
)");
    ASSERT_TRUE(mesh.isRead);
    EXPECT_STREQ(mesh.Message(), "");
    ASSERT_EQ(mesh.geometry->GetControlPointsCount(), 4);
    EXPECT_THAT(Numbers(mesh.geometry->GetControlPointAt(3)), ElementsAre(0, 1, 0.5));
    EXPECT_THAT(mesh.geometry->GetPolygonVertices(), ElementsAre(0, 1, 2, 2, 3, 0));
    EXPECT_EQ(mesh.geometry->GetMeshEdgeCount(), 5);
    const FbxElementLayer& layer = *mesh.geometry->GetLayer(0);
    EXPECT_THAT(Numbers(layer.GetNormals()->RequireDirectArray()[2]), ElementsAre(0, 1, 0));
    EXPECT_THAT(layer.GetSmoothing()->RequireDirectArray(), ElementsAre(0, 1)) << "still flags";
    EXPECT_THAT(layer.GetMaterials()->indexArray, ElementsAre(1, 0));
    const FbxLayerElementUV& uvs = *layer.GetChannelUVs(FbxLayerElement::kDiffuse);
    EXPECT_EQ(uvs.name, "map1");
    EXPECT_EQ(uvs.RequireDirectArray()[1].x, 0.5);
    EXPECT_THAT(uvs.indexArray, ElementsAre(0, 1, 0, 1, 0, -1));
}

TEST(Fbx6Meshes, HaveTexturesInTheirLayers) {
    const auto texture = [](const char* field, const char* reference, const char* others) {
        return std::string(field) +
               ": 0 {\nVersion: 101\nMappingInformationType: \"ByPolygon\"\nReferenceInformationType: \"" +
               reference + "\"\n" + others + "\n}\n";
    };
    const auto use = [](const char* type, int index) {
        return std::string("LayerElement:  {\nType: \"") + type + "\"\nTypedIndex: " + std::to_string(index) +
               "\n}\n";
    };
    const MeshBlock mesh(
        kShape + texture("LayerElementTexture", "Direct", "TextureId: 0,0") +
        texture("LayerElementTexture", "IndexToDirect",
                "BlendMode: \"Screen\t\"\nTextureAlpha: 1.5\nTextureId: 7,-1") +
        texture("LayerElementBumpTextures", "IndexToDirect", "BlendMode: \"Screen\"\nTextureId: 1") +
        "Layer: 0 {\n" + use("LayerElementTexture", 0) + use("LayerElementBumpTextures", 0) +
        use("LayerElementSpecularTextures", 1) + "}\n");
    ASSERT_TRUE(mesh.isRead);
    const FbxElementLayer& layer = *mesh.geometry->GetLayer(0);
    const FbxLayerElementTexture& diffuse = *layer.GetChannelTextures(FbxLayerElement::kDiffuse);
    EXPECT_THAT(diffuse.indexArray, ElementsAre(7, -1)) << "an element without indices doesn't count";
    EXPECT_EQ(diffuse.blendMode, 12);
    EXPECT_EQ(diffuse.alpha, 1);
    const FbxLayerElementTexture& bump = *layer.GetChannelTextures(FbxLayerElement::kBump);
    EXPECT_EQ(bump.mappingMode, FbxMappingMode::kAllSame) << "stands for one that didn't fit";
    EXPECT_EQ(layer.GetChannelTextures(FbxLayerElement::kSpecular), nullptr);
    EXPECT_STREQ(mesh.Message(), "[LayerElement] Bad number of elements in array (Texture)");
}

std::string Nurbs(const std::string& form, const std::string& knots) {
    return "NurbVersion: 100\nNurbOrder: 2,2\nDimensions: 2,2\nForm: " + form + R"(
    Points: 0,0,0,1, 1,0,0,1, 0,1,0,1, 1,1,0,1
    MultiplicityU: 2,2
    MultiplicityV: 2,2
    KnotVectorU: )" +
           knots + "\n    KnotVectorV: 0,0,1,1\n";
}

TEST(Fbx6Surfaces, DifferFromThoseOfOtherVersions) {
    struct Case {
        const char* form;
        const char* knots;
        int version;
        int uType;  // -1 for none
        const char* message;
    };
    const Case cases[] = {
        {"\"Open\",\"Open\"", "0,0,1,1", 6100, 2, ""},
        {"\"Open\",\"Open\"", "0,0,1,1,9,9", 6100, 2, ""},
        {"\"Open\",\"Open\"", "0,0,1,1,9", 5800, -1, "U knot vector definition error (wrong number of data)"},
        {"\"Open\",\"Open\"", "0,0,1", 6100, -1, "[Nurbs] Bad number of elements in array (U Knot)"},
        {"\"closed\",\"Open\"", "0,0,1,1,2", 6100, 1, ""},
        {"\"Closed\",\"Open\"", "0,0,1,1,2", 5800, 0, ""},
        {"\"Round\",\"Open\"", "0,0,1,1", 6100, -1, "[Nurbs] Unknown U Type"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(std::string(c.form) + c.knots + " in " + std::to_string(c.version));
        const NurbsBlock nurbs(Nurbs(c.form, c.knots), c.version);
        EXPECT_EQ(nurbs.isRead, c.uType >= 0);
        EXPECT_STREQ(nurbs.Message(), c.message);
        if (c.uType >= 0) {
            EXPECT_EQ(nurbs.geometry->u.type, c.uType);
        }
    }
}

TEST(Fbx6Skins, NameTheirJoints) {
    const auto link = [](const char* name) {
        return std::string("Link: \"") + name + R"(" {
        Mode: "Total1"
        Indexes: 0,3,1
        Weights: 0.5,1
        Transform: 1,0,0,0,0,1,0,0,0,0,1,0,1,0,0,1
        TransformLink: 1,0,0,0,0,1,0,0,0,0,1,0,0,2,0,1
    }
)";
    };
    MeshBlock mesh(kShape + link("Model::Part") + link("Model::Gone"));
    ConnectJoints(mesh.engine);
    const auto* skin = static_cast<const FbxSkin*>(mesh.geometry->GetDeformer(0, FbxDeformerType::kSkin));
    ASSERT_TRUE(skin);
    ASSERT_EQ(skin->GetClusterCount(), 2);
    const FbxCluster& cluster = *skin->GetCluster(0);
    EXPECT_EQ(cluster.GetLinkNode(), mesh.node);
    EXPECT_EQ(cluster.GetMode(), FbxClusterMode::kTotalOne);
    EXPECT_THAT(cluster.GetIndexes(), ElementsAre(0, 3, 1));
    EXPECT_THAT(cluster.GetWeights(), ElementsAre(0.5, 1, 0));
    EXPECT_THAT(Numbers(cluster.GetTransform().GetTranslation()), ElementsAre(1, 2, 0));
    EXPECT_EQ(skin->GetCluster(1)->GetLinkNode(), nullptr);
}

TEST(Fbx6Shapes, BecomeWholeWhenTheSceneIsThere) {
    MeshBlock mesh(kShape + R"(
    Shape: "Shape::Face.Smile" {
        Indexes: 3,9
        Vertices: 0,0,2,5,5,5
        Normals: 0,0,0,0,0,0
    }
    Shape: "Shape::Face.Frown" {
        Indexes: 0
        Vertices: 1,0,0
    }
)");
    EXPECT_STREQ(mesh.Message(), "Bad value in array (Shape) would cause an out of bounds access");
    for (const auto& [name, weight] : {std::pair("Face.Smile", 30.0), std::pair("Face.Frown", 5.0)})
        mesh.node->RootProperty().CreateChild(name, kNumberType).Set(weight);
    FinishGeometry(mesh.engine);
    const auto* face = mesh.scene->FindSrcObject<FbxBlendShape>("Face");
    ASSERT_TRUE(face);
    ASSERT_EQ(face->GetChannelCount(), 2);
    const FbxBlendShapeChannel& smile = *face->GetChannel(0);
    EXPECT_STREQ(smile.GetName(), "Smile");
    EXPECT_EQ(smile.DeformPercent().Get(), 30);
    EXPECT_EQ(face->GetChannel(1)->DeformPercent().Get(), 5);
    for (const char* name : {"Face.Smile", "Face.Frown"})
        EXPECT_FALSE(mesh.node->FindProperty(name).IsValid());
    const FbxShape& shape = *smile.GetTargetShape(0);
    ASSERT_EQ(shape.GetControlPointsCount(), 4);
    EXPECT_THAT(Numbers(shape.GetControlPointAt(3)), ElementsAre(0, 1, 2.5));
    EXPECT_THAT(Numbers(shape.GetControlPointAt(0)), ElementsAre(0, 0, 0)) << "a bad index moves no point";
}

TEST(Fbx6Shapes, HaveTheNormalsOfTheirMeshWithTheirOwnChanges) {
    MeshBlock mesh(R"(
    Vertices: 0,0,0,1,0,0,1,1,0
    PolygonVertexIndex: 0,1,-3
    LayerElementNormal: 0 {
        MappingInformationType: "ByVertice"
        ReferenceInformationType: "Direct"
        Normals: 1,0,0,1,0,0,0,1,0
    }
    Layer: 0 {
        LayerElement: {
            Type: "LayerElementNormal"
            TypedIndex: 0
        }
    }
    Shape: "Bent" {
        Indexes: 1,2
        Vertices: 0,0,5,0,0,0
        Normals: -1,0,1,0,0,0
    }
)");
    FinishGeometry(mesh.engine);
    const FbxShape* const bent = mesh.scene->FindSrcObject<FbxShape>("Bent");
    ASSERT_TRUE(bent);
    const std::span<const FbxVec4> normals = bent->GetLayer(0)->GetNormals()->RequireDirectArray();
    ASSERT_EQ(normals.size(), 3u);
    EXPECT_THAT(Numbers(normals[0]), ElementsAre(1, 0, 0));
    EXPECT_THAT(Numbers(normals[1]), ElementsAre(0, 0, 1));
    EXPECT_THAT(Numbers(normals[2]), ElementsAre(0, 1, 0));
}

/// A mesh of version 5.7 or before, with its materials and textures.
bool ReadOldMesh(FbxReadEngine& engine, FbxMesh& mesh) {
    if (!ReadMeshFields(engine, mesh)) return false;
    ReadFbx5Layers(static_cast<FbxLegacyReadEngine&>(engine), mesh);
    return true;
}
using OldMeshBlock = GeometryBlock<FbxMesh, ReadOldMesh>;

const std::string kOldObjects = R"(
    Material: "Material::Red" {
        Diffuse: 1,0,0
        Shininess: 12.8
        Alpha: 0.25
    }
    Material: "Material::Blue" {
    }
    Texture: "Texture::Brick" {
        Media: "Video::brick"
        Translation: 1,2
        TextureAlpha: 1.7
        Texture_Mapping_Type: "Planar"
    }
    Texture: "Texture::Moss" {
    }
)";

TEST(Fbx5Meshes, HaveTheirLayersInFlatFields) {
    const OldMeshBlock mesh(kShape + kOldObjects + R"(
    Normals: 0,0,1,0,0,1,0,0,1,0,1,0
    PolygonGroup: 4,5
    VertexColorInfo:  {
        MappingInformationType: "ByVertice"
        Colors: 1,0,0,1,0,1,0,1
        ColorIndex: 0,1,1,0
    }
    MaterialAssignation: "ByPolygon"
    Materials: 1,0
    TextureMode: "ByPolygon"
    TextureId: 0,1
    GeometryUVInfo:  {
        MappingInformationType: "ByPolygon"
        TextureUV: 0,0,0.5,1,1,1
        TextureVertexIndex: 0,1,2,2,1,0
    }
)",
                            5700);
    ASSERT_TRUE(mesh.isRead);
    EXPECT_STREQ(mesh.Message(), "");
    const FbxElementLayer& layer = *mesh.geometry->GetLayer(0);
    EXPECT_EQ(layer.GetNormals()->mappingMode, FbxMappingMode::kByControlPoint);
    EXPECT_THAT(Numbers(layer.GetNormals()->RequireDirectArray()[3]), ElementsAre(0, 1, 0));
    EXPECT_EQ(mesh.geometry->GetPolygonGroup(1), 5);
    EXPECT_THAT(layer.GetVertexColors()->indexArray, ElementsAre(0, 1, 1, 0));

    const FbxLayerElementMaterial& materials = *layer.GetMaterials();
    EXPECT_THAT(materials.indexArray, ElementsAre(1, 0));
    ASSERT_EQ(materials.RequireDirectArray().GetCount(), 2);
    const auto& red = static_cast<const FbxSurfacePhong&>(*materials.RequireDirectArray()[0]);
    EXPECT_STREQ(red.GetName(), "Red");
    EXPECT_EQ(red.DiffuseColor().Get().x, 1);
    EXPECT_EQ(red.ShininessExponent().Get(), 12.8);
    EXPECT_EQ(red.TransparencyFactor().Get(), 0.75);

    const FbxLayerElementTexture& textures = *layer.GetChannelTextures(FbxLayerElement::kDiffuse);
    EXPECT_THAT(textures.indexArray, ElementsAre(0, 1));
    ASSERT_EQ(textures.RequireDirectArray().GetCount(), 2);
    const auto& brick = static_cast<const FbxFileTexture&>(*textures.RequireDirectArray()[0]);
    EXPECT_STREQ(brick.GetMediaName().GetText(), "brick");
    EXPECT_EQ(brick.Translation().Get().y, 2);
    EXPECT_EQ(brick.TextureAlpha().Get(), 1);
    EXPECT_EQ(brick.GetMappingType(), FbxTexture::Mapping::kPlanar);
    const FbxLayerElementUV& uvs = *layer.GetChannelUVs(FbxLayerElement::kDiffuse);
    EXPECT_EQ(uvs.mappingMode, FbxMappingMode::kByPolygonVertex);
    EXPECT_THAT(uvs.indexArray, ElementsAre(0, 1, 2, 2, 1, 0));
}

TEST(Fbx5Meshes, CanHaveALayerForEachTexture) {
    const OldMeshBlock mesh(kShape + kOldObjects + R"(
    GeometryLayer:  {
        LayerTextureInfo:  {
            TextureMode: 6
            TextureId: 1,7
            UVMode: 8
            UVCount: 2
            UV: 0,0,1,1
            UVId: 0,1,0,1,9,1
        }
    }
    GeometryLayer:  {
        LayerTextureInfo:  {
            TextureMode: 2
            TextureId: 0
        }
    }
)",
                            5700);
    ASSERT_EQ(mesh.geometry->GetLayerCount(), 3);
    EXPECT_EQ(mesh.geometry->GetLayer(0)->GetChannelTextures(FbxLayerElement::kDiffuse), nullptr);
    const FbxElementLayer& first = *mesh.geometry->GetLayer(1);
    const FbxLayerElementTexture& moss = *first.GetChannelTextures(FbxLayerElement::kDiffuse);
    ASSERT_EQ(moss.RequireDirectArray().GetCount(), 1) << "only what the layer uses";
    EXPECT_STREQ(moss.RequireDirectArray()[0]->GetName(), "Moss");
    EXPECT_THAT(moss.indexArray, ElementsAre(0, -1)) << "there is no eighth texture";
    EXPECT_EQ(moss.blendMode, FbxBlendMode::kModulate);
    EXPECT_THAT(first.GetChannelUVs(FbxLayerElement::kDiffuse)->indexArray, ElementsAre(0, 1, 0, 1, 0, 1));
    const FbxElementLayer& second = *mesh.geometry->GetLayer(2);
    EXPECT_EQ(second.GetChannelTextures(FbxLayerElement::kDiffuse)->mappingMode, FbxMappingMode::kAllSame);
    EXPECT_EQ(second.GetChannelUVs(FbxLayerElement::kDiffuse), nullptr);
}

}  // namespace
}  // namespace fbxkit
