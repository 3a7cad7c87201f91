#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "components/cache/cache.h"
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

}  // namespace
}  // namespace fbxkit
