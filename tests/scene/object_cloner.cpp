#include "fbxkit/documents/object_cloner.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/attributes/camera.h"
#include "fbxkit/deformation/blend_shape.h"
#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/pose.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/documents/selection_set.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/rigging/character.h"
#include "fbxkit/rigging/character_pose.h"
#include "fbxkit/scene/global_settings.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/surface_phong.h"

namespace fbxkit {
namespace {

using testing::ElementsAre;

/// A skinned and animated mesh with a material, below a group and beside its bone.
class ObjectCloner : public testing::Test {
protected:
    ObjectCloner() {
        scene->GetRootNode()->AddChildNode(group);
        group->AddChildNode(body);
        group->AddChildNode(bone);
        body->SetNodeAttribute(mesh);
        body->AddMaterial(material);
        material->DiffuseColor().ConnectSrcObject(texture);
        mesh->AddMaterialToLayer(material, 0, nullptr, true);

        FbxSkin* skin = Make<FbxSkin>("skin");
        skin->AddCluster(cluster);
        cluster->ConnectLinkNode(bone);
        cluster->AddIndexWeight(3, 0.5);
        mesh->ConnectSrcObject(skin);

        FbxBlendShape* blendShape = Make<FbxBlendShape>("blend shape");
        FbxBlendShapeChannel* channel = Make<FbxBlendShapeChannel>("channel");
        channel->AddTargetShape(Make<FbxShape>("smile"), 100);
        blendShape->AddChannel(channel);
        blendShape->SetGeometry(mesh);

        stack->ConnectSrcObject(layer);
        FbxGetCurve(bone->LclRotation(), layer, "R", "X", true)->AppendKey(FbxTimeValue(3), 4);
        mesh->GetShapeChannel(0, 0, layer, true)->AppendKey(FbxTimeValue(3), 7);
    }

    template <class T>
    T* Make(const char* name) {
        return T::CreateInContainer(scene, name);
    }

    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxScene* scene = FbxScene::Create(manager.get(), "scene");
    FbxNode* group = Make<FbxNode>("group");
    FbxNode* body = Make<FbxNode>("body");
    FbxNode* bone = Make<FbxNode>("bone");
    FbxMesh* mesh = Make<FbxMesh>("mesh");
    FbxSurfacePhong* material = Make<FbxSurfacePhong>("material");
    FbxFileTexture* texture = Make<FbxFileTexture>("texture");
    FbxCluster* cluster = Make<FbxCluster>("cluster");
    FbxAnimStack* stack = Make<FbxAnimStack>("walk");
    FbxAnimLayer* layer = Make<FbxAnimLayer>("layer");
};

TEST_F(ObjectCloner, SceneIsClonedWithAllThatIsInIt) {
    const FbxMatrix4 matrix(FbxVec4(1, 2, 3, 0), FbxVec4(), FbxVec4(1, 1, 1, 0));
    Make<FbxPose>("pose")->AddNodeMatrix(bone, matrix);
    scene->GetGlobalSettings()->UnitScaleFactor().Set(2.5);
    const int memberCount = scene->GetSrcObjectCount();

    auto* clone = static_cast<FbxScene*>(scene->Clone(FbxObject::kDeepClone, nullptr));
    ASSERT_NE(clone, nullptr);
    EXPECT_EQ(clone->GetSrcObjectCount(), memberCount);
    EXPECT_EQ(scene->GetSrcObjectCount(), memberCount);
    scene->Destroy();  // nothing of the clone may have come from it

    const FbxNode* const newGroup = clone->GetRootNode()->GetChildNodeAt(0);
    ASSERT_EQ(newGroup->GetChildNodeCount(), 2);
    const FbxNode* const newBody = newGroup->GetChildNodeAt(0);
    FbxNode* const newBone = newGroup->GetChildNodeAt(1);
    EXPECT_STREQ(newBody->GetName(), "body");
    auto* const newMesh = newBody->GetMesh();
    ASSERT_NE(newMesh, nullptr);
    auto* const newMaterial = newBody->GetSrcObject<FbxSurfacePhong>();
    ASSERT_NE(newMaterial, nullptr);
    EXPECT_NE(newMaterial->DiffuseColor().GetSrcObject<FbxFileTexture>(), nullptr);
    EXPECT_THAT(newMesh->GetLayer(0)->GetMaterials()->RequireDirectArray(), ElementsAre(newMaterial));

    ASSERT_EQ(newMesh->GetDeformerCount(), 2);
    const auto* newSkin = newMesh->GetSrcObject<FbxSkin>();
    ASSERT_EQ(newSkin->GetClusterCount(), 1);
    EXPECT_EQ(newSkin->GetCluster(0)->GetLinkNode(), newBone);
    EXPECT_THAT(newSkin->GetCluster(0)->GetIndexes(), ElementsAre(3));
    ASSERT_EQ(newMesh->GetShapeCount(), 1);

    auto* const newLayer = clone->GetCurrentAnimStack()->GetSrcObject<FbxAnimLayer>();
    ASSERT_NE(newLayer, nullptr);
    const FbxAnimCurve* const rotation = FbxGetCurve(newBone->LclRotation(), newLayer, "R", "X");
    ASSERT_NE(rotation, nullptr);
    EXPECT_EQ(rotation->KeyGetValue(0), 4);
    EXPECT_NE(newMesh->GetShapeChannel(0, 0, newLayer), nullptr);

    const FbxPose* const newPose = clone->GetPoseAt(0);
    ASSERT_EQ(newPose->GetEntryCount(), 1);
    EXPECT_EQ(newPose->GetEntryNode(0), newBone);
    EXPECT_TRUE(newPose->GetEntryMatrix(0).IsEqual(matrix));
    EXPECT_EQ(clone->GetGlobalSettings()->UnitScaleFactor().Get(), 2.5);
}

TEST_F(ObjectCloner, SharedSkinsFollowTheNodesOfTheClone) {
    Make<FbxMesh>("second mesh")->ConnectSrcObject(mesh->GetSrcObject<FbxSkin>());
    auto* clone = static_cast<FbxScene*>(scene->Clone(FbxObject::kDeepClone, nullptr));
    ASSERT_NE(clone, nullptr);
    const auto* newMesh = clone->FindSrcObject<FbxMesh>("mesh");
    const auto* newSkin = newMesh->GetSrcObject<FbxSkin>();
    EXPECT_EQ(clone->FindSrcObject<FbxMesh>("second mesh")->GetSrcObject<FbxSkin>(), newSkin);
    ASSERT_EQ(newSkin->GetClusterCount(), 1);
    EXPECT_EQ(newSkin->GetCluster(0)->GetLinkNode(), clone->FindSrcObject<FbxNode>("bone"));
}

TEST_F(ObjectCloner, ScenesInsideAreScenesInTheClone) {
    auto* inner = FbxScene::CreateInContainer(scene, "inner");
    auto* innerNode = FbxNode::CreateInContainer(inner, "inner node");
    inner->GetRootNode()->AddChildNode(innerNode);
    auto* clone = static_cast<FbxScene*>(scene->Clone(FbxObject::kDeepClone, nullptr));
    ASSERT_NE(clone, nullptr);
    scene->Destroy();
    auto* newInner = clone->FindSrcObject<FbxScene>("inner");
    ASSERT_NE(newInner, nullptr);
    EXPECT_EQ(newInner->GetNodeCount(), 2);
    ASSERT_EQ(newInner->GetRootNode()->GetChildNodeCount(), 1);
    EXPECT_EQ(newInner->GetRootNode()->GetChildNodeAt(0)->GetDocument(), newInner);
    EXPECT_EQ(newInner->GetSrcObjectCount<FbxGlobalSettings>(), 1);
}

TEST_F(ObjectCloner, ObjectIsClonedWithWhatItNeeds) {
    FbxPropertyRef::FindOrCreateOnObject(body, kNumberType, "Weight")
        .ModifyFlag(FbxPropertyFlag::kUserDefined, true);
    FbxCloneMap map;
    auto* clone = static_cast<FbxNode*>(FbxObjectCloner::CloneWithDependents(body, &map, scene));
    ASSERT_NE(clone, nullptr);
    EXPECT_EQ(clone->GetParentNode(), group) << "a clone is placed beside the original";
    EXPECT_EQ(clone->GetDocument(), scene);
    EXPECT_NE(clone->GetMesh(), mesh);
    EXPECT_EQ(clone->GetSrcObjectCount<FbxSurfaceMaterial>(), 1);
    EXPECT_NE(clone->GetSrcObject<FbxSurfaceMaterial>(), material);
    EXPECT_TRUE(clone->FindProperty("Weight").HasFlag(FbxPropertyFlag::kUserDefined));
    EXPECT_EQ(clone->GetMesh()->GetDeformerCount(), 2);
    EXPECT_EQ(mesh->GetDeformerCount(), 2);
    EXPECT_FALSE(map.contains(layer)) << "the animation stays in the layer";
    EXPECT_EQ(map.at(bone).clone->GetDstObject<FbxNode>(), group);

    const int objectCount = scene->GetSrcObjectCount();
    EXPECT_TRUE(FbxObjectCloner::CloneSet(map, scene));
    EXPECT_EQ(scene->GetSrcObjectCount(), objectCount) << "a set is cloned once";

    EXPECT_EQ(FbxObjectCloner::CloneObject(nullptr, scene), nullptr);
    EXPECT_EQ(FbxObjectCloner::CloneObject(mesh->GetDeformer(0), scene), nullptr);
}

TEST_F(ObjectCloner, NodesKeepTheNumbersOfTheirMaterials) {
    body->AddMaterial(material);
    body->AddMaterial(Make<FbxSurfacePhong>("other"));
    const auto* const clone = static_cast<FbxNode*>(FbxObjectCloner::CloneObject(body, scene));
    ASSERT_NE(clone, nullptr);
    ASSERT_EQ(clone->GetMaterialCount(), 3);
    EXPECT_EQ(clone->GetMaterial(0), clone->GetMaterial(1));
    EXPECT_STREQ(clone->GetMaterial(2)->GetName(), "other");
}

TEST_F(ObjectCloner, OthersKeepWhatTheyHave) {
    auto* neighbour = Make<FbxNode>("neighbour");
    neighbour->SetNodeAttribute(mesh);
    neighbour->AddMaterial(material);
    auto* pose = Make<FbxPose>("pose");
    for (FbxNode* node : {body, bone}) pose->AddNodeMatrix(node, {});
    auto* set = Make<FbxSelectionSet>("set");
    set->ConnectSrcObject(bone);
    const auto count = [&] {
        return std::vector{neighbour->GetSrcObjectCount(), pose->Nodes().GetSrcObjectCount<FbxObject>(),
                           group->GetChildNodeCount(), set->GetSrcObjectCount(), layer->GetSrcObjectCount()};
    };
    const std::vector<int> before = count();
    ASSERT_NE(FbxObjectCloner::CloneObject(body, FbxScene::Create(manager.get(), "other")), nullptr);
    EXPECT_EQ(count(), before);
    ASSERT_NE(FbxObjectCloner::CloneObject(body, scene), nullptr);
    EXPECT_THAT(count(), ElementsAre(before[0], before[1], before[2] + 2, before[3] + 1, before[4] + 2))
        << "the clones of the body, its bone and their curve nodes are where the originals are";
}

TEST_F(ObjectCloner, AnimationThatLeavesTakesItsLayerAlong) {
    auto* other = FbxScene::Create(manager.get(), "other");
    auto* clone = static_cast<FbxNode*>(FbxObjectCloner::CloneObject(bone, other));
    ASSERT_NE(clone, nullptr);
    auto* newLayer = other->GetSrcObject<FbxAnimLayer>();
    ASSERT_NE(newLayer, nullptr);
    EXPECT_EQ(newLayer->GetDstObject<FbxAnimStack>(), other->GetSrcObject<FbxAnimStack>());
    EXPECT_NE(FbxGetCurve(clone->LclRotation(), newLayer, "R", "X"), nullptr);
}

TEST_F(ObjectCloner, CharactersGetTheClonesOfTheirNodes) {
    auto* input = Make<FbxCharacter>("input");
    auto* character = Make<FbxCharacter>("character");
    character->SetInput(FbxCharacterInputType::kCharacter, input);
    FbxCharacterLinkEntry link;
    link.node = bone;
    const int hips = FbxCharacter::GetLinkIdByName("Hips");
    ASSERT_TRUE(character->AssignLink(hips, link));
    Make<FbxCharacterPose>("pose");

    FbxCloneMap map;
    FbxObject* boneClone = FbxObjectCloner::CloneWithDependents(bone, &map, scene);
    ASSERT_NE(boneClone, nullptr);
    ASSERT_TRUE(map.contains(character)) << "it is of no use without its nodes";
    const auto* clone = static_cast<FbxCharacter*>(map.at(character).clone);
    EXPECT_EQ(clone->GetLink(hips)->node, boneClone);
    EXPECT_EQ(clone->GetInputObject(), map.at(input).clone);
    EXPECT_EQ(character->GetLink(hips)->node, bone);

    auto* newScene = static_cast<FbxScene*>(scene->Clone(FbxObject::kDeepClone, nullptr));
    ASSERT_NE(newScene, nullptr);
    EXPECT_EQ(newScene->FindSrcObject<FbxCharacter>("character")->GetLink(hips)->node,
              newScene->FindNodeMemberByName("bone"));
    EXPECT_EQ(newScene->GetCharacterPoseCount(), 1);
}

TEST_F(ObjectCloner, ConnectedObjectsAreFoundOnce) {
    FbxNode* chain[4];
    for (FbxNode*& node : chain) node = FbxNode::Create(manager.get(), "");
    for (int i = 0; i < 3; ++i) chain[i]->LookAtProperty().ConnectSrcObject(chain[i + 1]);
    chain[3]->ConnectSrcObject(chain[0]);
    const struct {
        int depth;
        int count;
    } cases[] = {{0, 0}, {1, 1}, {2, 2}, {255, 4}, {256, 0}};
    for (const auto& [depth, count] : cases) {
        FbxObjectSet found;
        EXPECT_EQ(FbxCollectConnectedObjects(found, chain[0], nullptr, depth), count) << depth;
    }
    const FbxObjectFilter& cameras = manager->GetFilters().ForClass(FbxCamera::ClassId());
    FbxObjectSet found;
    EXPECT_EQ(FbxCollectConnectedObjects(found, chain[0], &cameras), 0);
}

TEST_F(ObjectCloner, ConnectionOrderPutsUsersFirst) {
    FbxNode *a = FbxNode::Create(manager.get(), "a"), *b = FbxNode::Create(manager.get(), "b"),
            *c = FbxNode::Create(manager.get(), "c"), *d = FbxNode::Create(manager.get(), "d");
    a->LookAtProperty().ConnectSrcObject(b);
    a->ConnectSrcObject(b);
    c->LookAtProperty().ConnectSrcObject(b);
    b->ConnectSrcObject(d);
    EXPECT_THAT(FbxListInConnectionOrder(std::vector<FbxObject*>{a}), ElementsAre(a)) << "c uses b as well";
    EXPECT_THAT(FbxListInConnectionOrder(std::vector<FbxObject*>{a, a, c}), ElementsAre(a, c, b, d));

    HashMap<const FbxObject*, int> pendingUses;
    HashSet<const FbxObject*> visited;
    std::vector<FbxObject*> list;
    d->ConnectSrcObject(a);  // a ring
    FbxVisitInConnectionOrder(a, pendingUses, visited, list);
    EXPECT_THAT(pendingUses, ElementsAre(testing::Pair(b, 1)));
    FbxVisitInConnectionOrder(c, pendingUses, visited, list);
    EXPECT_THAT(list, ElementsAre(a, c, b, d));
    EXPECT_THAT(pendingUses, testing::IsEmpty());
}

}  // namespace
}  // namespace fbxkit
