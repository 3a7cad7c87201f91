#include <limits>

#include "fbxkit/documents/document_info.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/layered_texture.h"
#include "tests/loader/image_of_scene.h"
#include "tests/support/spent_load.h"

namespace fbxkit {
namespace {

using test::Groups;
using test::Indices;
using testing::Each;
using testing::ElementsAre;
using testing::SizeIs;
using enum FbxMappingMode;

class ImageMaterials : public test::ImageOfScene {
protected:
    /// Triangles between the points 0 to n + 1.
    FbxMesh& AddRibbon(FbxNode& node, int triangleCount) {
        std::vector<FbxVec3> points;
        for (int i = 0; i < triangleCount + 2; ++i) points.push_back({double(i), double(i % 2), 0});
        Vector<std::int32_t> corners;
        for (int i = 0; i < triangleCount; ++i) corners.insert(corners.end(), {i, i + 1, ~(i + 2)});
        return AddMesh(node, points, std::move(corners));
    }
    static std::vector<std::int32_t> GroupIds(const FbxMemoryNode& record) {
        std::vector<std::int32_t> ids;
        for (const FbxMemoryIndexGroup& group : Groups(record)) ids.push_back(group.materialId);
        return ids;
    }
    static std::int32_t Id(const FbxSurfaceMaterial& material) {
        return static_cast<std::int32_t>(material.GetUniqueId());
    }
};

TEST_F(ImageMaterials, TrianglesAreGroupedInTheOrderInWhichMaterialsAreMet) {
    FbxNode& node = AddNode("");
    const auto &unused = AddMaterial({&node}), &a = AddMaterial({&node}), &b = AddMaterial({&node});
    SetMaterialIndices(AddRibbon(node, 5), kByPolygon, {2, 1, 2, 9, -1});
    const FbxMemoryNode& record = Convert()[0];
    EXPECT_THAT(GroupIds(record), ElementsAre(Id(b), Id(a), -1));
    EXPECT_THAT(Indices(record.indexGroups[0]), ElementsAre(0, 1, 2, 2, 3, 4));
    EXPECT_THAT(Indices(record.indexGroups[1]), ElementsAre(1, 2, 3));
    EXPECT_THAT(Indices(record.indexGroups[2]), ElementsAre(3, 4, 5, 4, 5, 6)) << "no material at 9 and -1";
    ASSERT_THAT(Materials(), SizeIs(2));
    EXPECT_EQ(Materials()[0].id, Id(b));
    EXPECT_EQ(image.materialCapacity, 3);
    EXPECT_NE(Id(unused), Materials()[1].id);
}

/// The image has no other place for what textures say about this.
TEST_F(ImageMaterials, TexturesMoveTheCoordinatesOfTheirPolygons) {
    FbxNode& node = AddNode("");
    FbxFileTexture* textures[2];
    for (FbxFileTexture*& texture : textures) {
        texture = FbxFileTexture::CreateInContainer(&scene, "");
        AddMaterial({&node}).DiffuseColor().ConnectSrcObject(texture);
    }
    textures[0]->Scaling().Set({2, 3, 1});
    textures[0]->Rotation().Set({0, 0, 90});
    textures[0]->Translation().Set({0.5, 0, 0});
    textures[1]->SetSwapUV(true);
    FbxMesh& mesh = AddRibbon(node, 3);
    SetMaterialIndices(mesh, kByPolygon, {0, 1, -1});
    AddElement<FbxLayerElementUV>(mesh, FbxLayerElement::kUV, kByControlPoint,
                                  {{1, 0}, {0, 1}, {1, 0}, {0, 0}, {4, 5}});

    const FbxMemoryNode& record = Convert()[0];
    std::vector<std::vector<double>> uvs;
    for (const FbxMemoryIndexGroup& group : Groups(record)) {
        for (const int index : Indices(group)) {
            const double* const uv = record.vertices[index].uv;
            uvs.push_back({std::round(uv[0] * 10) / 10, std::round(uv[1] * 10) / 10});
        }
    }
    using UV = std::vector<double>;
    EXPECT_THAT(uvs, ElementsAre(UV{0.5, 2}, UV{-2.5, 0}, UV{0.5, 2},  // scaled, then turned, then shifted
                                 UV{1, 0}, UV{0, 1}, UV{0, 0},         // exchanged
                                 UV{1, 0}, UV{0, 0}, UV{4, 5}));
}

TEST_F(ImageMaterials, NodesThatShareAMeshHaveTheCoordinatesOfTheirOwnTextures) {
    constexpr double kNoNumber = std::numeric_limits<double>::quiet_NaN();
    std::vector<FbxNode*> nodes;
    for (const double scaling : {1.0, 3.0, 3.0, 0.0, kNoNumber}) {
        nodes.push_back(&AddNode(""));
        FbxFileTexture* const texture = FbxFileTexture::CreateInContainer(&scene, "");
        texture->Scaling().Set({scaling, 1, 1});
        AddMaterial({nodes.back()}).DiffuseColor().ConnectSrcObject(texture);
    }
    FbxMesh& mesh = AddRibbon(*nodes[0], 1);
    AddElement<FbxLayerElementUV>(mesh, FbxLayerElement::kUV, kByControlPoint, {{0, 0}, {1, 0}, {0, 1}});
    for (FbxNode* node : nodes) node->AddNodeAttribute(&mesh);

    const std::span<const FbxMemoryNode> records = Convert();
    std::vector<double> us;
    for (const FbxMemoryNode& record : records) us.push_back(record.vertices[1].uv[0]);
    EXPECT_THAT(us, ElementsAre(1, 3, 3, 1, 1)) << "a scaling of 0 or none is no scaling";
    EXPECT_EQ(records[1].vertices, records[2].vertices);
    EXPECT_EQ(records[0].vertices, records[3].vertices);
}

/// As on a sheet of many small images.
TEST_F(ImageMaterials, EachOfManyNodesHasItsOwnPlaceInATexture) {
    FbxMesh* mesh = nullptr;
    for (int i = 0; i < 100; ++i) {
        FbxNode& node = AddNode("");
        FbxFileTexture* const texture = FbxFileTexture::CreateInContainer(&scene, "");
        texture->Translation().Set({double(i), 0, 0});
        AddMaterial({&node}).DiffuseColor().ConnectSrcObject(texture);
        if (mesh) node.AddNodeAttribute(mesh);
        if (!mesh) mesh = &AddRibbon(node, 1);
    }
    AddElement<FbxLayerElementUV>(*mesh, FbxLayerElement::kUV, kByControlPoint, {{0, 0}, {1, 0}, {0, 1}});
    const std::span<const FbxMemoryNode> records = Convert();
    for (int i = 0; i < 100; ++i) EXPECT_EQ(records[i].vertices[0].uv[0], i);

    const test::SpentLoad load(*manager);
    const std::span<const FbxMemoryNode> poor = Convert();
    EXPECT_EQ(poor[0].vertexCount, 3);
    EXPECT_EQ(poor[1].vertexCount, 0) << "a copy that the load can't afford is missing";
}

TEST_F(ImageMaterials, OneIndexForAllReachesEveryPolygon) {
    FbxNode& node = AddNode("");
    AddMaterial({&node});
    const FbxSurfacePhong& second = AddMaterial({&node});
    SetMaterialIndices(AddRibbon(node, 3), kAllSame, {1});
    const FbxMemoryNode& record = Convert()[0];
    ASSERT_THAT(GroupIds(record), ElementsAre(Id(second)));
    EXPECT_EQ(record.indexGroups[0].triangleCount, 3);
}

TEST_F(ImageMaterials, NodesWithTheSameMeshHaveTheirOwnTransformAndMaterials) {
    FbxNode &left = AddNode("Left"), &right = AddNode("Right"), &plain = AddNode("Plain");
    FbxMesh& mesh = AddRibbon(left, 4);
    right.AddNodeAttribute(&mesh);
    plain.AddNodeAttribute(&mesh);
    SetMaterialIndices(mesh, kByPolygon, {0, 1, 0, 1});
    const FbxSurfacePhong &a = AddMaterial({&left}), &b = AddMaterial({&left, &right, &right});
    right.LclTranslation().Set({5, 0, 0});
    right.GeometricTranslation().Set({0, 1, 0});
    right.UpdateTransformDataFromProperties();

    const auto records = Convert();
    EXPECT_EQ(records[0].transform[12], 0);
    EXPECT_THAT(std::vector(records[1].transform + 12, records[1].transform + 16), ElementsAre(5, 1, 0, 1));
    EXPECT_THAT(GroupIds(records[0]), ElementsAre(Id(a), Id(b)));
    EXPECT_THAT(Indices(records[0].indexGroups[1]), ElementsAre(1, 2, 3, 3, 4, 5));
    EXPECT_THAT(GroupIds(records[1]), ElementsAre(Id(b))) << "the same material at both positions";
    EXPECT_THAT(Indices(records[1].indexGroups[0]), ElementsAre(0, 1, 2, 1, 2, 3, 2, 3, 4, 3, 4, 5));
    EXPECT_THAT(GroupIds(records[2]), ElementsAre(-1));
    EXPECT_EQ(records[2].vertices, records[1].vertices) << "a forest needs the memory of one tree";
    EXPECT_THAT(Materials(), SizeIs(2));
}

TEST_F(ImageMaterials, PositionsThatANodeLacksAreOneGroup) {
    FbxNode &full = AddNode("Full"), &poor = AddNode("Poor");
    FbxMesh& mesh = AddRibbon(full, 4);
    poor.AddNodeAttribute(&mesh);
    SetMaterialIndices(mesh, kByPolygon, {2, 0, 1, 0});
    const FbxSurfacePhong &a = AddMaterial({&full, &poor}), &b = AddMaterial({&full}),
                          &c = AddMaterial({&full});

    const auto records = Convert();
    EXPECT_THAT(GroupIds(records[0]), ElementsAre(Id(c), Id(a), Id(b)));
    EXPECT_THAT(GroupIds(records[1]), ElementsAre(-1, Id(a)));
    EXPECT_THAT(Indices(records[1].indexGroups[0]), ElementsAre(0, 1, 2, 2, 3, 4));
    EXPECT_THAT(Indices(records[1].indexGroups[1]), ElementsAre(1, 2, 3, 3, 4, 5));
}

/// Each node has two materials in another order at the four positions of a large mesh.
TEST_F(ImageMaterials, ManyNodesWithMaterialsOfTheirOwnDontCopyALargeMeshEachTime) {
    FbxNode& first = AddNode("");
    FbxMesh& mesh = AddRibbon(first, 200'000);
    std::vector<std::int32_t> positions;
    for (int polygon = 0; polygon < 200'000; ++polygon) positions.push_back(polygon % 4);
    SetMaterialIndices(mesh, kByPolygon, positions);
    FbxSurfacePhong &a = AddMaterial({}), &b = AddMaterial({});
    for (int i = 0; i < 8; ++i) {
        FbxNode& node = i == 0 ? first : AddNode("");
        if (i > 0) node.AddNodeAttribute(&mesh);
        for (const int bit : {1, 2, 4, 8}) node.AddMaterial(i & bit ? &b : &a);
    }
    const auto records = Convert();
    EXPECT_THAT(GroupIds(records[6]), ElementsAre(Id(a), Id(b)));
    EXPECT_THAT(GroupIds(records[7]), ElementsAre(Id(b), Id(b), Id(b), Id(a)));
    EXPECT_THAT(Indices(records[7].indexGroups[3]), testing::Contains(200'001));
    EXPECT_EQ(records[7].vertices, records[0].vertices);
}

TEST_F(ImageMaterials, FullTableLeavesTrianglesTheirIds) {
    FbxNode& node = AddNode("");
    const auto &a = AddMaterial({&node}), &b = AddMaterial({&node});
    SetMaterialIndices(AddRibbon(node, 2), kByPolygon, {0, 1});
    materialCapacity = 1;
    EXPECT_THAT(GroupIds(Convert()[0]), ElementsAre(Id(a), Id(b)));
    ASSERT_THAT(Materials(), SizeIs(1));
    EXPECT_EQ(Materials()[0].id, Id(a));
}

TEST_F(ImageMaterials, ChannelsHaveTheirColourTimesTheFactorAndTheirFirstImage) {
    FbxNode& node = AddNode("");
    AddRibbon(node, 1);
    SetMaterialIndices(*node.GetMesh(), kAllSame, {0});
    FbxSurfacePhong& material = AddMaterial({&node});
    material.DiffuseColor().Set({1, 0.5, 0.25});
    material.DiffuseFactor().Set(0.5);
    material.ShininessExponent().Set(12.5);
    for (const char* path : {"/images/wood.png", "/images/iron.png"}) {
        FbxFileTexture* texture = FbxFileTexture::CreateInContainer(&scene, "");
        texture->SetFileName(path);
        material.DiffuseColor().ConnectSrcObject(texture);
    }
    FbxFileTexture* texture = FbxFileTexture::CreateInContainer(&scene, "");
    texture->SetFileName("/" + std::string(253, 'x') + "\u00E4.png");
    material.SpecularColor().ConnectSrcObject(texture);
    texture = FbxFileTexture::CreateInContainer(&scene, "");
    texture->SetFileName("images/lamp.png");
    scene.SetDocumentInfo(FbxDocumentInfo::Create(manager.get(), ""));
    scene.GetDocumentInfo()->SrcDocumentUrl().Set("/scenes/room.fbx");
    material.EmissiveColor().ConnectSrcObject(texture);
    material.AmbientColor().ConnectSrcObject(FbxFileTexture::CreateInContainer(&scene, ""));

    Convert();
    ASSERT_THAT(Materials(), SizeIs(1));
    const FbxMemoryMaterial& record = Materials()[0];
    EXPECT_THAT(record.diffuse.colour, ElementsAre(0.5, 0.25, 0.125));
    EXPECT_STREQ(record.diffuse.texture, "/images/wood.png");
    EXPECT_STREQ(record.emissive.texture, "/scenes/images/lamp.png") << "belongs beside the scene";
    EXPECT_STREQ(record.ambient.texture, "") << "it names no file";
    EXPECT_EQ(record.shininess, 12.5f);
    EXPECT_EQ(record.specular.texture, "/" + std::string(253, 'x'))
        << "the last character would be cut in two";
}

TEST_F(ImageMaterials, OfAMeshThatNamesNoneIsTheFirstOfItsNode) {
    FbxNode& node = AddNode("");
    const FbxSurfacePhong &first = AddMaterial({&node}), &second = AddMaterial({&node});
    AddRibbon(node, 2);
    EXPECT_THAT(GroupIds(Convert()[0]), ElementsAre(Id(first)));
    EXPECT_NE(Id(first), Id(second));
}

TEST_F(ImageMaterials, LayersOfTexturesShowTheirFirstImage) {
    FbxNode& node = AddNode("");
    AddRibbon(node, 1);
    auto* const layers = FbxLayeredTexture::CreateInContainer(&scene, "");
    AddMaterial({&node}).DiffuseColor().ConnectSrcObject(layers);
    for (const char* path : {"/images/wood.png", "/images/dirt.png"}) {
        FbxFileTexture* texture = FbxFileTexture::CreateInContainer(&scene, "");
        texture->SetFileName(path);
        layers->ConnectSrcObject(texture);
    }
    Convert();
    ASSERT_THAT(Materials(), SizeIs(1));
    EXPECT_STREQ(Materials()[0].diffuse.texture, "/images/wood.png");
}

TEST_F(ImageMaterials, MissingPropertiesAreZero) {
    FbxNode& node = AddNode("");
    SetMaterialIndices(AddRibbon(node, 1), kAllSame, {0});
    FbxSurfaceMaterial* material = FbxSurfaceMaterial::CreateInContainer(&scene, "");
    FbxPropertyRef::FindOrCreateOnObject(material, kColorType, "DiffuseColor").Set(FbxVec3{1, 1, 1});
    node.AddMaterial(material);
    Convert();
    ASSERT_THAT(Materials(), SizeIs(1));
    EXPECT_THAT(Materials()[0].diffuse.colour, Each(1)) << "there is no factor";
    EXPECT_THAT(Materials()[0].specular.colour, Each(0));
    EXPECT_EQ(Materials()[0].shininess, 0);
}

}  // namespace
}  // namespace fbxkit
