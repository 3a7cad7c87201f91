#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/geometry/mesh.h"
#include "fbxkit/shading/surface_lambert.h"
#include "tests/dxf/drawing.h"
#include "tests/support/spent_load.h"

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

TEST(DxfBlocks, OfOtherFilesAreReportedWhenTheyAreShown) {
    const std::string blocks =
        Section("BLOCKS", Block("Own", kFace, "1 plans/own.dwg ") + Block("Other", "", "1 plans/house.dwg "));
    for (const bool isShown : {false, true}) {
        const Drawing drawing(blocks + Section("ENTITIES", Insert("Own") + (isShown ? Insert("Other") : "")));
        EXPECT_NE(drawing.loaded.Find<FbxNode>("Own"), nullptr);
        EXPECT_EQ(drawing.loaded.importer->GetMissingContent(),
                  isShown ? "The drawing shows another file, which isn't read: plans/house.dwg" : "");
    }
}

TEST(DxfBlocks, RepeatInRowsAndColumns) {
    // Two rows of three; the spacings turn with the block, but aren't scaled.
    const std::string grid = Insert("Tile", "10 9 41 2 50 90 70 3 71 2 44 5 45 7 ");
    const Drawing drawing(Section("BLOCKS", Block("Tile", kFace, "10 1 ")) + Section("ENTITIES", grid));
    std::vector<std::string> places;
    for (int i = 0; i < drawing.GetRoot()->GetChildNodeCount(); ++i) {
        const std::vector<double> place = GlobalPoint(*drawing.GetRoot()->GetChildNodeAt(i), 0);
        places.push_back(std::to_string(std::lround(place[0])) + " " + std::to_string(std::lround(place[1])));
    }
    EXPECT_THAT(places, ElementsAre("9 0", "9 5", "9 10", "2 0", "2 5", "2 10"));
}

TEST(DxfBlocks, StandOnThePlaneOfTheirExtrusion) {
    const struct {
        const char* extrusion;
        std::vector<double> corner;  // (2, 1, 0) of the block at (10, 3, 4)
    } cases[] = {
        {"210 0 220 0 230 1 ", {12, 4, 4}},
        {"210 0 220 0 230 -1 ", {-12, 4, -4}},
        {"210 1 220 0 230 0 ", {4, 12, 4}},
        {"210 0 220 -2 230 0 ", {12, -4, 4}},
    };
    for (const auto& [extrusion, corner] : cases) {
        const Drawing drawing(Section("BLOCKS", Block("A", kFace)) +
                              Section("ENTITIES", Insert("A", std::string("10 10 20 3 30 4 ") + extrusion)));
        EXPECT_THAT(GlobalPoint(*drawing.loaded.Find<FbxNode>("A"), 2),
                    testing::Pointwise(testing::DoubleNear(1e-9), corner))
            << extrusion;
    }
}

TEST(DxfBlocks, PassOnUnevenScales) {
    const Drawing drawing(
        Section("BLOCKS", Block("Inner", kFace) + Block("Outer", Insert("Inner", "50 90 "))) +
        Section("ENTITIES", Insert("Outer", "41 3 ")));
    EXPECT_THAT(GlobalPoint(*drawing.loaded.Find<FbxNode>("Inner"), 2),
                testing::Pointwise(testing::DoubleNear(1e-9), {-3.0, 2.0, 0.0}));
}

/// Faces without a colour of their own have that of the INSERT, or that of its layer.
TEST(DxfBlocks, TakeColorsFromWhereTheyAreInserted) {
    const auto face = [](const std::string& attributes) {
        return Face(attributes, {"1 0 0", "2 0 0", "2 1 0", "2 1 0"});
    };
    const std::string inner = Block("Inner", face("8 0") + face("8 0 62 0") + face("8 Blue"));
    const std::string outer = Block("Outer", Insert("Inner", "8 0 62 0 "));
    const Drawing drawing(
        Layers("0 LAYER 2 0 62 7 0 LAYER 2 Red 62 1 0 LAYER 2 Blue 62 5 ") +
        Section("BLOCKS", inner + outer) +
        Section("ENTITIES", Insert("Inner", "8 Red 62 3 ") + Insert("Outer", "8 Red 62 2 ") +
                                Insert("Inner", "8 Red 62 5 ") + Insert("Inner", "8 Red 62 1 ") +
                                Insert("Inner", "8 Red 62 257 ")));
    const auto colorsOf = [&](const char* name) {
        const FbxNode& node = *drawing.loaded.Find<FbxNode>(name);
        std::string colors;
        for (const std::int32_t material : *node.GetMesh()->GetMaterialIndices()) {
            if (material < 0) {
                colors += "none ";
                continue;
            }
            const FbxVec3 color = node.GetMaterial(material)->As<FbxSurfaceLambert>()->DiffuseColor().Get();
            for (const double part : {color.x, color.y, color.z}) colors += part == 0 ? '0' : '1';
            colors += ' ';
        }
        return colors;
    };
    EXPECT_EQ(colorsOf("Inner"), "100 010 001 ");
    EXPECT_EQ(colorsOf("Inner1"), "100 110 001 ");
    EXPECT_EQ(colorsOf("Inner2"), "100 001 001 ");
    EXPECT_EQ(colorsOf("Inner3"), "100 100 001 ");
    EXPECT_EQ(colorsOf("Inner4"), "100 none 001 ");
    EXPECT_EQ(drawing.loaded.Find<FbxNode>("Inner")->GetMesh(),
              drawing.loaded.Find<FbxNode>("Inner1")->GetMesh())
        << "one mesh in other colours";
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
    EXPECT_EQ(drawing.loaded.importer->GetMissingContent(),
              "Blocks inside themselves or inside too many others were left out");
}

TEST(DxfBlocks, EndWhereTheNextOneBegins) {
    const Drawing drawing(Section("BLOCKS", "0 BLOCK 2 A " + kFace + Block("B", kFace + kFace)) +
                          Section("ENTITIES", Insert("A")));
    ASSERT_TRUE(drawing.loaded.isRead);
    EXPECT_EQ(drawing.loaded.Find<FbxNode>("A")->GetMesh()->CountPolygons(), 1);
}

TEST(DxfBlocks, ThatMultiplyEndWithTheBudget) {
    constexpr int kNodeCount = 100;  // that the budget affords
    std::string blocks = Block("B0", kFace);
    for (int level = 1; level < 50; ++level) {
        const std::string inner = Insert("B" + std::to_string(level - 1));
        blocks += Block("B" + std::to_string(level), inner + inner);
    }
    blocks += Block("Colorless", Face("62 0", {"1 0 0", "2 0 0", "2 1 0", "2 1 0"}));
    std::string colorful;
    for (int color = 1; color < 256; ++color)
        colorful += Face("62 " + std::to_string(color), {"1 0 0", "2 0 0", "2 1 0", "2 1 0"});
    blocks += Block("Colorful", colorful + Face("62 0", {"1 0 0", "2 0 0", "2 1 0", "2 1 0"}));
    std::string inAllColors;
    for (int color = 1; color < 256; ++color)
        inAllColors += Insert("Colorful", "62 " + std::to_string(color) + " ");
    const struct {
        std::string inserts;
        int least;
    } cases[] = {{Insert("B49"), 50},
                 {Insert("B0", "70 30000 71 30000 44 1 "), 50},
                 {Insert("Colorless", "70 30000 71 30000 44 1 "), 95},
                 {Insert("Colorful", "70 200 71 200 "), 1},
                 {inAllColors, 1}};
    for (const auto& [inserts, least] : cases) {
        const Drawing drawing(Section("BLOCKS", blocks) + Section("ENTITIES", inserts),
                              LeavingBudget(1000 * kNodeCount));
        EXPECT_TRUE(drawing.loaded.isRead);
        const int count = drawing.GetRoot()->GetChildNodeCount(true);
        EXPECT_TRUE(count >= least && count < 2 * kNodeCount) << count;
        EXPECT_EQ(drawing.loaded.importer->GetMissingContent(),
                  "The scene is too large: copies of blocks are missing");
    }
    const Drawing rows(Section("BLOCKS", blocks) + Section("ENTITIES", Insert("B0", "70 200 71 100 ")));
    EXPECT_EQ(rows.GetRoot()->GetChildNodeCount(), 20'000);
    EXPECT_EQ(rows.loaded.importer->GetMissingContent(), "");
}

}  // namespace
}  // namespace fbxkit
