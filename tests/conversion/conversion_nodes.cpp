#include "fbxkit/conversion/conversion_nodes.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

using testing::ElementsAre;

/// The root has the children a and d, and a leads to b and c.
class ConversionNodes : public testing::Test {
protected:
    FbxNode* MakeNode(FbxNode* parent) {
        FbxNode* node = FbxNode::CreateInContainer(&scene, "");
        parent->AddChildNode(node);
        return node;
    }
    FbxConversionNodeList Collect(FbxConversionNodes which,
                                  std::initializer_list<FbxNodeAttributeType> excluded = {}) {
        FbxConversionNodeList list;
        list.Collect(*scene.GetRootNode(), which, excluded);
        return list;
    }

    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxScene& scene = *FbxScene::Create(manager.get(), "");
    FbxNode* const a = MakeNode(scene.GetRootNode());
    FbxNode* const b = MakeNode(a);
    FbxNode* const c = MakeNode(b);
    FbxNode* const d = MakeNode(scene.GetRootNode());
};

TEST_F(ConversionNodes, AreThoseThatTheConversionChanges) {
    EXPECT_THAT(Collect(FbxConversionNodes::kChildren).GetNodes(), ElementsAre(a, d));
    EXPECT_THAT(Collect(FbxConversionNodes::kDescendants).GetNodes(), ElementsAre(a, b, c, d));
    for (FbxNode* node : {a, c, d}) node->SetInheritType(kInheritRrs);
    EXPECT_THAT(Collect(FbxConversionNodes::kWithoutScaling).GetNodes(), ElementsAre(a, d))
        << "c has the scaling from b";
    b->AddNodeAttribute(FbxMesh::CreateInContainer(&scene, ""));
    const auto list = Collect(FbxConversionNodes::kDescendants, {FbxNodeAttributeType::kMesh});
    EXPECT_THAT(list.GetNodes(), ElementsAre(a, d));
}

TEST_F(ConversionNodes, BringTheirAnimationAlong) {
    std::vector<FbxAnimCurveNode*> translations, rotations, scalings;
    for (int i = 0; i < 2; ++i) {
        FbxAnimStack* stack = FbxAnimStack::CreateInContainer(&scene, "");
        for (int k = 0; k < 2; ++k) {
            FbxAnimLayer* layer = FbxAnimLayer::CreateInContainer(&scene, "");
            stack->ConnectSourceMember(layer);
            translations.push_back(FbxGetCurveNode(a->LclTranslation(), layer, true));
            rotations.push_back(FbxGetCurveNode(d->LclRotation(), layer, true));
            scalings.push_back(FbxGetCurveNode(d->LclScaling(), layer, true));
        }
    }
    const FbxConversionNodeList list = Collect(FbxConversionNodes::kChildren);
    EXPECT_THAT(list.GetTranslationCurveNodes(), testing::ElementsAreArray(translations));
    EXPECT_THAT(list.GetRotationCurveNodes(), testing::ElementsAreArray(rotations));
    EXPECT_THAT(list.GetScalingCurveNodes(), ElementsAre(scalings[0], scalings[2]));
}

}  // namespace
}  // namespace fbxkit
