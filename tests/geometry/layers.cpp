#include <gmock/gmock.h>

#include "fbxkit/geometry/layer_container.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/shading/surface_material.h"
#include "tests/geometry/meshes.h"

namespace fbxkit::test {
namespace {

using ::testing::ElementsAre;
using Element = FbxLayerElement;

class Layers : public GeometryTest {
protected:
    FbxMesh& mesh = *FbxMesh::Create(manager.get(), "Mesh");
};

TEST_F(Layers, HoldOneElementOfEachKind) {
    FbxElementLayer& layer = mesh.RequireLayer(0);
    std::vector<const Element*> elements;
    for (int kind = Element::kNormal; kind <= Element::kLastChannel; ++kind)
        elements.push_back(layer.CreateElementOfKind(kind));
    for (int channel = Element::kFirstChannel + 1; channel <= Element::kLastChannel; ++channel)
        elements.push_back(layer.CreateElementOfKind(channel, true));
    EXPECT_EQ(std::set<const Element*>(elements.begin(), elements.end()).size(), 30u + 16u);
    for (int kind = Element::kNormal; kind <= Element::kLastChannel; ++kind)
        EXPECT_EQ(layer.GetElementOfKind(kind), elements[static_cast<std::size_t>(kind) - 1]);
    EXPECT_EQ(layer.GetChannelUVs(Element::kDiffuse), layer.GetElementOfKind(Element::kUV));
    EXPECT_EQ(layer.GetVisibility(), elements[Element::kVisibility - 1]);

    for (const int noKind : {-1, 0, 31}) {
        EXPECT_EQ(layer.CreateElementOfKind(noKind), nullptr);
        EXPECT_EQ(layer.GetElementOfKind(noKind, true), nullptr);
        EXPECT_EQ(layer.GetChannelUVs(noKind), nullptr);
        layer.SetChannelTextures(noKind, nullptr);
    }
}

TEST_F(Layers, AreFoundByWhatTheyHold) {
    FbxElementLayer& second = mesh.RequireLayer(1);
    auto& bumpUVs = second.RequireElement<FbxLayerElementUV>(Element::kBump, true);
    EXPECT_EQ(mesh.GetLayerCountOfKind(Element::kBump, true), 1);
    EXPECT_EQ(mesh.GetLayerCountOfKind(Element::kBump), 0);
    EXPECT_EQ(mesh.GetLayerOfKind(0, Element::kBump, true), &second);
    EXPECT_EQ(mesh.GetLayerOfKind(1, Element::kBump, true), nullptr);
    EXPECT_EQ(mesh.GetLayerOfKind(-1, Element::kBump, true), nullptr);

    FbxLayerElementUV* diffuseUVs = mesh.CreateUVSet("map", Element::kDiffuse);
    EXPECT_EQ(mesh.GetLayer(0)->GetChannelUVs(Element::kDiffuse), diffuseUVs);
    EXPECT_EQ(mesh.CreateUVSet("map", Element::kBump), nullptr) << "the name is taken";
    EXPECT_EQ(mesh.GetUVSetElement(1), &bumpUVs);
    EXPECT_EQ(mesh.GetUVSetElementCount(), 2);
    EXPECT_EQ(mesh.GetUVSetElementCount(Element::kBump), 1);

    mesh.CreateNormalElement();
    mesh.CreateNormalElement();
    mesh.CreateNormalElement();
    EXPECT_EQ(mesh.GetLayerCount(), 3);
    EXPECT_EQ(mesh.GetNormalElementCount(), 3);
    EXPECT_EQ(mesh.GetNormalElement(3), nullptr);
}

TEST_F(Layers, ShareCopiesAsTheyShareElements) {
    auto* normals = FbxLayerElementNormal::Create(&mesh, "shared");
    mesh.RequireLayer(0).SetNormals(normals);
    mesh.RequireLayer(2).SetNormals(normals);
    auto& texture = mesh.RequireLayer(1).RequireElement<FbxLayerElementTexture>(Element::kSpecular);
    texture.blendMode = 7;
    texture.alpha = 0.5;

    FbxMesh& copy = *FbxMesh::Create(manager.get(), "");
    copy.CreateMaterialElement();
    copy.CopyLayersFrom(mesh);
    EXPECT_EQ(copy.GetLayerCount(), 3);
    EXPECT_EQ(copy.GetMaterialElement(), nullptr);
    ASSERT_NE(copy.GetNormalElement(0), nullptr);
    EXPECT_NE(copy.GetNormalElement(0), normals);
    EXPECT_EQ(copy.GetNormalElement(0), copy.GetNormalElement(1));
    EXPECT_EQ(copy.GetNormalElement(0)->name, "shared");
    const FbxLayerElementTexture* copiedTexture = copy.GetLayer(1)->GetChannelTextures(Element::kSpecular);
    EXPECT_EQ(copiedTexture->blendMode, 7);
    EXPECT_EQ(copiedTexture->alpha, 0.5);

    normals->Release();
    EXPECT_EQ(mesh.GetNormalElementCount(), 0);
    EXPECT_EQ(copy.GetNormalElementCount(), 2);
    copy.CopyLayersFrom(copy);
    EXPECT_EQ(copy.GetNormalElementCount(), 2);
}

TEST_F(Layers, CountDifferentIndices) {
    FbxLayerElementMaterial& element = *mesh.CreateMaterialElement();
    element.indexArray.Assign(std::vector{3, 1, 3, -1});
    EXPECT_EQ(mesh.CountDistinctElementIndices(0, Element::kMaterial), 0);
    element.referenceMode = FbxReferenceMode::kIndex;
    EXPECT_EQ(mesh.CountDistinctElementIndices(0, Element::kMaterial), 3);
    EXPECT_EQ(mesh.CountDistinctElementIndices(0, Element::kNormal), 0);
    EXPECT_EQ(mesh.CountDistinctElementIndices(1, Element::kMaterial), 0);
}

class LayerMaterials : public Layers {
protected:
    LayerMaterials() { node.SetNodeAttribute(&mesh); }
    FbxSurfaceMaterial* MakeMaterial(const char* name) {
        return FbxSurfaceMaterial::Create(manager.get(), name);
    }

    FbxNode& node = *FbxNode::Create(manager.get(), "Node");
};

TEST_F(LayerMaterials, GoToTheNode) {
    FbxSurfaceMaterial* red = MakeMaterial("red");
    FbxSurfaceMaterial* blue = MakeMaterial("blue");
    EXPECT_EQ(mesh.AddMaterialToLayer(red), 0);
    EXPECT_EQ(mesh.AddMaterialToLayer(blue), 1);
    EXPECT_EQ(mesh.AddMaterialToLayer(red), -1) << "the node has it";
    EXPECT_EQ(mesh.AddMaterialToLayer(nullptr), -1);
    EXPECT_EQ(mesh.GetMaterialIndexByName("blue", &node), 1);
    EXPECT_EQ(mesh.GetMaterialIndexByName("blue", nullptr), -1);
    EXPECT_THAT(*mesh.GetMaterialIndices(), ElementsAre(0));
    EXPECT_EQ(mesh.GetMaterialElement()->mappingMode, FbxMappingMode::kAllSame);

    node.SetNodeAttribute(nullptr);
    EXPECT_EQ(mesh.AddMaterialToLayer(MakeMaterial("green")), -1) << "there is no node";
    EXPECT_EQ(mesh.AddMaterialToLayer(blue, 1, nullptr, true), 0);
    EXPECT_EQ(mesh.AddMaterialToLayer(blue, 1, nullptr, true), 0);
    EXPECT_THAT(mesh.GetMaterialElement(1)->RequireDirectArray(), ElementsAre(blue));
}

TEST_F(LayerMaterials, AreNumberedAsTheNodeHasThem) {
    FbxObject* const red = MakeMaterial("red");
    FbxObject* const blue = MakeMaterial("blue");
    node.ConnectSrcObject(red);
    node.ConnectSrcObject(blue);
    FbxLayerElementMaterial& element = *mesh.CreateMaterialElement();
    element.RequireDirectArray().Assign(std::vector{blue, red});  // as their polygons use them first
    element.indexArray.Assign(std::vector{0, 1, -1, 5});

    element.SetOwner(&mesh);
    EXPECT_THAT(element.RequireDirectArray(), ElementsAre(red, blue));
    EXPECT_THAT(element.indexArray, ElementsAre(1, 0, -1, 5));
    element.SetOwner(nullptr);
    EXPECT_TRUE(element.RequireDirectArray().IsEmpty()) << "they were only the node's";
    EXPECT_THAT(element.indexArray, ElementsAre(1, 0, -1, 5));

    FbxObject* const foreign = MakeMaterial("foreign");
    element.RequireDirectArray().Append(foreign);
    element.SetOwner(&mesh);
    element.SetOwner(nullptr);
    EXPECT_THAT(element.RequireDirectArray(), ElementsAre(foreign)) << "the node doesn't have it";
    foreign->Destroy();
    EXPECT_THAT(element.RequireDirectArray(), ElementsAre(nullptr));
}

TEST_F(LayerMaterials, ComeWithTextures) {
    FbxObject* wood = FbxObject::Create(manager.get(), "wood");
    FbxObject* stone = FbxObject::Create(manager.get(), "stone");
    EXPECT_EQ(mesh.AddTextureToLayer(wood, 1, Element::kBump), 0);
    EXPECT_EQ(mesh.AddTextureToLayer(stone, 1, Element::kBump), 1);
    EXPECT_EQ(mesh.AddTextureToLayer(wood, 1, Element::kBump), 0);
    EXPECT_EQ(mesh.AddTextureToLayer(wood, 1, Element::kNormal), -1);
    EXPECT_EQ(mesh.AddTextureToLayer(wood, -1, Element::kBump), -1);
    EXPECT_TRUE(mesh.IsConnectedSrcObject(stone));
    EXPECT_EQ(mesh.GetTextureIndexByName("stone", 1, Element::kBump), 1);
    EXPECT_EQ(mesh.GetTextureIndexByName("Stone", 1, Element::kBump), -1);
    EXPECT_EQ(mesh.GetTextureIndexByName("stone", 0, Element::kBump), -1);
}

}  // namespace
}  // namespace fbxkit::test
