#include "fbxkit/conversion/legacy_scene.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/attributes/skeleton.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/file_texture.h"

namespace fbxkit {
namespace {

using testing::ElementsAre;

class LegacyScene : public testing::Test {
protected:
    template <class T>
    T* Make() {
        return T::CreateInContainer(&scene, "");
    }

    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxScene& scene = *FbxScene::Create(manager.get(), "");
};

TEST_F(LegacyScene, FirstJointsAreScaledByTheNodesAboveThem) {
    for (const bool isLegacy : {true, false}) {
        FbxNode* nodes[3];
        FbxNode* parent = scene.GetRootNode();
        for (FbxNode*& node : nodes) {
            node = Make<FbxNode>();
            parent->AddChildNode(node);
            parent = node;
            node->SetInheritType(kInheritRrs);
            node->SetLegacyModel(isLegacy);
            if (node != nodes[0]) node->AddNodeAttribute(Make<FbxSkeleton>());
        }
        FbxFixSkeletonInheritTypes(scene);
        EXPECT_EQ(nodes[0]->GetInheritType(), kInheritRrs);
        EXPECT_EQ(nodes[1]->GetInheritType(), isLegacy ? kInheritRSrs : kInheritRrs);
        EXPECT_EQ(nodes[2]->GetInheritType(), kInheritRrs);
    }
}

TEST_F(LegacyScene, TextureElementsGetTheTexturesOfTheNode) {
    FbxNode* node = Make<FbxNode>();
    FbxMesh* mesh = Make<FbxMesh>();
    node->AddNodeAttribute(mesh);
    FbxObject *first = Make<FbxFileTexture>(), *second = Make<FbxFileTexture>();
    node->ConnectSrcObject(first);
    node->ConnectSrcObject(second);
    const auto add = [&](int layer, int channel) -> FbxLayerElementTexture& {
        return mesh->RequireLayer(layer).RequireElement<FbxLayerElementTexture>(channel);
    };
    FbxLayerElementTexture& indexed = add(0, FbxLayerElement::kBump);
    indexed.referenceMode = FbxReferenceMode::kIndex;
    indexed.indexArray.Assign(Vector<std::int32_t>{1, 0, 1, 5, -1});
    FbxLayerElementTexture& direct = add(0, FbxLayerElement::kDiffuse);
    FbxLayerElementTexture& directBump = add(1, FbxLayerElement::kBump);
    direct.referenceMode = directBump.referenceMode = FbxReferenceMode::kDirect;
    mesh->RequireLayer(2).SetChannelTextures(FbxLayerElement::kBump, &indexed);

    FbxConvertTextureElements(scene);
    EXPECT_EQ(indexed.referenceMode, FbxReferenceMode::kIndexToDirect);
    EXPECT_THAT(indexed.RequireDirectArray(), ElementsAre(second, first));
    EXPECT_THAT(indexed.indexArray, ElementsAre(0, 1, 0, -1, -1));
    EXPECT_THAT(direct.RequireDirectArray(), ElementsAre(first, second));
    EXPECT_TRUE(directBump.RequireDirectArray().IsEmpty());
}

}  // namespace
}  // namespace fbxkit
