#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "loader/meshloom.h"
#include "tests/studio3ds/loaded_file.h"

namespace fbxkit::test {
namespace {

using enum Fbx3dsTag;
using testing::HasSubstr;

std::string TwoKeys(Fbx3dsTag tag, const std::vector<double>& value) {
    return Track(tag, {{0, value}, {9, value, 31, {1, 1, 1, 1, 1}}});
}

/// Something of everything that is read.
std::string RichFile() {
    const std::string color = Chunk(COLOR_24, "abc") + Chunk(LIN_COLOR_F, Floats({1, 1, 1}));
    const std::string map = Chunk(MAT_MAPNAME, Text("A.TGA")) + Chunk(MAT_MAP_USCALE, Floats({2}));
    const std::string material = Chunk(
        MAT_ENTRY, Chunk(MAT_NAME, Text("M")), Chunk(MAT_DIFFUSE, color), Chunk(MAT_TEXMAP, map),
        Chunk(MAT_TEX2MAP, map), Chunk(MAT_REFLMASK, map), Chunk(MAT_ACUBIC, Shorts({0, 9, 1, 0, 1, 0})),
        Chunk(MAT_SHININESS, Chunk(FLOAT_PERCENTAGE, Floats({1}))));
    const std::string mesh =
        Chunk(NAMED_OBJECT, Text("O"),
              Chunk(N_TRI_OBJECT, Chunk(POINT_ARRAY, Shorts({3}), Floats({0, 0, 0, 1, 0, 0, 0, 1, 0})),
                    Chunk(TEX_VERTS, Shorts({3}), Floats({0, 0, 1, 0, 0, 1})),
                    Chunk(MESH_MATRIX, Floats({1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0})),
                    Chunk(FACE_ARRAY, Shorts({2, 0, 1, 2, 0, 2, 1, 0, 0}),
                          Chunk(MSH_MAT_GROUP, Text("M"), Shorts({1, 1})),
                          Chunk(SMOOTH_GROUP, Shorts({1, 0, 2, 0})), Chunk(MSH_BOXMAP, Text("M"))),
                    Chunk(POINT_FLAG_ARRAY, Shorts({1, 5})), Chunk(MESH_TEXTURE_INFO, Shorts({1, 2})),
                    Chunk(PROC_NAME, Text("P"))));
    const std::string light =
        Chunk(NAMED_OBJECT, Text("L"),
              Chunk(N_DIRECT_LIGHT, Floats({0, 0, 0}), Chunk(DL_EXCLUDE, Text("O")),
                    Chunk(DL_SPOTLIGHT, Floats({1, 0, 0, 1, 1}), Chunk(DL_SPOT_PROJECTOR, Text("P")))));
    const std::string camera =
        Chunk(NAMED_OBJECT, Text("C"), Chunk(N_CAMERA, Floats({0, 0, 0, 1, 0, 0, 0, 50})));
    const std::string background =
        Chunk(BIT_MAP, Text("B")) + Chunk(V_GRADIENT, Floats({1}), Chunk(COLOR_F, Floats({1, 1, 1})));
    const std::string motions =
        Node(OBJECT_NODE_TAG, 0, -1, "O",
             TwoKeys(POS_TRACK_TAG, {1, 2, 3}) + TwoKeys(ROT_TRACK_TAG, {1, 0, 0, 1}) +
                 TwoKeys(HIDE_TRACK_TAG, {}) + TwoKeys(MORPH_TRACK_TAG, {0})) +
        Node(OBJECT_NODE_TAG, 1, 0, "O", Chunk(INSTANCE_NAME, Text("I")) + Chunk(PIVOT, Floats({1, 2, 3}))) +
        Node(SPOTLIGHT_NODE_TAG, 2, 1, "L", TwoKeys(COL_TRACK_TAG, {1, 2, 3}) + TwoKeys(HOT_TRACK_TAG, {3})) +
        Node(L_TARGET_NODE_TAG, 3, 2, "L") +
        Node(CAMERA_NODE_TAG, 4, 3, "C", TwoKeys(FOV_TRACK_TAG, {3}) + TwoKeys(ROLL_TRACK_TAG, {3}));
    return Chunk(M3DMAGIC, Chunk(MDATA, material, mesh, light, camera, background), Chunk(KFDATA, motions));
}

TEST(Studio3dsDamage, EndsTheReadOfAFileThatIsCutOff) {
    const TemporaryFolder folder;
    const std::string file = RichFile();
    ASSERT_TRUE(LoadedScene(folder.Write("whole.3ds", file)).isRead);
    for (std::size_t size = 0; size < file.size(); size += 7) {
        const LoadedScene loaded(folder.Write("cut.3ds", file.substr(0, size)));
        EXPECT_FALSE(loaded.isRead) << size;
        EXPECT_THAT(loaded.Message(), HasSubstr("3DS-ERR_")) << size;
    }
}

TEST(Studio3dsDamage, LeavesASoundScene) {
    const TemporaryFolder folder;
    const std::string file = RichFile();
    int readCount = 0;
    for (std::size_t place = 0; place < file.size(); place += 3) {
        std::string damaged = file;
        damaged[place] = static_cast<char>(place % 2 ? 0xFF : file[place] + 1);
        FbxMemoryScene* image = nullptr;
        readCount += loadFbxMemory(folder.Write("damaged.3ds", damaged).c_str(), &image, nullptr);
        freeFbxMemory(&image);
    }
    EXPECT_GT(readCount, 50);
}

TEST(Studio3dsDamage, IsToldApart) {
    struct Case {
        const char* message;
        std::int32_t code;
        std::string content;
    };
    const std::string oneFace = Chunk(FACE_ARRAY, Shorts({1, 0, 1, 2, 0}));
    const std::string twoPoints = Chunk(POINT_ARRAY, Shorts({2}), Floats({0, 0, 0, 1, 1, 1}));
    const Case cases[] = {
        {"3DS-ERR_WRONG_DATABASE", kStatusFailure, Chunk(MAT_ENTRY)},
        {"3DS-ERR_READING_FILE", kStatusFailure, Chunk(M3DMAGIC, Chunk(KFDATA, Chunk(OBJECT_NODE_TAG)))},
        {"3DS-ERR_INVALID_DATA", kStatusIndexOutOfRange,
         Chunk(M3DMAGIC,
               Chunk(MDATA, Chunk(NAMED_OBJECT, Text("O"), Chunk(N_TRI_OBJECT, twoPoints, oneFace))))},
    };
    const TemporaryFolder folder;
    for (const auto& [message, code, content] : cases) {
        const LoadedScene loaded(folder.Write("file.3ds", content));
        EXPECT_FALSE(loaded.isRead);
        EXPECT_THAT(loaded.Message(), HasSubstr(message));
        EXPECT_EQ(loaded.Status().GetCode(), code);
    }
}

}  // namespace
}  // namespace fbxkit::test
