// The tree of nodes, and what hangs on a node.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/foundation/result_status.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/rigging/character.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/node_attribute.h"
#include "fbxkit/scene/node_walk.h"
#include "fbxkit/shading/surface_material.h"

namespace fbxkit {
namespace {

using testing::ElementsAre;

class NodeTree : public testing::Test {
protected:
    FbxNode* Node(const char* name, FbxNode* parent = nullptr) {
        FbxNode* node = FbxNode::Create(manager.get(), name);
        if (parent) parent->AddChildNode(node);
        return node;
    }
    FbxNodeAttribute* Attribute(const char* name) { return FbxNodeAttribute::Create(manager.get(), name); }

    static std::vector<std::string> ChildrenOf(const FbxNode& node) {
        std::vector<std::string> names;
        for (int i = 0; i < node.GetChildNodeCount(); ++i) names.push_back(node.GetChildNodeAt(i)->GetName());
        return names;
    }
    static std::vector<std::string> AttributesOf(const FbxNode& node) {
        std::vector<std::string> names;
        for (int i = 0; i < node.GetNodeAttributeCount(); ++i) {
            names.push_back(node.GetNodeAttributeAt(i)->GetName());
        }
        return names;
    }

    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
};

TEST_F(NodeTree, ChildrenKeepTheirOrderAndHaveOneParent) {
    FbxNode* left = Node("left");
    FbxNode* right = Node("right");
    FbxNode* moved = Node("a", left);
    Node("b", left);
    Node("c", right);

    EXPECT_TRUE(right->AddChildNode(moved));
    EXPECT_EQ(moved->GetParentNode(), right);
    EXPECT_THAT(ChildrenOf(*left), ElementsAre("b"));
    EXPECT_THAT(ChildrenOf(*right), ElementsAre("c", "a"));

    EXPECT_EQ(right->RemoveChildNode(moved), moved);
    EXPECT_EQ(moved->GetParentNode(), nullptr);
    EXPECT_FALSE(right->AddChildNode(nullptr));
    EXPECT_FALSE(right->AddChildNode(right));
    EXPECT_EQ(right->GetChildNodeAt(1), nullptr);
    EXPECT_EQ(right->GetChildNodeAt(-1), nullptr);
}

TEST_F(NodeTree, FindsNodesDepthFirst) {
    FbxNode* root = Node("root");
    FbxNode* first = Node("first", root);
    FbxNode* second = Node("twin", root);
    FbxNode* deepTwin = Node("twin", first);
    Node("last", second);

    EXPECT_EQ(root->GetChildNodeCount(), 2);
    EXPECT_EQ(root->GetChildNodeCount(true), 4);
    EXPECT_EQ(root->FindChildNodeByName("twin", true), deepTwin);
    EXPECT_EQ(root->FindChildNodeByName("twin", false), second);
    EXPECT_EQ(root->FindChildNodeByName("Twin", true), nullptr);
    second->SetName("renamed");
    EXPECT_EQ(root->FindChildNodeByName("twin", false, true), second);
}

// Files can connect nodes in any way: each walk has to end, and soon.
TEST_F(NodeTree, WalksRingsAndSharedNodesOnce) {
    FbxNode* root = Node("root");
    FbxNode* a = Node("a", root);
    FbxNode* b = Node("b", a);
    b->ConnectSrcObject(a);
    EXPECT_EQ(root->GetChildNodeCount(true), 3);  // a, b, and a again
    EXPECT_EQ(a->GetChildNodeCount(true), 2);
    EXPECT_EQ(b->GetChildNodeCount(true), 1);

    // Two nodes that both parents share, at each of many levels: 2^60 ways down.
    FbxNode* top = Node("top");
    std::vector<FbxNode*> level{top};
    for (int depth = 0; depth < 60; ++depth) {
        const std::vector<FbxNode*> next{Node("x"), Node("y")};
        for (FbxNode* parent : level) {
            for (FbxNode* child : next) parent->ConnectSrcObject(child);
        }
        level = next;
    }
    int firstMeetings = 0;
    for (FbxNodeWalk walk(*top); walk.Next();) firstMeetings += walk.IsBelowFirstParent();
    EXPECT_EQ(firstMeetings, 120);
}

TEST_F(NodeTree, SetAttributeReplacesAllOthers) {
    struct Case {
        const char* title;
        int newIndex;  // of an attribute that the node has; -1: a new one; -2: none
        std::vector<std::string> left;
        const char* answered;
        int defaultIndex;
    };
    const Case cases[] = {
        {"a new one", -1, {"new"}, "A1", 0},
        {"one that is there", 2, {"A0", "A1", "A2"}, nullptr, 2},
        {"none", -2, {}, "A1", 1},
    };
    for (const Case& expected : cases) {
        SCOPED_TRACE(expected.title);
        FbxNode* node = Node("node");
        for (const char* name : {"A0", "A1", "A2"}) EXPECT_TRUE(node->AddNodeAttribute(Attribute(name)));
        EXPECT_TRUE(node->SetDefaultAttributeIndex(1));
        FbxNodeAttribute* attribute = expected.newIndex == -1 ? Attribute("new") : nullptr;
        if (expected.newIndex >= 0) attribute = node->GetNodeAttributeAt(expected.newIndex);

        const FbxNodeAttribute* former = node->SetNodeAttribute(attribute);
        EXPECT_STREQ(former ? former->GetName() : nullptr, expected.answered);
        EXPECT_EQ(AttributesOf(*node), expected.left);
        EXPECT_EQ(node->GetDefaultAttributeIndex(), expected.defaultIndex);
        EXPECT_EQ(node->GetNodeAttribute(), attribute);
    }
}

TEST_F(NodeTree, SetAttributeKeepsAFormerOneThatWasConnectedTwice) {
    FbxNode* node = Node("node");
    FbxNodeAttribute* former = Attribute("former");
    node->AddNodeAttribute(former);
    node->ConnectSrcObject(former);
    EXPECT_EQ(node->SetNodeAttribute(Attribute("new")), former);
    EXPECT_EQ(former->GetNodeCount(), 0);
    EXPECT_THAT(AttributesOf(*node), ElementsAre("new"));
}

TEST_F(NodeTree, DefaultAttributeStaysWhenOthersGo) {
    struct Case {
        int defaultIndex, removed, newDefault;
    };
    for (const auto& [defaultIndex, removed, newDefault] :
         {Case{2, 0, 1}, Case{2, 2, 1}, Case{0, 0, 0}, Case{0, 2, 0}}) {
        FbxNode* node = Node("node");
        EXPECT_EQ(node->GetDefaultAttributeIndex(), -1);
        for (const char* name : {"A0", "A1", "A2"}) node->AddNodeAttribute(Attribute(name));
        EXPECT_EQ(node->GetDefaultAttributeIndex(), 0);
        node->SetDefaultAttributeIndex(defaultIndex);
        FbxNodeAttribute* attribute = node->GetNodeAttributeAt(removed);
        EXPECT_EQ(node->RemoveNodeAttribute(attribute), attribute);
        EXPECT_EQ(node->GetDefaultAttributeIndex(), newDefault) << defaultIndex << " - " << removed;
        EXPECT_EQ(node->RemoveNodeAttribute(attribute), nullptr);
    }
}

TEST_F(NodeTree, AttributeFaultsHaveCodes) {
    FbxNode* node = Node("node");
    FbxNodeAttribute* attribute = Attribute("a");
    EXPECT_TRUE(node->AddNodeAttribute(attribute));
    EXPECT_FALSE(node->AddNodeAttribute(attribute));
    EXPECT_FALSE(node->AddNodeAttribute(nullptr));

    FbxResultStatus status;
    EXPECT_FALSE(node->SetDefaultAttributeIndex(1, &status));
    EXPECT_EQ(status.GetCode(), kStatusIndexOutOfRange);
    EXPECT_EQ(node->GetNodeAttributeIndex(nullptr, &status), -1);
    EXPECT_EQ(status.GetCode(), kStatusInvalidParameter);
    EXPECT_EQ(node->GetNodeAttributeIndex(Attribute("other"), &status), -1);
    EXPECT_EQ(status.GetMessage(), "Cannot find node attribute");
    EXPECT_EQ(node->GetNodeAttributeIndex(attribute, &status), 0);
    EXPECT_TRUE(status.IsSuccess());
}

TEST_F(NodeTree, NodesShareAttributes) {
    FbxNodeAttribute* attribute = Attribute("shared");
    EXPECT_EQ(attribute->GetNodeCount(), 0);
    FbxNode* first = Node("first");
    FbxNode* second = Node("second");
    first->SetNodeAttribute(attribute);
    second->SetNodeAttribute(attribute);
    EXPECT_EQ(attribute->GetNodeCount(), 2);
    EXPECT_EQ(attribute->GetNode(1), second);
    EXPECT_EQ(attribute->GetNode(2), nullptr);
    EXPECT_EQ(attribute->GetAttributeType(), FbxNodeAttributeType::kUnknown);

    first->Destroy();
    EXPECT_EQ(attribute->GetNode(), second);
    EXPECT_EQ(second->GetNodeAttribute(), attribute);
}

TEST_F(NodeTree, MaterialsHaveTheIndexInWhichTheyWereAdded) {
    FbxNode* node = Node("node");
    node->AddNodeAttribute(Attribute("between"));
    FbxSurfaceMaterial* wood = FbxSurfaceMaterial::Create(manager.get(), "wood");
    FbxSurfaceMaterial* steel = FbxSurfaceMaterial::Create(manager.get(), "steel");
    EXPECT_EQ(node->AddMaterial(wood), 0);
    EXPECT_EQ(node->AddMaterial(steel), 1);
    EXPECT_EQ(node->GetMaterial(1), steel);
    EXPECT_EQ(node->GetMaterial(2), nullptr);
    EXPECT_EQ(node->GetMaterialIndexByName("steel"), 1);
    EXPECT_EQ(node->GetMaterialIndexByName("Steel"), -1);
    EXPECT_TRUE(node->RemoveMaterial(wood));
    EXPECT_FALSE(node->RemoveMaterial(wood));
    EXPECT_EQ(node->GetMaterial(0), steel);
    node->RemoveAllMaterials();
    EXPECT_EQ(node->GetMaterialCount(), 0);
    EXPECT_EQ(node->GetNodeAttributeCount(), 1);
}

TEST_F(NodeTree, TargetsAreReplacedAndCleared) {
    FbxNode* node = Node("node");
    FbxNode* target = Node("target");
    EXPECT_EQ(node->GetLookAtTarget(), nullptr);
    EXPECT_TRUE(node->SetLookAtTarget(Node("former")));
    EXPECT_TRUE(node->SetLookAtTarget(target));
    EXPECT_EQ(node->GetLookAtTarget(), target);
    EXPECT_EQ(node->LookAtProperty().GetSrcCount(), 1);
    EXPECT_EQ(node->GetUpVectorTarget(), nullptr);
    EXPECT_EQ(node->GetChildNodeCount(), 0);

    node->AddNodeAttribute(Attribute("a"));
    const FbxNode* clone = node->CloneWithTargets();
    ASSERT_NE(clone->GetLookAtTarget(), nullptr);
    EXPECT_NE(clone->GetLookAtTarget(), target);
    EXPECT_STREQ(clone->GetLookAtTarget()->GetName(), "target");
    EXPECT_THAT(AttributesOf(*clone), ElementsAre("a"));
    EXPECT_NE(clone->GetNodeAttribute(), nullptr);

    EXPECT_FALSE(node->SetLookAtTarget(nullptr));
    EXPECT_EQ(node->GetLookAtTarget(), nullptr);
}

// A character must not go on pointing at a node that is gone.
TEST_F(NodeTree, TellsCharactersWhenItEnds) {
    FbxNode* node = Node("node");
    auto* character = FbxCharacter::Create(manager.get(), "");
    const FbxNodeCharacterLink hips{character, FbxNodeCharacterLink::kCharacterLink, 5, 0};
    node->RemoveCharacterLink(hips);
    EXPECT_FALSE(node->HasCharacterLink(hips));
    node->AddCharacterLink(hips);
    node->AddCharacterLink(hips);
    EXPECT_EQ(node->GetCharacterLinkCount(), 1);
    EXPECT_FALSE(node->HasCharacterLink({character, FbxNodeCharacterLink::kCharacterLink, 5, 1}));

    const FbxNodeCharacterLink head{character, FbxNodeCharacterLink::kCharacterLink, 1, 0};
    node->AddCharacterLink(head);
    EXPECT_EQ(*node->GetCharacterLink(0), hips);
    EXPECT_EQ(node->FindCharacterLink(head), 1);
    node->RemoveCharacterLink(hips);
    EXPECT_EQ(node->FindCharacterLink(head), 0);
    EXPECT_EQ(node->FindCharacterLink(hips), -1);
    for (const int index : {-1, 1}) EXPECT_EQ(node->GetCharacterLink(index), nullptr);
    node->RemoveCharacterLink(head);
    EXPECT_EQ(node->GetCharacterLinkCount(), 0);

    character->AssignLink(8, {.node = node, .templateName = "foot"});
    EXPECT_EQ(character->GetLink(8)->node, node);
    node->Destroy();
    EXPECT_EQ(character->GetLink(8)->node, nullptr);
}

}  // namespace
}  // namespace fbxkit
