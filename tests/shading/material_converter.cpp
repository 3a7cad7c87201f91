#include "fbxkit/shading/material_converter.h"

#include <gmock/gmock.h>

#include "fbxkit/foundation/fixed_texts.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/surface_lambert.h"
#include "tests/geometry/meshes.h"
#include "tests/support/spent_load.h"

namespace fbxkit::test {
namespace {

using ::testing::ElementsAre;
using Kind = FbxLayerElement::Kind;

/// A mesh of two quads on a node, with materials and textures as old files have them.
class MaterialConverter : public GeometryTest {
protected:
    MaterialConverter() {
        scene.ConnectSrcObject(&mesh);
        node.AddNodeAttribute(&mesh);
    }
    FbxSurfaceLambert* MakeMaterial(const char* name) {
        return FbxSurfaceLambert::CreateInContainer(&scene, name);
    }
    template <class Element>
    Element& AddElement(int kind, std::vector<FbxObject*> values, std::vector<std::int32_t> indices,
                        int layer = 0) {
        auto& element = mesh.RequireLayer(layer).template RequireElement<Element>(kind);
        element.mappingMode = indices.size() == 1 ? FbxMappingMode::kAllSame : FbxMappingMode::kByPolygon;
        element.referenceMode = FbxReferenceMode::kIndexToDirect;
        element.RequireDirectArray().Assign(values);
        element.indexArray.Assign(indices);
        return element;
    }
    /// Two nodes with other materials show the mesh, whose polygons have other textures. Answers the second.
    FbxNode& ShareTexturedMesh() {
        FbxNode& instance = *FbxNode::CreateInContainer(&scene, "Instance");
        instance.AddNodeAttribute(&mesh);
        node.AddMaterial(wood);
        instance.AddMaterial(steel);
        AddElement<FbxLayerElementMaterial>(Kind::kMaterial, {wood}, {0});
        AddElement<FbxLayerElementTexture>(Kind::kDiffuse, {oak, pine}, {0, 1});
        return instance;
    }
    void Convert() { FbxMaterialConverter().ConnectTexturesToMaterials(scene); }

    /// What the polygon shows: its material on the node, and the textures there.
    static FbxSurfaceLambert* MaterialOf(const FbxNode& user, const FbxMesh& shown, int polygon) {
        const FbxLayerElementMaterial& element = *shown.GetMaterialElement();
        const int entry = element.mappingMode == FbxMappingMode::kByPolygon ? polygon : 0;
        return static_cast<FbxSurfaceLambert*>(user.GetMaterial(element.indexArray.Get(entry)));
    }
    std::vector<FbxTexture*> DiffuseOf(int polygon) {
        return MaterialOf(node, mesh, polygon)->DiffuseColor().GetSrcObjects<FbxTexture>();
    }

    FbxScene& scene = *FbxScene::Create(manager.get(), "Scene");
    FbxNode& node = *FbxNode::CreateInContainer(&scene, "Node");
    FbxMesh& mesh = MakeStrip();
    FbxSurfaceLambert* const wood = MakeMaterial("Wood");
    FbxSurfaceLambert* const steel = MakeMaterial("Steel");
    FbxFileTexture* const oak = FbxFileTexture::CreateInContainer(&scene, "Oak");
    FbxFileTexture* const pine = FbxFileTexture::CreateInContainer(&scene, "Pine");
};

TEST_F(MaterialConverter, GivesEachMaterialItsTexture) {
    node.AddMaterial(wood);
    node.AddMaterial(steel);
    FbxTexture* none = FbxTexture::CreateInContainer(&scene, "_empty_");
    AddElement<FbxLayerElementMaterial>(Kind::kMaterial, {wood, steel}, {0, 1});
    AddElement<FbxLayerElementTexture>(Kind::kDiffuse, {oak, none}, {0, 1});
    AddElement<FbxLayerElementTexture>(Kind::kDiffuse, {pine}, {0, -1}, 1);
    AddElement<FbxLayerElementTexture>(Kind::kSpecular, {pine}, {0, 0});  // which a matt material lacks
    for (int i = 0; i < 2; ++i) {
        Convert();
        EXPECT_THAT(DiffuseOf(0), ElementsAre(oak, pine));
        EXPECT_THAT(DiffuseOf(1), ElementsAre());
        EXPECT_EQ(node.GetMaterialCount(), 2);
    }
}

TEST_F(MaterialConverter, MeshWithoutMaterialsShowsTheFirstOneOfItsNode) {
    node.AddMaterial(wood);
    node.AddMaterial(steel);
    AddElement<FbxLayerElementTexture>(Kind::kDiffuse, {oak}, {0});
    Convert();
    EXPECT_EQ(MaterialOf(node, mesh, 1), wood);
    EXPECT_THAT(DiffuseOf(1), ElementsAre(oak));
}

TEST_F(MaterialConverter, ClonesAMaterialForFurtherTextures) {
    node.AddMaterial(wood);
    wood->DiffuseFactor().Set(0.5);
    wood->Bump().ConnectSrcObject(pine);
    AddElement<FbxLayerElementMaterial>(Kind::kMaterial, {wood}, {0});
    AddElement<FbxLayerElementTexture>(Kind::kDiffuse, {oak, pine}, {0, 1});
    // Another mesh shows the same, so it needs no further clone.
    FbxMesh& other = *mesh.Clone(FbxObject::kDeepClone, &scene)->As<FbxMesh>();
    FbxNode& otherNode = *FbxNode::CreateInContainer(&scene, "Other");
    otherNode.AddNodeAttribute(&other);
    otherNode.AddMaterial(wood);
    for (int i = 0; i < 2; ++i) {
        Convert();
        EXPECT_EQ(node.GetMaterialCount(), 2);
        EXPECT_THAT(DiffuseOf(0), ElementsAre(oak));
        EXPECT_THAT(DiffuseOf(1), ElementsAre(pine));
        const FbxSurfaceLambert* clone = MaterialOf(node, mesh, 1);
        EXPECT_EQ(clone->DiffuseFactor().Get(), 0.5);
        EXPECT_EQ(clone->Bump().GetSrcObject(), pine);
        EXPECT_EQ(MaterialOf(otherNode, other, 1), clone);
        EXPECT_EQ(scene.GetSrcObjectCount<FbxSurfaceMaterial>(), 3);
    }
}

TEST_F(MaterialConverter, MeshWithoutTexturesStaysPlain) {
    FbxNode& plainNode = *FbxNode::CreateInContainer(&scene, "Plain");
    FbxMesh& plain = *mesh.Clone(FbxObject::kDeepClone, &scene)->As<FbxMesh>();
    plainNode.AddNodeAttribute(&plain);
    for (FbxNode* user : {&plainNode, &node}) user->AddMaterial(wood);
    AddElement<FbxLayerElementTexture>(Kind::kDiffuse, {oak}, {0});
    for (int i = 0; i < 2; ++i) {
        Convert();
        EXPECT_THAT(DiffuseOf(1), ElementsAre(oak));
        EXPECT_EQ(MaterialOf(plainNode, plain, 1)->DiffuseColor().GetSrcObject(), nullptr);
        EXPECT_EQ(scene.GetSrcObjectCount<FbxSurfaceMaterial>(), 3) << "wood, steel and a clone";
    }
}

TEST_F(MaterialConverter, LeavesTexturesThatTheFileConnected) {
    node.AddMaterial(wood);
    wood->DiffuseColor().ConnectSrcObject(pine);
    AddElement<FbxLayerElementMaterial>(Kind::kMaterial, {wood}, {0});
    AddElement<FbxLayerElementTexture>(Kind::kDiffuse, {oak}, {0});
    Convert();
    EXPECT_THAT(DiffuseOf(0), ElementsAre(pine));
}

TEST_F(MaterialConverter, KeepsMaterialsWhenNodeAndMeshOrderThemDifferently) {
    node.AddMaterial(wood);
    node.AddMaterial(steel);
    AddElement<FbxLayerElementMaterial>(Kind::kMaterial, {steel, wood}, {0, 1});
    Convert();
    EXPECT_EQ(MaterialOf(node, mesh, 0), steel);
    EXPECT_EQ(MaterialOf(node, mesh, 1), wood);
}

TEST_F(MaterialConverter, GivesNodesTheMaterialsOfTheirMesh) {
    FbxNode& instance = *FbxNode::CreateInContainer(&scene, "Instance");
    instance.AddNodeAttribute(&mesh);
    node.AddMaterial(steel);
    auto& element = AddElement<FbxLayerElementMaterial>(Kind::kMaterial, {wood, steel}, {});
    element.referenceMode = FbxReferenceMode::kDirect;
    Convert();
    for (const FbxNode* user : {&node, &instance}) {
        EXPECT_EQ(MaterialOf(*user, mesh, 0), wood);
        EXPECT_EQ(MaterialOf(*user, mesh, 1), steel);
    }
}

TEST_F(MaterialConverter, KeepsNodesInStepThatShareAMesh) {
    const FbxNode& instance = ShareTexturedMesh();
    Convert();
    EXPECT_THAT(DiffuseOf(1), ElementsAre(pine));
    EXPECT_STREQ(MaterialOf(instance, mesh, 1)->GetName(), "Steel");
    EXPECT_EQ(MaterialOf(instance, mesh, 1)->DiffuseColor().GetSrcObject(), pine);
}

TEST_F(MaterialConverter, ShowsNoMaterialWhereTheLoadCantAffordIt) {
    ShareTexturedMesh();
    const SpentLoad load(*manager);
    Convert();
    EXPECT_THAT(DiffuseOf(0), ElementsAre(oak));
    EXPECT_EQ(MaterialOf(node, mesh, 1), nullptr) << "the only one there has another texture";
    EXPECT_EQ(manager->GetService<FbxLoadBudget>().GetMissingContent(),
              "The scene is too large: materials are missing");
}

TEST_F(MaterialConverter, UsesTheDefaultMaterialWhereThereIsNone) {
    AddElement<FbxLayerElementTexture>(Kind::kDiffuse, {oak, pine}, {0, 1});
    Convert();
    EXPECT_EQ(node.GetMaterialCount(), 0);
    FbxMaterialConverter(steel).ConnectTexturesToMaterials(scene);
    EXPECT_EQ(MaterialOf(node, mesh, 0), steel);
    EXPECT_THAT(DiffuseOf(0), ElementsAre(oak));
    EXPECT_THAT(DiffuseOf(1), ElementsAre(pine));
}

TEST_F(MaterialConverter, ReplacesReferencesToAssets) {
    wood->RootProperty().CreateChild(kAssetReferenceProperty, kKStringType).Set("shelf 3");
    steel->RootProperty().CreateChild(kAssetReferenceProperty, kKStringType);
    node.AddMaterial(wood);
    node.AddMaterial(steel);
    AddElement<FbxLayerElementMaterial>(Kind::kMaterial, {wood, steel}, {0, 1});
    Convert();
    EXPECT_EQ(MaterialOf(node, mesh, 0), nullptr);
    EXPECT_EQ(MaterialOf(node, mesh, 1), steel);
    EXPECT_EQ(scene.GetSrcObjectCount<FbxSurfaceMaterial>(), 1);
    const FbxObject* placeholder = node.FindSrcObject("Wood");
    ASSERT_NE(placeholder, nullptr);
    EXPECT_EQ(placeholder->FindProperty(kAssetReferenceProperty).Get<FbxUtf8String>(), "shelf 3");
}

/// Other nodes can have two materials where the first one has the same twice.
TEST_F(MaterialConverter, KeepsTheNumbersOfMaterialsThatANodeHasTwice) {
    FbxSurfaceLambert* const asset = MakeMaterial("Asset");
    asset->RootProperty().CreateChild(kAssetReferenceProperty, kKStringType).Set("shelf 3");
    FbxNode& other = *FbxNode::CreateInContainer(&scene, "Other");
    other.AddNodeAttribute(&mesh);
    for (FbxSurfaceLambert* material : {asset, asset, wood, wood}) node.AddMaterial(material);
    for (FbxSurfaceLambert* material : {asset, asset, wood, steel}) other.AddMaterial(material);
    AddElement<FbxLayerElementMaterial>(Kind::kMaterial, {asset, asset, wood, wood}, {2, 3});
    Convert();
    EXPECT_EQ(node.GetMaterialCount(), 2);
    EXPECT_EQ(MaterialOf(node, mesh, 1), wood);
    EXPECT_EQ(MaterialOf(other, mesh, 0), wood);
    EXPECT_EQ(MaterialOf(other, mesh, 1), steel);
}

}  // namespace
}  // namespace fbxkit::test
