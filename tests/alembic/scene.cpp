#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/deformation/cache.h"
#include "fbxkit/deformation/vertex_cache_deformer.h"
#include "fbxkit/fileio/alembic/scene_builder.h"
#include "fbxkit/fileio/importer.h"
#include "fbxkit/geometry/mesh.h"
#include "tests/alembic/archive.h"
#include "tests/support/spent_load.h"

namespace fbxkit {
namespace {

using namespace test;
using testing::DoubleNear;
using testing::ElementsAre;
using testing::FloatNear;
using testing::Pointwise;
using testing::SizeIs;

constexpr std::int64_t kFrame = kTicksPerSecond / 24;
const Transform kStill = {{kTranslate}, {{1, 2, 3}}};

/// "a(b(c) d)"
std::string Tree(const FbxNode& node) {
    std::string text = node.GetName(), children;
    for (int i = 0; i < node.GetChildNodeCount(); ++i)
        children += (i > 0 ? " " : "") + Tree(*node.GetChildNodeAt(i));
    return children.empty() ? text : text + "(" + children + ")";
}

FbxTimeRange GetTimeSpan(const Archive& archive) {
    return archive.loaded.Find<FbxAnimStack>("shot.abc")->GetLocalTimeSpan();
}

TEST(AlembicScene, NodesHangBelowTheNearestObjectThatHasOne) {
    const ArchiveObject camera = {"camera", Schema("AbcGeom_Camera_v1"), {}, {Mesh("hood", Quad())}};
    const ArchiveObject curves = {"hair", Schema("AbcGeom_Curve_v2")};
    const Archive archive(
        {Xform("root", kStill, {Xform("geo", kStill, {Mesh("body", Quad(), {curves})}), camera}),
         Xform("other", kStill)});
    ASSERT_TRUE(archive.loaded.isRead) << archive.loaded.Message();
    EXPECT_EQ(Tree(*archive.loaded.scene->GetRootNode()), "RootNode(root(geo(body(hair)) hood) other)");
}

TEST(AlembicScene, OperationsMakeTheTransform) {
    const struct {
        Transform transform;
        std::vector<double> translation, rotation, scaling;
    } cases[] = {
        {{{kTranslate, kRotateY, kScale}, {{1, 2, 3, 90, 2, 2, 4}}}, {1, 2, 3}, {0, 90, 0}, {2, 2, 4}},
        {{{kScale, kTranslate}, {{2, 2, 2, 1, 2, 3}}}, {2, 4, 6}, {0, 0, 0}, {2, 2, 2}},
        {{{kRotate}, {{0, 0, 2, 30}}}, {0, 0, 0}, {0, 0, 30}, {1, 1, 1}},
        {{{kMatrix}, {{0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1, 0, 7, 8, 9, 1}}}, {7, 8, 9}, {0, 0, 90}, {1, 1, 1}},
        {{{kMatrix, kScale}, {{1, 2}}}, {0, 0, 0}, {0, 0, 0}, {1, 1, 1}},
    };
    for (const auto& [transform, translation, rotation, scaling] : cases) {
        const Archive archive({Xform("node", transform)});
        const FbxNode* const node = archive.loaded.Find<FbxNode>("node");
        ASSERT_TRUE(node);
        EXPECT_THAT(Numbers(node->LclTranslation().Get()), Pointwise(DoubleNear(1e-9), translation));
        EXPECT_THAT(Numbers(node->LclRotation().Get()), Pointwise(DoubleNear(1e-9), rotation));
        EXPECT_THAT(Numbers(node->LclScaling().Get()), Pointwise(DoubleNear(1e-9), scaling));
    }
}

TEST(AlembicScene, TransformsMayStandByThemselves) {
    const Transform move = {{kTranslate}, {{1, 2, 3}}};
    ArchiveObject free = Xform("free", move, {Mesh("mesh", Quad())});
    free.properties[0].properties.push_back({".inherits", 1, 0, 1, {std::string(1, '\0')}});
    const Archive archive({Xform("parent", move, {Xform("bound", move), free})});
    const auto place = [&](const char* node) {
        return Numbers(
            FbxToVec3(archive.loaded.Find<FbxNode>(node)->ComputeGlobalTransformAt().GetTranslation()));
    };
    EXPECT_THAT(place("bound"), ElementsAre(2, 4, 6));
    EXPECT_THAT(place("free"), ElementsAre(1, 2, 3));
    EXPECT_THAT(place("mesh"), ElementsAre(1, 2, 3));
}

TEST(AlembicScene, TransformsPassOnUnevenScales) {
    const Archive archive({Xform("wide", {{kScale}, {{4, 1, 1}}}, {Xform("turned", {{kRotateZ}, {{90}}})})});
    const FbxVec4 y =
        archive.loaded.Find<FbxNode>("turned")->ComputeGlobalTransformAt().TransformPoint({0, 1, 0, 1});
    EXPECT_NEAR(y.x, -4, 1e-9);
}

TEST(AlembicScene, SurfacesOfOtherKindsAreReported) {
    constexpr const char* kText = "Subdivision surfaces and NURBS patches can't be read";
    const std::pair<const char*, const char*> cases[] = {
        {"AbcGeom_SubD_v1", kText}, {"AbcGeom_NuPatch_v2", kText}, {"AbcGeom_Curve_v2", ""}};
    for (const auto& [schema, text] : cases) {
        const Archive archive({ArchiveObject{"other", Schema(schema)}, Mesh("mesh", Quad())});
        EXPECT_TRUE(archive.loaded.Find<FbxNode>("mesh")->GetMesh());
        EXPECT_EQ(archive.loaded.importer->GetMissingContent(), text) << schema;
    }
}

TEST(AlembicScene, CanBeBuiltWithoutTheHierarchy) {
    const Transform turn = {{kTranslate, kRotateZ}, {{1, 2, 3, 90}}};
    const ArchiveObject mesh = Mesh("mesh", Quad());
    const Archive file({Xform("a", turn, {Xform("b", turn, {mesh})})});
    FbxOgawaArchive archive(file.loaded.manager->GetService<FbxLoadBudget>());
    FbxOgawaArchive::Format format;
    ASSERT_TRUE(archive.Open(file.folder.Path("shot.abc"), format));
    FbxScene& scene = *FbxScene::Create(file.loaded.manager.get(), "");
    FbxAlembicSceneBuilder(archive, "shot.abc", scene, file.loaded.importer->GetProgress(),
                           {.hierarchy = false})
        .BuildScene();

    ASSERT_EQ(scene.GetRootNode()->GetChildNodeCount(true), 1);
    const FbxNode& node = *scene.GetRootNode()->GetChildNodeAt(0);
    EXPECT_STREQ(node.GetName(), "mesh");
    EXPECT_TRUE(node.ComputeGlobalTransformAt().IsIdentity(0));
    const FbxNode& placed = *file.loaded.Find<FbxNode>("mesh");
    for (int i = 0; i < 4; ++i) {
        const FbxVec4 expected =
            placed.ComputeGlobalTransformAt().TransformPoint(placed.GetMesh()->GetControlPointAt(i));
        EXPECT_LT(node.GetMesh()->GetControlPointAt(i).Distance3(expected), 1e-6);
    }
    EXPECT_EQ(archive.ReadInfo().application, "tests");
    EXPECT_EQ(archive.ReadInfo().libraryVersion, 10709);
}

TEST(AlembicScene, TransformsGetAKeyForEachSample) {
    const Transform turn = {{kTranslate, kRotateZ},
                            {{0, 0, 0, 170}, {0, 0, 0, 170}, {3, 0, 0, 190}, {5, 0, 0, 210}, {5, 0, 0, 210}},
                            kFrames};
    const Transform jump = {{kTranslate}, {{0, 0, 0}, {3, 0, 0}, {4, 0, 0}}, kFewTimes};
    const Archive archive(
        {Xform("still", kStill), Xform("turning", turn, {Mesh("mesh", Quad())}), Xform("jumping", jump)});
    const auto findCurve = [&](const char* node, auto property, const char* axis) {
        const FbxPropertyRef animated = (archive.loaded.Find<FbxNode>(node)->*property)();
        return FbxGetCurve(animated, archive.loaded.Find<FbxAnimLayer>("BaseLayer"), animated.GetName(),
                           axis);
    };
    const FbxAnimCurve* const x = findCurve("turning", &FbxNode::LclTranslation, "X");
    ASSERT_TRUE(x);
    EXPECT_THAT(x->GetKeyTimes(), ElementsAre(2 * kFrame, 3 * kFrame, 4 * kFrame));
    EXPECT_THAT(x->GetKeyValues(), ElementsAre(0, 3, 5));
    const FbxAnimCurve* const angle = findCurve("turning", &FbxNode::LclRotation, "Z");
    ASSERT_TRUE(angle);
    EXPECT_THAT(angle->GetKeyValues(), Pointwise(FloatNear(1e-4F), {170, 190, 210})) << "without a jump";
    EXPECT_FALSE(findCurve("turning", &FbxNode::LclScaling, "X"));
    EXPECT_FALSE(findCurve("still", &FbxNode::LclTranslation, "X"));

    const FbxAnimCurve* const jumps = findCurve("jumping", &FbxNode::LclTranslation, "X");
    ASSERT_TRUE(jumps);
    EXPECT_THAT(jumps->GetKeyTimes(),
                ElementsAre(kTicksPerSecond / 2, 2 * kTicksPerSecond, 3 * kTicksPerSecond));
    EXPECT_EQ(GetTimeSpan(archive), (FbxTimeRange{FbxTimeValue(0), FbxTimeValue(3 * kTicksPerSecond)}));
}

TEST(AlembicScene, MovingPointsAreLeftToACache) {
    ArchiveProperties waving = Quad();
    waving.front().samples.push_back(Bytes(std::vector<float>{0, 0, 0, 0, 2, 0, 2, 2, 0, 2, 0, 0}));
    waving.front().timeSampling = kFrames;
    const Archive archive({Xform("root", kStill, {Mesh("flag", waving), Mesh("pole", Quad())})});
    const FbxMesh* const flag = archive.loaded.Find<FbxNode>("flag")->GetMesh();
    ASSERT_EQ(flag->GetDeformerCount(), 1);
    const auto& deformer = static_cast<const FbxVertexCacheDeformer&>(*flag->GetDeformer(0));
    EXPECT_EQ(deformer.ChannelName().Get(), "/root/flag[P]");
    EXPECT_EQ(deformer.ChannelType().Get(), FbxVertexCacheDeformer::Channel::kPositions);
    EXPECT_EQ(deformer.GetCache(), archive.loaded.Find<FbxCache>("shot.abcCache"));
    EXPECT_EQ(deformer.GetCache()->CacheAbsoluteFileName().Get(), archive.folder.Path("shot.abc").c_str());
    EXPECT_EQ(deformer.GetCache()->CacheFileType().Get(), FbxCache::Format::kAlembic);
    EXPECT_EQ(archive.loaded.Find<FbxNode>("pole")->GetMesh()->GetDeformerCount(), 0);
    EXPECT_EQ(GetTimeSpan(archive), (FbxTimeRange{FbxTimeValue(0), FbxTimeValue(2 * kFrame)}));
    EXPECT_FALSE(Archive({Mesh("pole", Quad())}).loaded.Find<FbxCache>("shot.abcCache"));
}

TEST(AlembicScene, HasNoAnimationWhenNobodyWillSeeIt) {
    const std::vector<float> flat = {0, 0, 0, 0, 1, 0, 1, 1, 0, 1, 0, 0};
    const auto waving = [&](float height) {
        ArchiveProperties geometry = Quad();
        geometry.front() = Array<float>("P", 3, {flat, std::vector<float>(12, height)});
        return geometry;
    };
    const Transform moving = {{kTranslate}, {{1, 2, 3}, {4, 5, 6}}};
    const Archive archive({Xform("root", moving, {Mesh("flag", waving(1)), Mesh("twin", waving(2))})},
                          [](FbxIOSettings& settings) { settings.WriteBool(kImportOnlyStillOption, true); });
    ASSERT_TRUE(archive.loaded.isRead);
    EXPECT_THAT(Numbers(archive.loaded.Find<FbxNode>("root")->LclTranslation().Get()), ElementsAre(1, 2, 3));
    const FbxMesh* const flag = archive.loaded.Find<FbxNode>("flag")->GetMesh();
    EXPECT_EQ(flag->GetControlPointAt(2).x, 1);
    EXPECT_EQ(flag, archive.loaded.Find<FbxNode>("twin")->GetMesh()) << "they differ only later";
    EXPECT_EQ(archive.loaded.scene->GetSrcObjectCount<FbxAnimStack>(), 0);
    EXPECT_EQ(archive.loaded.scene->GetSrcObjectCount<FbxCache>(), 0);
}

TEST(AlembicScene, InstancesShareTheirMesh) {
    const auto instance = [](const char* name, const char* source) {
        return ArchiveObject{name, "isInstance=1", {Text(".instanceSource", source)}};
    };
    const Archive archive({Xform("tree", kStill, {Mesh("leaf", Quad())}), instance("copy", "/tree"),
                           Xform("ring", kStill, {instance("inner", "/ring")}),
                           instance("lost", "/nothing")});
    ASSERT_TRUE(archive.loaded.isRead);
    EXPECT_EQ(Tree(*archive.loaded.scene->GetRootNode()), "RootNode(tree(leaf) copy(leaf) ring)");
    EXPECT_EQ(archive.loaded.scene->GetSrcObjectCount<FbxMesh>(), 1);
    EXPECT_THAT(Numbers(archive.loaded.Find<FbxNode>("copy")->LclTranslation().Get()), ElementsAre(1, 2, 3));
    EXPECT_THAT(archive.loaded.Notices(), SizeIs(1)) << "of what was left out";
}

TEST(AlembicScene, RepeatsObjectsAndDataAsOftenAsTheLoadCanAfford) {
    const std::vector<float> points(3 * 10'000);
    ArchiveObjects meshes, instances = {Xform("tree", kStill, ArchiveObjects(50, Xform("leaf", kStill)))};
    for (int i = 0; i < 100; ++i) {
        const std::string name = "a" + std::to_string(i);
        instances.push_back({name, "isInstance=1", {Text(".instanceSource", "/tree")}});
        meshes.push_back(Mesh(name, Quad({Array<float>("uv", 2, {std::vector<float>(8, float(i))})})));
        meshes.back().properties[0].properties[0] = Array<float>("P", 3, {points});
    }
    for (const ArchiveObjects& objects : {meshes, instances}) {
        const Archive whole(objects);
        EXPECT_EQ(whole.loaded.importer->GetMissingContent(), "");
        const Archive cut(objects, SpendReserve);
        EXPECT_TRUE(cut.loaded.isRead);
        EXPECT_EQ(cut.loaded.importer->GetMissingContent(),
                  "The scene is too large: nodes or meshes are missing");
        EXPECT_THAT(cut.loaded.Notices(), SizeIs(1));
    }
}

TEST(AlembicScene, ShowsWholeWhatItCanAfford) {
    ArchiveObjects objects = {Xform("tree", kStill, {Mesh("leaf", Quad())})};
    for (int i = 0; i < 300; ++i)
        objects.push_back({"a" + std::to_string(i), "isInstance=1", {Text(".instanceSource", "/tree")}});
    const Archive archive(objects, LeavingBudget(200'000));
    const std::vector<FbxNode*> nodes = archive.loaded.scene->GetSrcObjects<FbxNode>();
    const auto isLeaf = [](const FbxNode* node) { return std::string_view(node->GetName()) == "leaf"; };
    const auto hasMesh = [](const FbxNode* node) { return node->GetMesh() != nullptr; };
    EXPECT_TRUE(std::ranges::count_if(nodes, isLeaf) > 30 && std::ssize(nodes) < 300) << nodes.size();
    EXPECT_EQ(std::ranges::count_if(nodes, isLeaf), std::ranges::count_if(nodes, hasMesh));
}

TEST(AlembicScene, EqualMeshesAreOneUnlessAnythingOfThemChanges) {
    const auto uvs = [](float u, const char* scope) {
        return Array<float>("uv", 2, {{u, 0, 1, 0, 1, 1, 0, 1}}, std::string("geoScope=") + scope);
    };
    ArchiveProperties moving = Quad();
    moving.front() = Array<float>("P", 3, {{0, 0, 0, 0, 1, 0, 1, 1, 0, 1, 0, 0}, std::vector<float>(12)});
    const ArchiveProperty glow = Scalar<float>("glow", {{1}, {2}});
    const Archive archive({Mesh("a", Quad()), Mesh("twin", Quad()), Mesh("mapped", Quad({uvs(0, "vtx")})),
                           Mesh("mappedTwin", Quad({uvs(0, "vtx")})), Mesh("shifted", Quad({uvs(2, "vtx")})),
                           Mesh("byCorner", Quad({uvs(0, "fvr")})), Mesh("moving", moving),
                           Mesh("glowing", Quad({glow}))});
    ASSERT_TRUE(archive.loaded.isRead);
    const auto meshOf = [&](const char* node) { return archive.loaded.Find<FbxNode>(node)->GetMesh(); };
    EXPECT_EQ(meshOf("a"), meshOf("twin"));
    EXPECT_EQ(meshOf("mapped"), meshOf("mappedTwin"));
    EXPECT_EQ(archive.loaded.scene->GetSrcObjectCount<FbxMesh>(), 6) << "all others have one of their own";
}

TEST(AlembicScene, RefusesWhatIsNoArchive) {
    const std::string archive = ArchiveWriter().Write({Mesh("mesh", Quad())});
    const auto changed = [&](std::size_t place, char byte) {
        std::string file = archive;
        file[place] = byte;
        return file;
    };
    const struct {
        std::string file;
        const char* format;
    } cases[] = {
        {"solid cube, this is a text", "Unknown"},
        {"", "Unknown"},
        {"\x89HDF\r\n\x1a\n and more than that", "HDF5"},
        {changed(5, 0), "Ogawa"},  // never finished
        {changed(7, 2), "Ogawa"},  // of a later version
        {archive.substr(0, archive.size() - 1), "Ogawa"},
    };
    for (const auto& [file, format] : cases) {
        EXPECT_EQ(Archive(file).loaded.Message(),
                  std::string("Invalid or unsupported Alembic archive (") + format + ")");
    }
}

TEST(AlembicScene, SamplesWithoutContentCostNothing) {
    ArchiveProperty values = Scalar<double>(".vals", {{1}, {2}});
    values.statedSampleCount = 4'000'000'000;
    ArchiveObject still = Xform("still", kStill);
    still.properties = {Compound(".xform", {values})};  // without operations
    const Archive archive({still});
    EXPECT_TRUE(archive.loaded.Find<FbxNode>("still"));
}

TEST(AlembicScene, CompoundsInPlaceOfValuesAreDamage) {
    const auto replaceIn = [](const std::string& name, ArchiveProperties properties) {
        for (ArchiveProperty& property : properties) {
            if (property.name == name) property = Compound(name, {Scalar<int>("x", {{1}})});
        }
        return properties;
    };
    const ArchiveProperty uvs = Compound(
        "uv",
        replaceIn(".indices", {Array<float>(".vals", 2, {{0, 0}}), Array<unsigned>(".indices", 1, {{0}})}));
    for (const char* name : {"P", ".faceIndices", ".faceCounts"})
        EXPECT_FALSE(
            Archive({Mesh("mesh", replaceIn(name, Quad()))}).loaded.Find<FbxNode>("mesh")->GetMesh());
    EXPECT_TRUE(Archive({Mesh("mesh", Quad({uvs}))}).loaded.isRead);
    for (const char* name : {".vals", ".ops"}) {
        ArchiveObject still = Xform("still", kStill);
        still.properties[0].properties = replaceIn(name, still.properties[0].properties);
        const Archive archive({still});
        EXPECT_TRUE(archive.loaded.Find<FbxNode>("still")) << name;
        EXPECT_NE(archive.loaded.importer->GetMissingContent(), "") << name;
    }
}

// Every number in the file can lead astray: places, counts, sizes.
TEST(AlembicScene, SurvivesDamage) {
    const Transform turn = {{kTranslate, kRotateZ}, {{0, 0, 0, 1}, {3, 0, 0, 2}, {5, 0, 0, 3}}, kFrames};
    const std::string archive = ArchiveWriter().Write({Xform("root", turn, {Mesh("mesh", Quad())})});
    const std::string rootPlace = archive.substr(8, 8);
    ASSERT_TRUE(Archive(archive).loaded.isRead);
    for (std::size_t place = 16; place + 8 <= archive.size(); place += 11) {
        std::string file = archive;
        file[place] = '\xff';
        const Archive changed(file);
        const Archive led(file.replace(place, 8, rootPlace));
    }
}

}  // namespace
}  // namespace fbxkit
