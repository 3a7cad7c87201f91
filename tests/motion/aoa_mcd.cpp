#include "tests/motion/marker_scene.h"

namespace fbxkit {
namespace {

using test::MarkerScene;
using Names = std::vector<std::string>;
using Values = std::vector<float>;

const std::string kText =
    "a title\n"
    "FRAMES = 2 markers = 3 Hz = 60 and more\n"
    "1 2 3 0.5\n"
    "4 5 6\n\n"
    "0 0 0\n"
    "0 0 0\n"
    "0 0 0.5\n"
    "7 inf 9\n";

TEST(AoaAndMcd, MovesMarkersWithoutNames) {
    for (const std::string format : {"aoa", "mcd"}) {
        const MarkerScene loaded("walk." + format, kText);
        ASSERT_TRUE(loaded.isRead) << loaded.Message();
        EXPECT_NE(loaded.Node(format == "aoa" ? "AOA:optical" : "MCD:optical"), nullptr);
        EXPECT_EQ(loaded.Names(), (Names{"Marker1", "Marker2", "Marker3"}));
        EXPECT_EQ(loaded.Keys("Marker1", 1), (Values{2, 2}));
        EXPECT_EQ(loaded.Occlusion("Marker1"), (Values{0, 1}));
        EXPECT_EQ(loaded.Keys("Marker2", 2), (Values{6, 0.5f}));
        EXPECT_EQ(loaded.Occlusion("Marker2"), (Values{0, 0}));
        EXPECT_EQ(loaded.Occlusion("Marker3"), (Values{1, 1}));
        EXPECT_EQ(loaded.scene->GetCurrentAnimStack()->LocalStop().Get(),
                  FbxTimeValue::FromSeconds(1.0 / 60));
    }
}

TEST(AoaAndMcd, LeavesTheSceneAloneWithoutMarkers) {
    const MarkerScene loaded("a.aoa", "frames = 2 markers = 0 Hz = 60\n");
    EXPECT_TRUE(loaded.isRead);
    EXPECT_EQ(loaded.scene->GetRootNode()->GetChildNodeCount(), 0);
}

TEST(AoaAndMcd, RefusesDamagedFiles) {
    for (const std::string text :
         {"", "frames=2 markers = 1 Hz = 60\n1 2 3\n1 2 3\n", "frames = 2 markers = 1 Hz = 0\n1 2 3\n1 2 3\n",
          "frames = -1 markers = 1 Hz = 60\n", "frames = 2 markers = 1 Hz = 60\n1 2 3\n",
          "frames = 1 markers = 1 Hz = 60\n1 2\n3"}) {
        const MarkerScene loaded("a.mcd", text);
        EXPECT_FALSE(loaded.isRead) << text;
        EXPECT_EQ(loaded.Message(), "File is corrupted (or invalid)") << text;
    }
}

TEST(AoaAndMcd, RefusesMoreMarkersThanALoadCanAfford) {
    const MarkerScene loaded("a.mcd", "frames = 0 markers = 2000000000 Hz = 60\n");
    EXPECT_EQ(loaded.Message(), "The scene is too large: markers are missing");
}

}  // namespace
}  // namespace fbxkit
