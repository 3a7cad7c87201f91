#include "components/cache/iff_writer.h"

#include <gtest/gtest.h>

#include "tests/cache/cache_files.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit {
namespace {

using test::IffWriter;

TEST(WrittenIffFiles, AreReadAgain) {
    for (const bool isWide : {false, true}) {
        const TemporaryFolder folder;
        const std::string path = folder.Path("file");
        for (const bool append : {false, true}) {
            awIffWriter writer;
            ASSERT_TRUE(writer.Open(path, isWide, append));
            writer.BeginGroup("OUTR");
            writer.WriteText("NAME", "abc");
            writer.BeginGroup("INNR");
            writer.BeginChunk("DATA");
            writer.Write(std::string_view("12"));
            writer.Write(std::string_view("345"));
            writer.EndChunk();
            writer.EndGroup();
            writer.WriteNumber("LAST", append ? 2 : -1);
            EXPECT_TRUE(writer.Close()) << "ends the open group";
        }
        const IffWriter iff{isWide};
        const std::string start = iff.Text("NAME", "abc") + iff.Group("INNR", iff.Chunk("DATA", "12345"));
        EXPECT_EQ(folder.Read("file"), iff.Group("OUTR", start + iff.Number("LAST", -1)) +
                                           iff.Group("OUTR", start + iff.Number("LAST", 2)));

        awIffFile reader;
        ASSERT_TRUE(reader.Open(path));
        std::string walk;
        reader.Walk([&](awIffTag group, awIffTag chunk) {
            walk += test::BigEndian(group.value) + (chunk ? "." + test::BigEndian(chunk.value) : "(") + " ";
            return group != "INNR" || walk.size() > 50;
        });
        EXPECT_EQ(walk, "OUTR( OUTR.NAME INNR( OUTR.LAST OUTR( OUTR.NAME INNR( INNR.DATA OUTR.LAST ");
    }
    EXPECT_FALSE(awIffWriter().Open("no/such/folder", false));
}

TEST(WrittenIffFiles, HaveGroupsOfAllKinds) {
    using enum awIffWriter::GroupKind;
    for (const bool isWide : {false, true}) {
        const TemporaryFolder folder;
        awIffWriter writer;
        ASSERT_TRUE(writer.Open(folder.Path("file"), isWide));
        writer.BeginGroup("CATG", kCatalogue);
        writer.BeginGroup("LIST", kList);
        writer.BeginGroup("PROP", kProperties);
        writer.WriteNumber("DATA", 1);
        EXPECT_TRUE(writer.Close());

        awIffFile reader;
        ASSERT_TRUE(reader.Open(folder.Path("file")));
        for (const awIffTag type : {awIffTag("CATG"), awIffTag("LIST"), awIffTag("PROP")})
            EXPECT_EQ(reader.EnterGroup(), type);
        EXPECT_EQ(reader.NextChunk(), awIffTag("DATA"));
    }
}

}  // namespace
}  // namespace fbxkit
