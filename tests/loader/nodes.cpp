#include "fbxkit/attributes/null.h"
#include "tests/loader/image_of_scene.h"

namespace fbxkit {
namespace {

using testing::Each;

using ImageNodes = test::ImageOfScene;

TEST_F(ImageNodes, StandAsInTheSceneButHaveNamesOnlyWithAMesh) {
    FbxNode& group = AddNode("Group");
    group.AddNodeAttribute(FbxNull::CreateInContainer(&scene, ""));
    group.LclTranslation().Set({1, 2, 3});
    AddSquare(AddNode(std::string(62, 'n') + "\u00E4 and more", &group));
    AddNode("Empty", &group);
    const auto records = Convert();
    ASSERT_EQ(records.size(), 1u);
    EXPECT_STREQ(records[0].name, "");
    EXPECT_THAT(records[0].transform, Each(0));
    ASSERT_EQ(records[0].childCount, 2);
    const FbxMemoryNode& child = *records[0].children[0];
    EXPECT_EQ(child.name, std::string(62, 'n')) << "names are cut between characters";
    EXPECT_EQ(child.transform[12], 1);
    EXPECT_EQ(child.children, nullptr);
    EXPECT_EQ(records[0].children[1]->vertices, nullptr);
}

TEST_F(ImageNodes, HaveNamesInUtf8WhateverTheFileHas) {
    std::string longest;
    for (int i = 0; i < 31; ++i) longest += "\u00E4";
    const struct {
        std::string inFile, inImage;
    } cases[] = {
        {"T\xFCr", "T\u00FCr"},                           // Latin-1
        {"\u65E5\xE6\x97", "\u65E5\u00E6\xC2\x97"},       // a character that breaks off
        {std::string(31, '\xE4') + "zz", longest + "z"},  // which becomes too long for its field
    };
    for (const auto& [inFile, inImage] : cases) AddSquare(AddNode(inFile));
    const auto records = Convert();
    for (std::size_t i = 0; i < records.size(); ++i) EXPECT_EQ(records[i].name, cases[i].inImage);
}

/// Files can connect nodes in any way.
TEST_F(ImageNodes, RingsAndSecondParentsEnd) {
    // Each node of a level is below all nodes of the one above: as a tree that would be 3^30 nodes.
    std::vector<FbxNode*> above{scene.GetRootNode()};
    for (int level = 0; level < 30; ++level) {
        std::vector<FbxNode*> nodes;
        for (int i = 0; i < 3; ++i) {
            nodes.push_back(FbxNode::CreateInContainer(&scene, "Node"));
            AddSquare(*nodes.back());
            for (FbxNode* parent : above) parent->ConnectSrcObject(nodes.back());
        }
        above = nodes;
    }
    for (FbxNode* node : above) node->ConnectSrcObject(scene.GetRootNode());

    int nodes = 0, meshes = 0;
    std::vector<const FbxMemoryNode*> open;
    for (const FbxMemoryNode& record : Convert()) open.push_back(&record);
    while (!open.empty()) {
        const FbxMemoryNode& record = *open.back();
        open.pop_back();
        ++nodes;
        meshes += record.vertexCount > 0;
        open.insert(open.end(), record.children, record.children + record.childCount);
    }
    EXPECT_EQ(meshes, 90) << "each node is there once";
    EXPECT_EQ(nodes, 3 + 29 * 9 + 3) << "with an empty record below its other parents";
}

TEST_F(ImageNodes, GoNoDeeperThanAHostCanFollow) {
    const FbxLoadBudget& load = manager->GetService<FbxLoadBudget>();
    const auto measureDepth = [&] {
        int depth = 0;
        for (const FbxMemoryNode* record = Convert().data(); record; ++depth)
            record = record->childCount > 0 ? record->children[0] : nullptr;
        return depth;
    };
    FbxNode* node = nullptr;
    for (int i = 0; i < 1000; ++i) node = &AddNode("", node);
    EXPECT_EQ(measureDepth(), 1000);
    EXPECT_EQ(load.GetMissingContent(), "");
    for (int i = 0; i < 100'000; ++i) node = &AddNode("", node);
    EXPECT_EQ(measureDepth(), 1000);
    EXPECT_EQ(load.GetMissingContent(), "The scene is too large: nodes below a thousand others are missing");
}

}  // namespace
}  // namespace fbxkit
