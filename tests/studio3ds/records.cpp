#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/fileio/studio3ds/chunk_tree.h"
#include "fbxkit/fileio/studio3ds/dumps.h"
#include "fbxkit/fileio/studio3ds/file_settings.h"
#include "fbxkit/fileio/studio3ds/view_records.h"
#include "tests/studio3ds/loaded_file.h"

namespace fbxkit::test {
namespace {

using enum Fbx3dsTag;
using testing::ElementsAre;
using testing::EndsWith;

Fbx3dsChunk Open(const std::string& file) {
    return Fbx3dsChunk(std::as_bytes(std::span(file)));
}
std::string Bytes(std::initializer_list<int> values) {
    return {values.begin(), values.end()};
}

TEST(Studio3dsRecords, HoldAllOfAMaterial) {
    const std::string map = Chunk(MAT_MAPNAME, Text("A.TGA")) + Chunk(MAT_MAP_TILING, Shorts({0xC2})) +
                            Chunk(MAT_MAP_RCOL, Bytes({0, 51, 0})) + Chunk(MAT_MAP_TEXBLUR, Floats({0.5}));
    const std::string file = Chunk(
        MDATA,
        Chunk(MAT_ENTRY, Chunk(MAT_TWO_SIDE), Chunk(MAT_XPFALL, Chunk(FLOAT_PERCENTAGE, Floats({0.25}))),
              Chunk(MAT_SHADING, Shorts({4})), Chunk(MAT_WIRESIZE, Floats({3})), Chunk(MAT_SPECMASK, map),
              Chunk(MAT_BUMPMAP, Chunk(MAT_BUMP_PERCENT, Shorts({30})), Chunk(INT_PERCENTAGE, Shorts({90}))),
              Chunk(MAT_SXP_REFL_MASKDATA, "data"),
              Chunk(MAT_ACUBIC, Bytes({0, 0}), Shorts({0x11}), Raw(64), Raw(2))));
    Fbx3dsObjects objects;
    Fbx3dsReadObjects(Open(file), objects);
    const Fbx3dsMaterial& material = objects.materials.at(0);
    EXPECT_TRUE(material.isTwoSided && !material.isAdditive);
    EXPECT_EQ(material.transparencyFalloff, 0.25F);
    EXPECT_EQ(material.shading, Fbx3dsMaterial::kMetal);
    EXPECT_EQ(material.wireSize, 3);
    const Fbx3dsMapBlock& mask = *material.FindMap(Fbx3dsMapBlock::kSpecularMask);
    EXPECT_EQ(mask.fileName, "A.TGA");
    EXPECT_TRUE(mask.isMirrored && !mask.isNegative);
    EXPECT_EQ(mask.source, Fbx3dsMapBlock::Source::kTintedAlpha);
    EXPECT_EQ(mask.redTint.green, 0.2F);
    EXPECT_EQ(mask.blur, 0.5F);
    EXPECT_EQ(material.FindMap(Fbx3dsMapBlock::kBump)->percent, 0.3F);
    EXPECT_EQ(material.FindMap(Fbx3dsMapBlock::kReflectionMask)->procedureData.size(), 4U);
    ASSERT_TRUE(material.cubicReflection);
    EXPECT_TRUE(material.cubicReflection->isFlatMirror && !material.cubicReflection->isOfFirstFrame);
    EXPECT_EQ(material.cubicReflection->size, 64);
}

TEST(Studio3dsRecords, HoldAllOfObjectsAndSettings) {
    const std::string sides = Text("a") + Text("b") + Text("c") + Text("d") + Text("e") + Text("f");
    const std::string mapping =
        Shorts({2}) + Floats({3, 1, 7, 8, 9, 5}) + std::string(48, '\0') + Floats({1, 2, 6});
    const std::string mesh =
        Chunk(NAMED_OBJECT, Text("O"),
              Chunk(N_TRI_OBJECT, Chunk(POINT_FLAG_ARRAY, Shorts({2, 5, 6})),
                    Chunk(MESH_TEXTURE_INFO, mapping), Chunk(MESH_COLOR, Bytes({9})),
                    Chunk(PROC_NAME, Text("P")), Chunk(FACE_ARRAY, Shorts({0}), Chunk(MSH_BOXMAP, sides))),
              Chunk(OBJ_FROZEN));
    const std::string spot =
        Chunk(DL_SPOTLIGHT, Floats({1, 0, 0, 30, 40}), Chunk(DL_SHADOWED),
              Chunk(DL_LOCAL_SHADOW2, Floats({2, 4}), Shorts({256})), Chunk(DL_SPOT_ASPECT, Floats({1.5})));
    const std::string light = Chunk(NAMED_OBJECT, Text("L"),
                                    Chunk(N_DIRECT_LIGHT, Floats({0, 0, 0}), spot, Chunk(DL_OFF),
                                          Chunk(DL_OUTER_RANGE, Floats({70})), Chunk(DL_EXCLUDE, Text("O"))));
    const std::string gradient =
        Chunk(V_GRADIENT, Floats({0.75}), Chunk(COLOR_F, Floats({1, 0, 0})),
              Chunk(LIN_COLOR_F, Floats({0, 1, 0})), Chunk(COLOR_F, Floats({0, 0, 1})));
    const std::string file = Chunk(MDATA, mesh, light, gradient, Chunk(USE_V_GRADIENT),
                                   Chunk(BIT_MAP, Text("B")), Chunk(SHADOW_MAP_SIZE, Shorts({128})));
    Fbx3dsObjects objects;
    Fbx3dsReadObjects(Open(file), objects);

    const Fbx3dsMeshObject& object = objects.meshes.at(0);
    EXPECT_TRUE(object.switches.isFrozen && !object.switches.isHidden);
    EXPECT_THAT(object.vertexFlags, ElementsAre(5, 6));
    ASSERT_TRUE(object.mapping && object.boxMaterials);
    EXPECT_EQ(object.mapping->position.z, 9);
    EXPECT_EQ(object.mapping->cylinderHeight, 6);
    EXPECT_EQ(object.boxMaterials->back(), "f");
    EXPECT_EQ(object.editorColor, 9);
    EXPECT_EQ(object.procedureName, "P");

    const Fbx3dsLight& lamp = objects.lights.at(0);
    EXPECT_TRUE(lamp.isOff && lamp.spot->castsShadows && lamp.spot->hasOwnShadows);
    EXPECT_EQ(lamp.outerRange, 70);
    EXPECT_THAT(lamp.excludedObjects, ElementsAre("O"));
    EXPECT_EQ(lamp.spot->falloff, 40);
    EXPECT_EQ(lamp.spot->shadowMapSize, 256);
    EXPECT_EQ(lamp.spot->aspect, 1.5F);

    const Fbx3dsBackground& background = objects.settings.background;
    EXPECT_EQ(background.kind, Fbx3dsBackground::Kind::kGradient);
    EXPECT_EQ(background.gradient[0].green, 1);
    EXPECT_EQ(background.gradient[1].blue, 1);
    EXPECT_EQ(background.bitmap, "B");
    EXPECT_EQ(objects.settings.shadowMapSize, 128);
}

TEST(Studio3dsRecords, HoldAllOfAMotion) {
    const std::string start = Shorts({0, 0, 0, 0, 0}) + Raw(2);
    const std::string node =
        Node(OBJECT_NODE_TAG, 4, -1, "O",
             Chunk(BOUNDBOX, Floats({1, 2, 3, 4, 5, 6})) + Chunk(MORPH_SMOOTH, Floats({30})) +
                 Chunk(MORPH_TRACK_TAG, start, Raw(0), Shorts({0}), Text("Grin"), Raw(5), Shorts({0}),
                       Text("Frown")) +
                 Chunk(HIDE_TRACK_TAG, start, Raw(3), Shorts({0}), Raw(9), Shorts({16}), Floats({0.5})));
    const Vector<Fbx3dsMotion> motions = Fbx3dsReadMotions(Open(Chunk(KFDATA, node)));
    const Fbx3dsMotion& motion = motions.at(0);
    EXPECT_EQ(motion.boundingBox[1].z, 6);
    EXPECT_EQ(motion.morphSmoothing, 30);
    ASSERT_EQ(motion.hide.size(), 2U);
    EXPECT_EQ(motion.hide[1].frame, 9);
    EXPECT_EQ(motion.hide[1].easeFrom, 0.5F);
    EXPECT_EQ(motion.morph.size(), 2U);
}

TEST(Studio3dsRecords, HoldVersionsAndSettingsOfTheEditor) {
    const std::string views =
        Chunk(FOG, Floats({1, 0, 9, 50}), Chunk(COLOR_F, Floats({0, 1, 0})), Chunk(FOG_BGND)) +
        Chunk(USE_FOG) + Chunk(DEFAULT_VIEW, Chunk(VIEW_TOP, Floats({5, 1, 2, 3}))) +
        Chunk(VIEWPORT_LAYOUT, Shorts({0, 1, 2, 3, 4, 5, 6}), Chunk(VIEWPORT_SIZE, Shorts({0, 0, 640, 480})),
              Chunk(VIEWPORT_DATA_3, Shorts({0, 0, 0, 0, 0, 0, 7}), Floats({2, 0, 0, 0, 0, 0}), Text("Eye")));
    const std::string file =
        Chunk(M3DMAGIC, Chunk(M3D_VERSION, Raw(3)), Chunk(MDATA, Chunk(MESH_VERSION, Raw(2)), views),
              Chunk(KFDATA, Chunk(KFHDR, Shorts({5}), Text("A"), Raw(100)), Chunk(KFSEG, Raw(10), Raw(20))));
    const Fbx3dsVersions versions = Fbx3dsReadVersions(Open(file));
    EXPECT_EQ(versions.file, Fbx3dsRelease::k3);
    EXPECT_EQ(versions.meshes, Fbx3dsRelease::k2);
    EXPECT_EQ(versions.keyFrames, Fbx3dsRelease::k3);
    const Fbx3dsKeyFrameSettings frames = Fbx3dsReadKeyFrameSettings(Open(file));
    EXPECT_EQ(frames.length, 100);
    EXPECT_TRUE(frames.hasSegment);
    EXPECT_EQ(frames.lastFrame, 20);

    const Fbx3dsViewSettings settings = Fbx3dsReadViewSettings(Open(Chunk(MDATA, views)));
    EXPECT_EQ(settings.air, Fbx3dsViewSettings::Air::kFog);
    EXPECT_EQ(settings.fog->color.green, 1);
    EXPECT_TRUE(settings.fog->coversBackground);
    EXPECT_EQ(settings.defaultView->target.z, 3);
    EXPECT_EQ(settings.viewportSize[2], 640);
    ASSERT_EQ(settings.viewports.size(), 1U);

    const std::string data = Chunk(
        XDATA_SECTION, Chunk(XDATA_ENTRY, Chunk(XDATA_APPNAME, Text("Hair")), Chunk(XDATA_LONG, Raw(7))));
    const auto entries = Fbx3dsReadApplicationData(Open(data));
    ASSERT_EQ(entries.size(), 1U);
    EXPECT_EQ(entries[0].application, "Hair");
}

TEST(Studio3dsTree, FindsAndOrdersChunks) {
    const std::string file = Chunk(
        M3DMAGIC,
        Chunk(MDATA, Chunk(MASTER_SCALE, Floats({2})),
              Chunk(NAMED_OBJECT, Text("O"),
                    Chunk(N_TRI_OBJECT, Chunk(FACE_ARRAY, Shorts({1, 0, 1, 2, 0}), Chunk(MSH_BOXMAP))))));
    Fbx3dsChunkNode top;
    ASSERT_TRUE(top.Read(Open(file)));
    ASSERT_NE(top.Find(MSH_BOXMAP), nullptr);
    EXPECT_EQ(top.FindChild(MASTER_SCALE), nullptr);
    Fbx3dsChunkNode data = *top.FindChild(MDATA);
    data.AddChild({Fbx3dsChunk(PARENT_NAME), {}});
    data.AddChild({Fbx3dsChunk(MAT_ENTRY), {}});
    data.AddChild({Fbx3dsChunk(FOG), {}});
    EXPECT_TRUE(data.ReplaceOrAddChild(NAMED_OBJECT).children.empty());
    data.ReplaceOrAddChild(MESH_VERSION);
    std::vector<Fbx3dsTag> tags;
    for (const Fbx3dsChunkNode& child : data.children) tags.push_back(child.chunk.GetTag());
    EXPECT_THAT(tags, ElementsAre(MESH_VERSION, MAT_ENTRY, MASTER_SCALE, FOG, NAMED_OBJECT, PARENT_NAME));
    EXPECT_EQ(data.FindChild(MASTER_SCALE)->GetWordSum(), 0x0100U + 10 + 0x4000);

    EXPECT_FALSE(top.Read(Open(Chunk(M3DMAGIC, Chunk(MDATA, Chunk(FACE_ARRAY, Shorts({9})))))));
    EXPECT_NE(top.Find(FACE_ARRAY), nullptr);
}

TEST(Studio3dsDumps, ShowTheInsideOfAFile) {
    for (const auto& [tag, name] : std::vector<std::pair<int, std::string>>{{0x4D4D, "M3DMAGIC"},
                                                                            {0xB00A, "KFHDR"},
                                                                            {0xCA60, "C_AUTO_WELD "},
                                                                            {0x0001, "UNKNOWN_CHUNK"},
                                                                            {0xFFFF, "DUMMY"}}) {
        EXPECT_EQ(Fbx3dsChunkName(Fbx3dsTag(tag)), name);
    }
    FbxUtf8String text;
    Fbx3dsDumpChunkHeader(text, Open(Chunk(M3D_VERSION, Raw(3))), 1);
    EXPECT_EQ(text, "\n|  Chunk M3D_VERSION (0002H) \n|  Length is 10 (0000000aH) \n");
    text = "";
    Fbx3dsDumpKeyHeader(text, {.frame = 10, .flags = 5, .tension = 0.5F, .bias = -1}, 0);
    EXPECT_EQ(text, "Frame 10, Tens 0.50, Bias -1.00\n");

    const std::string file =
        Chunk(KFDATA, Node(OBJECT_NODE_TAG, 3, 7, "Hand", Chunk(INSTANCE_NAME, Text("Left"))),
              Node(OBJECT_NODE_TAG, 7, -1, "Arm"), Node(OBJECT_NODE_TAG, 8, 3, "Thumb"));
    const Vector<Fbx3dsMotion> motions = Fbx3dsReadMotions(Open(file));
    text = "";
    Fbx3dsDumpHierarchyIds(text, motions);
    EXPECT_EQ(text,
              "ID:3\tName:Hand.Left\tParent:7\nID:7\tName:Arm\tParent:-1\nID:8\tName:Thumb\tParent:3\n");
    text = "";
    Fbx3dsDumpHierarchyTree(text, motions);
    EXPECT_EQ(text, "Arm\n-Hand\n--Thumb\n");
}

TEST(Studio3dsDumps, ShowWhereAFileIsDamaged) {
    const Loaded3ds file(Chunk(MDATA, Chunk(NAMED_OBJECT, Text("O"), Chunk(N_DIRECT_LIGHT)), Chunk(FOG)));
    EXPECT_FALSE(file.loaded.isRead);
    EXPECT_THAT(file.loaded.Notices(), ElementsAre(EndsWith("\n|  |  |  Chunk N_DIRECT_LIGHT (4600H) \n"
                                                            "|  |  |  Length is 6 (00000006H) \n")));
}

}  // namespace
}  // namespace fbxkit::test
