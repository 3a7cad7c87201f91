#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>

#include "components/cache/cache.h"
#include "components/cache/read_ahead.h"
#include "tests/cache/cache_files.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit {
namespace {

using test::Channel;
using test::Description;
using test::IffWriter;
using testing::ElementsAre;
using testing::IsEmpty;

TEST(ChannelCaches, HaveTheChannelsOfTheirDescription) {
    const TemporaryFolder folder;
    awCache cache;
    ASSERT_TRUE(cache.OpenForRead(folder.Write(
        "body.xml",
        Description("OneFilePerFrame", Channel("points", "Positions") + Channel("points", "UV") +
                                           "<!-- more -->" + Channel("n", "Normals", "Regular")))));
    ASSERT_EQ(cache.GetChannels().size(), 2) << "the first of a name counts";
    EXPECT_EQ(cache.GetChannels()[0].interpretation, "Positions");
    EXPECT_EQ(cache.GetChannels()[0].dataType, awCacheChannel::DataType::kFloatVectorArray);
    EXPECT_TRUE(cache.GetChannels()[1].isRegular);
    EXPECT_EQ(cache.GetChannels()[1].rate, 250);
    EXPECT_EQ(cache.GetChannelIndex("n"), 1);
    EXPECT_EQ(cache.GetChannelIndex("N"), -1);
}

TEST(ChannelCaches, RefuseDescriptionsThatLackSomething) {
    const std::string good = Description("OneFilePerFrame", Channel("points", "Positions"));
    const auto changed = [&](const std::string& text, const std::string& other) {
        return std::string(good).replace(good.find(text), text.size(), other);
    };
    const struct {
        std::string description;
        bool isGood;
    } cases[] = {
        {good, true},
        {"<Zudiz_Cache_File/>", true},
        {"<zudiz_cache_file/>", false},
        {"no XML", false},
        {changed("OneFilePerFrame", "onefileperframe"), false},
        {changed("Type=\"OneFilePerFrame\"", ""), false},
        {changed("Range", "Length"), false},
        {changed("EndTime", "Stop"), false},
        {changed("OneFilePerFrame", "OneFile"), false},  // which isn't there
    };
    for (const auto& [description, isGood] : cases) {
        const TemporaryFolder folder;
        EXPECT_EQ(awCache().OpenForRead(folder.Write("body.xml", description)), isGood) << description;
    }
}

TEST(ChannelCaches, FindSampleTimesInOneFile) {
    for (const bool isWide : {false, true}) {
        const IffWriter iff{isWide};
        const auto at = [&](int time, const std::string& samples) {
            return iff.Group("MYCH", iff.Number("TIME", time) + samples);
        };
        const TemporaryFolder folder;
        folder.Write(isWide ? "body.mcx" : "body.mc",
                     iff.Header() + at(500, iff.Sample("a") + iff.Sample("b") + iff.Sample("c")) +
                         iff.Group("MORE", "") + at(250, iff.Sample("b")) +
                         at(0, iff.Sample("a") + iff.Sample("a")));
        awCache cache;
        ASSERT_TRUE(cache.OpenForRead(folder.Write(
            "body.xml",
            Description("OneFile", Channel("a", "") + Channel("b", "") + Channel("c", "", "Regular"),
                        isWide ? "mcx" : "mcc"))));
        EXPECT_THAT(cache.GetSampleTimes(0), ElementsAre(0, 500));
        EXPECT_THAT(cache.GetSampleTimes(1), ElementsAre(250, 500));
        EXPECT_THAT(cache.GetSampleTimes(2), IsEmpty()) << "they follow from its rate";
    }
}

TEST(ChannelCaches, FindSampleTimesInAFileForEachFrame) {
    const IffWriter iff;
    const TemporaryFolder folder;
    const std::string frame = iff.Header() + iff.Group("MYCH", iff.Sample("a"));
    for (const char* name : {"bodyFrame0.mc", "bodyFrame1Tick125.mc", "bodyFrame3.mc", "bodyFrame9.mc",
                             "bodyFrame9999999999.mc", "armFrame2.mc"})
        folder.Write(name, frame);
    folder.Write("bodyFrame2.mc", iff.Header() + iff.Group("MYCH", iff.Sample("b")));
    folder.Write("bodyFrame4.mc", "damaged");
    awCache cache;
    ASSERT_TRUE(
        cache.OpenForRead(folder.Write("body.xml", Description("OneFilePerFrame", Channel("a", "")))));
    EXPECT_THAT(cache.GetSampleTimes(0), ElementsAre(0, 375, 750)) << "up to the end of the channel";
}

TEST(ChannelCaches, AddTimesToTheirChannels) {
    using Times = std::vector<std::int32_t>;
    const struct {
        Times added;
        Times kept;  // none when the channel stays regular
        std::int32_t start, end, rate;
    } cases[] = {
        {{100}, {}, 100, 100, 0},
        {{100, 350, 600, 350, -150}, {}, -150, 600, 250},
        {{100, 350, 600, 475}, {100, 350, 475, 600}, 100, 600, 250},
        {{500, 250, 0, -100}, {-100, 0, 250, 500}, -100, 500, 250},
        {{INT32_MIN, INT32_MAX}, {INT32_MIN, INT32_MAX}, INT32_MIN, INT32_MAX, 0},
    };
    for (const auto& c : cases) {
        awCacheChannel channel;
        EXPECT_FALSE(channel.HasSamples());
        for (const std::int32_t time : c.added) channel.AddSampleTime(time);
        EXPECT_EQ(channel.isRegular, c.kept.empty());
        EXPECT_EQ(Times(channel.sampleTimes.begin(), channel.sampleTimes.end()), c.kept);
        EXPECT_EQ(channel.start, c.start);
        EXPECT_EQ(channel.end, c.end);
        EXPECT_EQ(channel.rate, c.rate);
        std::vector<std::int32_t> sorted = c.added;
        std::ranges::sort(sorted);
        EXPECT_EQ(channel.GetSampleTime(0), sorted.front());
        EXPECT_EQ(channel.GetSampleTime(channel.GetSampleCount() - 1), sorted.back());
        EXPECT_EQ(channel.FindSampleAfter(std::int64_t{INT32_MIN}), sorted.front());
        EXPECT_EQ(channel.FindSampleBefore(std::int64_t{INT32_MAX}), sorted.back());
        EXPECT_EQ(channel.FindSampleAfter(std::int64_t{sorted.back()} + 1), std::nullopt);
    }
}

/// Writes a cache whose channel "p" is the square of the frame in each of five frames, beside one of each
/// other type.
std::string WriteCache(const TemporaryFolder& folder, FbxAwCacheXmlDescription description) {
    using enum awCacheChannel::DataType;
    const std::pair<awCacheChannel::DataType, awCacheValues> samples[] = {
        {kDoubleArray, Vector<double>{0.1}},
        {kDoubleVectorArray, Vector<double>{1, 2, 3, 4, 5, 6}},
        {kInt32Array, Vector<std::int32_t>{-1, 70000}},
        {kFloatArray, Vector<float>{0.5F}},
    };
    awCacheChannel channel;
    channel.name = "p & q";
    channel.interpretation = "positions";
    channel.dataType = kFloatVectorArray;
    for (int frame = 0; frame < 5; ++frame) channel.AddSampleTime(250 * frame);
    description.channels.push_back(channel);
    for (const auto& [type, values] : samples) {
        channel.name = FbxUtf8String(static_cast<int>(type));
        channel.dataType = type;
        channel.isRegular = false;
        description.channels.push_back(channel);
    }
    EXPECT_TRUE(description.Write(folder.Path("body.xml")));

    const bool isOneFile = description.type == FbxAwCacheXmlDescription::CacheType::kOneFile;
    const std::string extension = description.format == "mcx" ? ".mcx" : ".mc";
    for (int frame = 0; frame < 5; ++frame) {
        awCacheFileWriter file;
        const std::string path =
            folder.Path("body" + (isOneFile ? "" : "Frame" + std::to_string(frame)) + extension);
        const bool isOpen =
            isOneFile && frame > 0 ? file.OpenToAppend(path) : file.Open(path, description.format, {});
        EXPECT_TRUE(isOpen);
        file.BeginTimeGroup();
        if (isOneFile) file.WriteTime(250 * frame);
        const auto square = static_cast<float>(frame * frame);
        EXPECT_TRUE(file.WriteValues("p & q", kFloatVectorArray, Vector<float>{square, 0, -square}));
        EXPECT_FALSE(file.WriteValues("p & q", kFloatVectorArray, Vector<double>{1, 2, 3}));
        for (const auto& [type, values] : samples)
            EXPECT_TRUE(file.WriteValues(FbxUtf8String(static_cast<int>(type)), type, values));
        file.EndTimeGroup();
        EXPECT_TRUE(file.Close());
    }
    return folder.Path("body.xml");
}

TEST(ChannelCaches, AreReadAsTheyWereWritten) {
    using enum FbxAwCacheXmlDescription::CacheType;
    using enum awCacheChannel::Interpolation;
    for (const auto type : {kOneFile, kOneFilePerFrame}) {
        for (const char* format : {"mcc", "mcx"}) {
            const TemporaryFolder folder;
            FbxAwCacheXmlDescription written;
            written.type = type;
            written.format = format;
            written.version = "2.0";
            written.times = {-100, 1000};
            written.extras = {"made by hand", ""};
            const std::string path = WriteCache(folder, written);

            FbxAwCacheXmlDescription description;
            ASSERT_TRUE(description.Read(path));
            EXPECT_EQ(description.version, "2.0");
            EXPECT_EQ(description.times->start, -100);
            EXPECT_EQ(description.times->end, 1000);
            EXPECT_EQ(description.extras, written.extras);

            awCache cache;
            ASSERT_TRUE(cache.OpenForRead(path));
            ASSERT_EQ(cache.GetChannels().size(), 5);
            awCacheReadAhead readAhead(cache);
            readAhead.Request(250);
            readAhead.Wait();
            if (type == kOneFilePerFrame) std::filesystem::remove(folder.Path("bodyFrame2.mc"));

            const auto at = [&](std::int32_t time, awCacheChannel::Interpolation interpolation) {
                awCacheValues values;
                EXPECT_TRUE(cache.Evaluate(0, time, interpolation, values));
                return std::get<Vector<float>>(values);
            };
            EXPECT_THAT(at(500, kLinear), ElementsAre(4, 0, -4));
            EXPECT_THAT(at(625, kBefore), ElementsAre(4, 0, -4));
            EXPECT_THAT(at(625, kAfter), ElementsAre(9, 0, -9));
            EXPECT_THAT(at(625, kLinear), ElementsAre(6.5, 0, -6.5));
            EXPECT_THAT(at(625, kCubic), ElementsAre(6.25, 0, -6.25));
            EXPECT_THAT(at(-50, kLinear), ElementsAre(0, 0, 0));
            EXPECT_THAT(at(5000, kBefore), ElementsAre(16, 0, -16));

            awCacheValues values;
            EXPECT_TRUE(cache.Evaluate(2, 100, values));
            EXPECT_EQ(values, awCacheValues(Vector<double>{1, 2, 3, 4, 5, 6}));
            EXPECT_TRUE(cache.Evaluate(3, 100, values));
            EXPECT_EQ(values, awCacheValues(Vector<std::int32_t>{-1, 70000}));
            cache.AddSample(3, 100, Vector<std::int32_t>{5});
            EXPECT_TRUE(cache.Evaluate(3, 120, values));
            EXPECT_EQ(values, awCacheValues(Vector<std::int32_t>{5}));
            cache.DropSamples();
            EXPECT_TRUE(cache.Evaluate(3, 100, values));
            EXPECT_EQ(values, awCacheValues(Vector<std::int32_t>{-1, 70000}));
        }
    }
}

}  // namespace
}  // namespace fbxkit
