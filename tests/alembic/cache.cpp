#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/deformation/cache.h"
#include "fbxkit/deformation/vertex_cache_deformer.h"
#include "fbxkit/fileio/alembic/channels.h"
#include "tests/alembic/archive.h"

namespace fbxkit {
namespace {

using namespace test;
using testing::ElementsAre;
using testing::IsEmpty;

/// A triangle of which one corner moves.
ArchiveProperties Waving() {
    ArchiveProperties geometry = {
        Array<float>("P", 3, {{0, 0, 0, 1, 0, 0, 0, 1, 0}, {0, 0, 0, 1, 0, 0, 0, 2, 0}}),
        Array<int>(".faceIndices", 1, {{0, 1, 2}}), Array<int>(".faceCounts", 1, {{3}}),
        Scalar<double>("wind", {{1}, {2}})};
    geometry.front().timeSampling = kFrames;
    return geometry;
}

TEST(AlembicCache, PlaysTheChannelsThatTheSceneNames) {
    const ArchiveObject copy = {"copy", "isInstance=1", {Text(".instanceSource", "/root")}};
    const Archive archive({copy, Xform("root", {{kTranslate}, {{1, 2, 3}}}, {Mesh("flag", Waving())})});
    FbxCache& cache = *archive.loaded.Find<FbxCache>("shot.abcCache");
    ASSERT_TRUE(cache.OpenFileForRead());
    int channelCount = 0;
    for (const auto* deformer : archive.loaded.scene->GetSrcObjects<FbxVertexCacheDeformer>())
        EXPECT_EQ(cache.GetChannelIndex(deformer->ChannelName().Get()), channelCount++);
    EXPECT_EQ(channelCount, 2);
    for (const char* name :
         {"/root/flag", "/root/flag[p]", "/root/flag[.faceCounts]", "/gone[P]", "/root]P["})
        EXPECT_EQ(cache.GetChannelIndex(name), -1) << name;
    cache.CloseFile();

    const Owned<FbxAlembicCacheFile> file =
        FbxAlembicCacheFile::Open(*archive.loaded.manager, archive.folder.Path("shot.abc"));
    ASSERT_TRUE(file);
    const std::int32_t points = file->GetChannelIndex("/root/flag[P]");
    const std::int32_t wind = file->GetChannelIndex("/root/flag[wind]");
    EXPECT_EQ(file->GetChannelIndex("/root/flag[P]"), points);
    EXPECT_EQ(file->GetChannel(points).sampleCount, 2);
    EXPECT_THAT(file->ReadChannelData(points, FbxTimeValue::FromSeconds(0)),
                ElementsAre(0, 0, 0, 1, 0, 0, 0, 1, 0));
    EXPECT_THAT(file->ReadChannelData(points, FbxTimeValue::FromSeconds(9)),
                ElementsAre(0, 0, 0, 1, 0, 0, 0, 2, 0));
    EXPECT_THAT(file->ReadChannelData(wind, FbxTimeValue::FromSeconds(0)), IsEmpty());
    EXPECT_THAT(file->ReadChannelData(points, FbxTimeValue::FromSeconds(9), true),
                ElementsAre(1, 2, 3, 2, 2, 3, 1, 4, 3));

    EXPECT_EQ(file->GetChannelCount(points), 2);
    EXPECT_EQ(file->GetValueCount(points), 3);
    EXPECT_EQ(file->GetValueCount(wind), 0);
    EXPECT_EQ(file->GetTimes(wind).start, FbxTimeValue::FromSeconds(1.0 / 24)) << "as the points have it";
    EXPECT_EQ(file->GetTimes(wind).stop, FbxTimeValue::FromSeconds(2.0 / 24));
}

TEST(AlembicCache, PlaysWithoutEnd) {
    const std::vector<float> calm(1'200'000), rough(1'200'000, 1);
    const Archive archive(
        {Mesh("sea", {Array<float>("P", 3, {calm, rough}), Array<int>(".faceIndices", 1, {{0, 1, 2}}),
                      Array<int>(".faceCounts", 1, {{3}})})});
    const Owned<FbxAlembicCacheFile> file =
        FbxAlembicCacheFile::Open(*archive.loaded.manager, archive.folder.Path("shot.abc"));
    ASSERT_TRUE(file);
    const std::int32_t points = file->GetChannelIndex("/sea[P]");
    for (int frame = 0; frame < 60; ++frame)
        ASSERT_EQ(file->ReadChannelData(points, FbxTimeValue::FromSeconds(frame % 2)).size(), calm.size())
            << frame;
}

}  // namespace
}  // namespace fbxkit
