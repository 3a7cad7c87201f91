#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstring>

#include "fbxkit/deformation/cache.h"
#include "fbxkit/deformation/vertex_cache_deformer.h"
#include "tests/cache/cache_files.h"
#include "tests/support/loaded_scene.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit {
namespace {

using namespace test;
using Format = FbxCache::Format;

class CacheObjects : public testing::Test {
protected:
    FbxCache& MakeCache(const std::string& absolute, Format format, const std::string& relative = "") {
        FbxCache& cache = *FbxCache::Create(manager.get(), "");
        cache.CacheAbsoluteFileName().Set(absolute);
        cache.CacheFileName().Set(relative);
        cache.CacheFileType().Set(format);
        return cache;
    }
    std::string Message() const { return status.GetMessage().GetText(); }

    const TemporaryFolder folder;
    const std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxResultStatus status;
};

struct PointCacheHeader {
    char signature[12] = "POINTCACHE2";
    std::int32_t version = 1;
    std::int32_t pointCount = 8;
    float startFrame = -10.5F;
    float sampleRate = 1;
    std::int32_t sampleCount = 1;
};
std::string Bytes(const PointCacheHeader& header) {
    return {reinterpret_cast<const char*>(&header), sizeof header};
}

TEST_F(CacheObjects, OpenPointCachesWithASoundHeader) {
    const struct {
        std::string file;
        bool isGood;
    } cases[] = {
        {Bytes({}), true},
        {Bytes({.signature = {'P', 'O', 'I', 'N', 'T', 'C', 'A', 'C', 'H', 'E', '2', '!'}}), true},
        {Bytes({.signature = "POINTCACHE1"}), false},
        {Bytes({.version = 0x01000000}), false},
        {Bytes({.pointCount = 0}), false},
        {Bytes({.sampleRate = -1}), false},
        {Bytes({.sampleCount = -5}), false},
        {Bytes({}).substr(0, 31), false},
    };
    for (const auto& [file, isGood] : cases) {
        FbxCache& cache = MakeCache(folder.Write("points.pc2", file), Format::kPointCache2);
        EXPECT_EQ(cache.OpenFileForRead(&status), isGood) << testing::PrintToString(file);
        EXPECT_EQ(cache.GetChannelIndex("any"), isGood ? 0 : -1);
    }
}

TEST_F(CacheObjects, AnswerForTheirChannelsWhileOpen) {
    FbxCache& cache = MakeCache(
        folder.Write("body.xml",
                     Description("OneFilePerFrame", Channel("p", "Positions") + Channel("n", "Normals"))),
        Format::kChannelCache);
    FbxUtf8String text = "as it was";
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(cache.GetChannelIndex("n", &status), -1);
        EXPECT_EQ(Message(), "Cache file not open!");
        EXPECT_FALSE(cache.GetChannelInterpretation(0, text, &status));
        EXPECT_EQ(Message(), "Cache file not opened");
        EXPECT_TRUE(cache.OpenFileForRead(&status) && cache.OpenFileForRead(&status));
        EXPECT_EQ(cache.GetChannelIndex("n", &status), 1);
        EXPECT_EQ(cache.GetChannelIndex("gone", &status), -1);
        EXPECT_EQ(cache.GetChannelIndex(""), 0);
        EXPECT_TRUE(status.IsSuccess());
        EXPECT_FALSE(cache.GetChannelInterpretation(-1, text, &status) ||
                     cache.GetChannelInterpretation(2, text, &status));
        EXPECT_EQ(status.GetCode(), kStatusIndexOutOfRange);
        cache.CloseFile();
    }
    EXPECT_EQ(text, "as it was");
    cache.OpenFileForRead();
    EXPECT_TRUE(cache.GetChannelInterpretation(1, text, &status));
    EXPECT_EQ(text, "Normals");

    cache.CacheFileType().Set(Format::kUnknown);
    EXPECT_FALSE(cache.OpenFileForRead(&status));
    EXPECT_EQ(Message(), "Invalid/unspecified cache format");
    EXPECT_FALSE(cache.GetChannelInterpretation(1, text, &status));
}

TEST_F(CacheObjects, TryBothNames) {
    const std::string found = folder.Write("found/body.xml", Description("OneFilePerFrame", ""));
    const std::string gone = folder.Path("gone/body.mc");
    EXPECT_TRUE(MakeCache(folder.Path("found\\body.mc"), Format::kChannelCache).OpenFileForRead());
    EXPECT_TRUE(MakeCache(gone, Format::kChannelCache, found).OpenFileForRead());
    EXPECT_FALSE(MakeCache(gone, Format::kChannelCache, gone).OpenFileForRead(&status));
    const std::string missing = folder.Path("gone/body.xml");
    EXPECT_EQ(Message(), "Cache file not found: " + missing + ", " + missing);
}

TEST_F(CacheObjects, WithoutANameHaveNoFile) {
    folder.Write("here.xml", Description("OneFilePerFrame", ""));
    folder.Write("here/.xml", Description("OneFilePerFrame", ""));
    const std::filesystem::path former = std::filesystem::current_path();
    std::filesystem::current_path(folder.Path("here"));
    EXPECT_FALSE(MakeCache("", Format::kChannelCache).OpenFileForRead(&status));
    EXPECT_EQ(Message(), "Cache file not found: .xml, " + folder.Path("here/.xml"));
    std::filesystem::current_path(former);
}

TEST_F(CacheObjects, TellDeformersWhatTheyPlay) {
    folder.Write("body.xml",
                 Description("OneFilePerFrame", Channel("p", "Positions") + Channel("n", "Vertex NORMALS") +
                                                    Channel("b", "binormal") + Channel("t", "Tangents") +
                                                    Channel("?", "velocity")));
    using enum FbxVertexCacheDeformer::Channel;
    const struct {
        const char* channel;
        FbxVertexCacheDeformer::Channel type;
    } cases[] = {{"p", kPositions}, {"n", kNormals}, {"b", kBinormals},
                 {"t", kTangents},  {"?", kUVs},     {"gone", kUVs}};
    const auto text = [](const char* name, const std::string& value) {
        return FbxField{"P", {name, "KString", "", "", value}};
    };
    std::vector<FbxField> objects = {
        SceneObject("Cache", 1, "Cache", "",
                    {Properties({text("CacheFileName", "body.xml"),
                                 text("CacheAbsoluteFileName", "/gone/body.xml"),
                                 {"P", {"CacheFileType", "enum", "", "", 2}}})})};
    std::vector<FbxField> links;
    for (const auto& [channel, type] : cases) {
        const std::int64_t id = std::ssize(objects) + 1;
        objects.push_back(SceneObject(
            "Deformer", id, channel, "VertexCacheDeformer",
            {Properties({text("ChannelName", channel), {"P", {"ChannelType", "enum", "", "", 2}}})}));
        links.push_back(Link("OO", 1, id));
    }
    const LoadedScene loaded(folder.Write("scene.fbx", WriteFbxFile(SceneFields(objects, links))));
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    for (const auto& [channel, type] : cases)
        EXPECT_EQ(loaded.Find<FbxVertexCacheDeformer>(channel)->ChannelType().Get(), type) << channel;
}

}  // namespace
}  // namespace fbxkit
