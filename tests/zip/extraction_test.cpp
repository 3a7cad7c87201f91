#include "fbxkit/fileio/zip/extraction.h"

#include <gmock/gmock.h>

#include "tests/zip/archive.h"

namespace fbxkit {
namespace {

using namespace test;
using testing::ElementsAre;
using testing::SizeIs;

class ZipExtraction : public PackageTest {};

TEST_F(ZipExtraction, KeepsEverythingInsideTheFolder) {
    const std::string archive = WriteArchive(folder.Path("a.zip"), {{"../../up.txt", "1"},
                                                                    {"/etc/absolute.txt", "2"},
                                                                    {"C:\\drive.txt", "3"},
                                                                    {"sub/deeper/../file.txt", "4"},
                                                                    {"folder/", ""},
                                                                    {"..", "5"},
                                                                    {std::string(600, 'x'), "6"},
                                                                    {"sub/file.txt/below", "7"}});
    FbxZipExtraction extraction(target.Path("inside"));
    std::filesystem::create_directory(target.Path("inside"));
    ASSERT_TRUE(extraction.ExtractAll(archive));
    EXPECT_THAT(extraction.GetFiles(), SizeIs(4));
    EXPECT_THAT(List(target), SizeIs(4));
    for (const std::string& name : List(target)) EXPECT_EQ(name.find("inside/"), 0u) << name;
    EXPECT_EQ(target.Read("inside/sub/file.txt"), "4");
}

TEST_F(ZipExtraction, ReplacesFilesAndLeavesThemThere) {
    const std::string archive = WriteArchive(folder.Path("a.zip"), {{"a/b.txt", "new"}});
    target.Write("a/b.txt", "old and longer");
    ASSERT_TRUE(FbxZipExtraction(target.Path()).ExtractAll(archive));
    EXPECT_EQ(target.Read("a/b.txt"), "new");
    EXPECT_FALSE(HasTemporaryFiles());
}

TEST_F(ZipExtraction, NeverReplacesTheArchive) {
    const std::string archive = WriteArchive(folder.Path("a.zip"), {{"A/../a.zip", "gone"}, {"b.txt", "b"}});
    const std::string content = folder.Read("a.zip");
    ASSERT_TRUE(FbxZipExtraction(folder.Path()).ExtractAll(archive));
    EXPECT_EQ(folder.Read("a.zip"), content);
    EXPECT_EQ(folder.Read("b.txt"), "b");
}

TEST_F(ZipExtraction, OfADamagedOrHostileArchiveLeavesNothing) {
    const std::string text(10'000, 'a');
    const std::string good = WriteArchive(folder.Path("good.zip"), {{"sub/a.txt", text}, {"b.txt", text}});
    std::string bytes = folder.Read("good.zip");
    const std::size_t data = bytes.find("b.txt") + 5;
    std::string damaged = bytes;
    damaged[data + 4] ^= 0x55;
    std::string cut = bytes.substr(0, bytes.size() - 10);

    const std::pair<const char*, std::string> cases[] = {
        {"damaged data", folder.Write("damaged.zip", damaged)},
        {"without its end", folder.Write("cut.zip", cut)},
        {"no archive", folder.Write("text.zip", text)},
        {"missing", folder.Path("missing.zip")},
        {"with a password",
         WriteArchive(folder.Path("locked.zip"), {{"a.txt", text}, {"b.txt", text, "key"}})},
        {"a bomb",
         WriteArchive(folder.Path("bomb.zip"), {{"a.txt", text}, {"b.txt", std::string(30'000'000, '\0')}})},
    };
    constexpr int kHarmlessSize = 1'000'000;
    for (const auto& [what, archive] : cases) {
        SCOPED_TRACE(what);
        EXPECT_FALSE(FbxZipExtraction(target.Path()).ExtractAll(archive, kHarmlessSize));
        EXPECT_TRUE(std::filesystem::is_empty(target.Path()));
        EXPECT_FALSE(FbxZipExtraction("").ExtractAll(archive, kHarmlessSize));
        EXPECT_FALSE(HasTemporaryFiles());
    }
    EXPECT_FALSE(FbxZipExtraction(folder.Path("text.zip")).ExtractAll(good)) << "nowhere to write";
    FbxZipExtraction extraction("");
    EXPECT_TRUE(extraction.ExtractAll(good, kHarmlessSize));
    const auto rights = std::filesystem::status(extraction.GetFolder().GetText()).permissions();
    EXPECT_EQ(rights, std::filesystem::perms::owner_all) << "others could read or change the scene";
}

}  // namespace
}  // namespace fbxkit
