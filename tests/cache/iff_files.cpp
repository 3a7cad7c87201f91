#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "components/cache/iff_file.h"
#include "tests/cache/cache_files.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit {
namespace {

using test::BigEndian;
using test::IffWriter;

std::string Spell(awIffTag tag) {
    return tag ? BigEndian(tag.value) : "";
}

/// "TYPE(CHNK=text ...) TYPE(...)" as far as the file can be read.
std::string ReadGroups(const std::string& content) {
    const TemporaryFolder folder;
    awIffFile file;
    if (!file.Open(folder.Write("file", content))) return "not open";
    std::string text;
    while (const awIffTag type = file.EnterGroup()) {
        text += Spell(type) + "(";
        while (const awIffTag tag = file.NextChunk())
            text += Spell(tag) + "=" + std::string(file.ReadText().GetText()) + " ";
        text += ")";
        file.LeaveGroup();
    }
    return text;
}

TEST(IffFiles, AreReadWithBothKindsOfSizes) {
    for (const bool isWide : {false, true}) {
        const IffWriter iff{isWide};
        EXPECT_EQ(ReadGroups(iff.Group("AAAA", iff.Text("ONE ", "a text") + iff.Text("TWO ", "")) +
                             iff.Group("BBBB", iff.Group("CCCC", iff.Text("IN  ", "deep")) +
                                                   iff.Text("OUT ", "line\nnext")) +
                             iff.Group("DDDD", "")),
                  "AAAA(ONE =a text TWO = )BBBB(IN  =deep OUT =line\n )DDDD()");
    }
    const IffWriter wide{true};
    const std::string padded = wide.Group("AAAA", wide.Text("ONE ", "1")) + std::string(4, '\0');
    EXPECT_EQ(ReadGroups(padded + padded), "AAAA(ONE =1 )AAAA(ONE =1 )");
}

/// Writers that couldn't go back end groups and chunks with a mark.
TEST(IffFiles, NeedNotStateSizes) {
    const IffWriter iff;
    const std::string endOfGroup = iff.ChunkHeader("GEND", 0);
    const std::string one = iff.Text("ONE ", "1"), next = iff.Group("NEXT", one);
    EXPECT_EQ(ReadGroups(iff.ChunkHeader("FOR4", INT32_MIN + 1) + "AAAA" + one + endOfGroup + next),
              "AAAA(ONE =1 )NEXT(ONE =1 )");
    EXPECT_EQ(ReadGroups(iff.ChunkHeader("FOR4", INT32_MIN + 2) + "AAAA" + one + endOfGroup +
                         iff.ChunkHeader("EOVC", INT32_MIN) + next),
              "AAAA(ONE =1 )NEXT(ONE =1 )");
    EXPECT_EQ(ReadGroups(iff.ChunkHeader("FOR4", 0) + "AAAA" + one), "AAAA(ONE =1 )") << "never finished";

    for (const bool isWide : {false, true}) {
        const IffWriter pipe{isWide};
        const std::int64_t smallest = isWide ? INT64_MIN : INT32_MIN;
        const auto withoutSize = [&](const std::string& tag, const std::string& data) {
            return pipe.ChunkHeader(tag, smallest + 2) + data + pipe.ChunkHeader("EOVC", smallest);
        };
        const std::string zeros(8, '\0');
        EXPECT_EQ(ReadGroups(pipe.Group("AAAA", withoutSize("ONE ", "one" + zeros + "E") +
                                                    withoutSize("TWO ", "two" + zeros + "E"))),
                  "AAAA(ONE =one TWO =two )");
        EXPECT_EQ(ReadGroups(pipe.Group("AAAA", pipe.ChunkHeader("ONE ", smallest + 2) + "open")), "AAAA()");
    }

    for (const bool isWide : {false, true}) {
        const IffWriter writer{isWide};
        const std::string begin = writer.ChunkHeader(isWide ? "FOR8" : "FOR4", 0);
        const std::string end = writer.ChunkHeader("GEND", 0), data = writer.Text("ONE ", "1");
        const std::string inner = begin + "INNR" + data + end + writer.Group("SIZE", data);
        const TemporaryFolder folder;
        awIffFile file;
        ASSERT_TRUE(file.Open(
            folder.Write("file", begin + "AAAA" + inner + data + end + writer.Group("NEXT", data))));
        file.EnterGroup();
        file.LeaveGroup();
        EXPECT_EQ(Spell(file.EnterGroup()), "NEXT") << "what is in a group can be passed over";
    }
}

TEST(IffFiles, EndWhereTheyAreDamaged) {
    const IffWriter iff, wide{true};
    const std::string one = iff.Text("ONE ", "1"), two = iff.Text("TWO ", "2");
    const auto group = [&](const std::string& chunks) { return iff.Group("AAAA", one + chunks); };
    const struct {
        std::string file, groups;
    } cases[] = {
        {"", ""},
        {one, ""},                                                                // outside a group
        {"\x1F\x9D" + group(""), ""},                                             // compressed
        {group(iff.ChunkHeader("BIG ", 9) + "12345678") + two, "AAAA(ONE =1 )"},  // beyond the group
        {group(iff.ChunkHeader("LESS", INT32_MIN + 4) + two), "AAAA(ONE =1 )"},
        {group(iff.ChunkHeader("INCL", 0) + two), "AAAA(ONE =1 )"},
        {group(iff.ChunkHeader("PRO4", 4) + "PROP" + two), "AAAA(ONE =1 )"},  // only in lists
        {group("stray"), "AAAA(ONE =1 )"},
        {group(two).substr(0, 33), "AAAA(ONE =1 )"},  // cut off
        {wide.ChunkHeader("FOR8", INT64_MAX) + "AAAA" + wide.Text("ONE ", "1"), "AAAA(ONE =1 )"},
        {wide.Group("AAAA", wide.ChunkHeader("HUGE", INT64_MAX) + "1234"), "AAAA()"},
    };
    for (const auto& [file, groups] : cases)
        EXPECT_EQ(ReadGroups(file), groups) << testing::PrintToString(file);
}

TEST(IffFiles, SayWhyAChunkIsMissing) {
    using enum awIffReason;
    const IffWriter iff;
    const struct {
        std::string chunks;
        awIffReason reason;
    } cases[] = {
        {"", kEndOfGroup},
        {"stray", kNoRoomForHeader},
        {iff.ChunkHeader("PATH", 0), kUnsupportedChunk},
        {iff.ChunkHeader("PRO4", 4) + "PROP", kMisplacedProperty},
        {iff.ChunkHeader("BIG ", 9) + "12345678", kWrongSize},
        {iff.ChunkHeader("GEND", 0) + iff.Number("MORE", 1), kWrongEnd},
        {iff.ChunkHeader("FOR2", 4) + "TYPE", kUnknownGroup},
    };
    const TemporaryFolder folder;
    awIffFile file;
    for (const auto& [chunks, reason] : cases) {
        ASSERT_TRUE(file.Open(folder.Write("file", iff.Group("AAAA", chunks))));
        ASSERT_TRUE(file.EnterGroup());
        EXPECT_FALSE(file.NextChunk());
        EXPECT_EQ(file.GetReason(), reason) << testing::PrintToString(chunks);
    }
    ASSERT_TRUE(file.Open(folder.Write("file", iff.Number("ONE ", 1))));
    EXPECT_FALSE(file.EnterGroup());
    EXPECT_EQ(file.GetReason(), kMisplacedChunk);
    EXPECT_FALSE(file.Open(folder.Path("gone")));
    EXPECT_EQ(file.GetReason(), kNotOpened);
    EXPECT_FALSE(file.Open(folder.Path()));
    EXPECT_EQ(file.GetReason(), kNotAFile);
}

TEST(IffFiles, AreReadInAnyOrder) {
    const IffWriter iff;
    const TemporaryFolder folder;
    awIffFile file;
    ASSERT_TRUE(file.Open(folder.Write(
        "file", iff.Group("AAAA", iff.Chunk("DATA", BigEndian(7) + "abcdef") + iff.Text("NEXT", "x")))));
    file.EnterGroup();
    const std::int64_t start = file.GetPosition();
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(file.NextChunk(), "DATA");
        std::int32_t number = 0;
        char text[8] = {};
        EXPECT_TRUE(file.TakeNumber(number));
        EXPECT_EQ(number, 7);
        EXPECT_EQ(file.Peek(text, 2), 2);
        EXPECT_EQ(file.Read(text, 4), 4);
        EXPECT_TRUE(file.Unread(1));
        EXPECT_FALSE(file.Unread(8)) << "only seven were taken";
        EXPECT_EQ(file.Read(text, 8), 3);
        EXPECT_EQ(file.GetReason(), awIffReason::kChunkEnded);
        EXPECT_STREQ(text, "defd");
        EXPECT_EQ(file.NextChunk(), "NEXT");
        EXPECT_TRUE(file.Seek(start));
    }
    EXPECT_FALSE(file.Seek(0)) << "outside of the group";
}

/// Old programs stated wrong sizes for three chunks.
TEST(IffFiles, MeasureOldChunksThemselves) {
    const IffWriter iff;
    const auto chunk = [&](const char* tag, const std::string& data) {
        return iff.ChunkHeader(tag, 1) + data;
    };
    EXPECT_EQ(ReadGroups(iff.Group(
                  "AAAA", chunk("FRAM", "one.") + chunk("GRUP", "second..") + chunk("SHAP", "the rest"))),
              "AAAA(FRAM=one GRUP=second. SHAP=the res )");
}

/// Scene files choose the names.
TEST(IffFiles, HaveNamesThatRunNothing) {
    const TemporaryFolder folder;
    for (const std::string start : {"|", "pipe:", "zcat:"})
        EXPECT_FALSE(awIffFile().Open(start + "touch " + folder.Path("mark")));
    EXPECT_FALSE(folder.Has("mark"));
}

}  // namespace
}  // namespace fbxkit
