#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/geometry/mesh.h"
#include "tests/dxf/drawing.h"

namespace fbxkit {
namespace {

using namespace test;
using testing::ElementsAre;

const std::string kFace = Face("8 0 62 1", {"1 0 0", "2 0 0", "2 1 0", "2 1 0"});

std::string Block(const std::string& name, const std::string& content, const std::string& basePoint = "") {
    return "0 BLOCK 8 0 2 " + name + " 70 0 " + basePoint + content + "0 ENDBLK 8 0 ";
}

std::string Insert(const std::string& name, const std::string& placement = "") {
    return "0 INSERT 2 " + name + " " + placement;
}

std::vector<double> GlobalPoint(const FbxNode& node, int point) {
    const FbxVec4 place =
        node.ComputeGlobalTransformAt().TransformPoint(node.GetMesh()->GetControlPointAt(point));
    return {place.x, place.y, place.z};
}

TEST(DxfBlocks, AppearWhereTheyAreInserted) {
    // The base point (1, 0, 0) is the face's first corner.
    const std::string blocks =
        Section("BLOCKS", Block("Door_A", "0 LINE ") + Block("Door_B", kFace, "10 1.0 30 -0.0 "));
    const std::string entities =
        Section("ENTITIES", Insert("Door_B", "10 -5 20 6 30 7 41 2 42 3 43 4 50 90 ") + Insert("Door_B") +
                                Insert("None"));
    for (const std::string& text : {blocks + entities, entities + blocks}) {
        const Drawing drawing(text);
        ASSERT_TRUE(drawing.loaded.isRead);
        ASSERT_EQ(drawing.GetRoot()->GetChildNodeCount(), 2);
        const FbxNode* const first = drawing.loaded.Find<FbxNode>("Door B");
        const FbxNode* const second = drawing.loaded.Find<FbxNode>("Door B1");
        ASSERT_TRUE(first && second);
        const auto near = [](double x, double y, double z) {
            using testing::DoubleNear;
            return ElementsAre(DoubleNear(x, 1e-9), DoubleNear(y, 1e-9), DoubleNear(z, 1e-9));
        };
        EXPECT_THAT(GlobalPoint(*first, 0), near(-5, 6, 7));
        EXPECT_THAT(GlobalPoint(*first, 1), near(-5, 8, 7));
        EXPECT_THAT(GlobalPoint(*first, 2), near(-8, 8, 7));
        EXPECT_THAT(GlobalPoint(*second, 0), near(0, 0, 0));
        EXPECT_EQ(first->GetMesh(), second->GetMesh()) << "a block is read once";
        EXPECT_EQ(second->GetMaterialCount(), 1);
    }
}

TEST(DxfBlocks, CanHoldOthersButNotThemselves) {
    const Drawing drawing(Section("BLOCKS", Block("A", Insert("B", "10 1 ") + Insert("B")) +
                                                Block("B", kFace + Insert("A") + Insert("B"))) +
                          Section("ENTITIES", Insert("A")));
    ASSERT_TRUE(drawing.loaded.isRead);
    const FbxNode* const outer = drawing.loaded.Find<FbxNode>("A");
    ASSERT_NE(outer, nullptr);
    ASSERT_EQ(outer->GetChildNodeCount(), 2);
    EXPECT_EQ(outer->GetChildNodeCount(true), 2);
    EXPECT_NE(outer->GetChildNodeAt(1)->GetMesh(), nullptr);
}

TEST(DxfBlocks, EndWhereTheNextOneBegins) {
    const Drawing drawing(Section("BLOCKS", "0 BLOCK 2 A " + kFace + Block("B", kFace + kFace)) +
                          Section("ENTITIES", Insert("A")));
    ASSERT_TRUE(drawing.loaded.isRead);
    EXPECT_EQ(drawing.loaded.Find<FbxNode>("A")->GetMesh()->CountPolygons(), 1);
}

TEST(DxfBlocks, ThatMultiplyWithoutEndAreCutOff) {
    std::string blocks = Block("B0", kFace);
    std::string twenty;
    for (int level = 1; level < 20; ++level) {
        const std::string inner = Insert("B" + std::to_string(level - 1));
        twenty.clear();
        for (int i = 0; i < 20; ++i) twenty += inner;
        blocks += Block("B" + std::to_string(level), twenty);
    }
    const Drawing drawing(Section("BLOCKS", blocks) + Section("ENTITIES", Insert("B19")));
    EXPECT_TRUE(drawing.loaded.isRead);
    EXPECT_LT(drawing.GetRoot()->GetChildNodeCount(true), 300'000);
}

}  // namespace
}  // namespace fbxkit
