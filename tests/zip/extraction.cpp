#include "fbxkit/fileio/zip/extraction.h"

#include <gmock/gmock.h>
#include <sys/stat.h>

#include <random>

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

TEST_F(ZipExtraction, UnpacksWhatIsAskedFor) {
    const std::string archive =
        WriteArchive(folder.Path("a.zip"), {{"a/open.txt", "open"}, {"a/b/other.txt", ""}, {"c.txt", "c"}});
    EXPECT_TRUE(FbxZipExtraction(target.Path()).ExtractFile(archive, "a/open.txt"));
    EXPECT_FALSE(FbxZipExtraction(target.Path()).ExtractFile(archive, "open.txt"));
    EXPECT_THAT(List(target), ElementsAre("a/open.txt"));

    FbxZipExtraction flat(target.Path("flat"), {.keepsFolders = false});
    EXPECT_TRUE(flat.ExtractAll(archive));
    EXPECT_THAT(List(target), ElementsAre("a/open.txt", "flat/c.txt", "flat/open.txt", "flat/other.txt"));
}

/// A zip archive with the password "key": "a/b/locked.txt", which is stored, and "packed.txt", which is
/// compressed.
constexpr std::string_view kLockedArchive =
    "504b03041400010000000000210091c8d2ea12000000060000000e000000612f622f6c6f636b65642e7478740b23d817"
    "0aa39691ad0b31fed0919adb5300504b0304140001000800000021001141920514000000f40100000a0000007061636b"
    "65642e7478740b23d8170aa39691ad0b3111d7c5c1e504c9be54504b010214001400010000000000210091c8d2ea1200"
    "0000060000000e0000000000000000000000000000000000612f622f6c6f636b65642e747874504b0102140014000100"
    "0800000021001141920514000000f40100000a000000000000000000000000003e0000007061636b65642e747874504b"
    "05060000000002000200740000007a0000000000";

TEST_F(ZipExtraction, OpensLockedFilesWithTheirPassword) {
    std::string bytes;
    for (std::size_t i = 0; i < kLockedArchive.size(); i += 2)
        bytes += static_cast<char>(std::stoi(std::string(kLockedArchive.substr(i, 2)), nullptr, 16));
    const std::string archive = folder.Write("locked.zip", bytes);
    for (const char* password : {"", "kez"}) {
        EXPECT_FALSE(FbxZipExtraction(target.Path(), {.password = password}).ExtractAll(archive));
        EXPECT_THAT(List(target), SizeIs(0));
    }
    EXPECT_TRUE(FbxZipExtraction(target.Path(), {.password = "key"}).ExtractAll(archive));
    EXPECT_EQ(target.Read("a/b/locked.txt"), "locked");
    EXPECT_EQ(target.Read("packed.txt"), std::string(500, 'a'));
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
    // Three more entries for the first file, whose packed data is most of the archive.
    std::string noise(10'000, '\0');
    std::ranges::generate(noise, std::mt19937());
    WriteArchive(folder.Path("noise.zip"), {{"a.txt", noise}});
    std::string shared = folder.Read("noise.zip");
    constexpr std::size_t kEndSize = 22;
    const std::size_t directory = shared.find("PK\1\2");
    const std::string entry = shared.substr(directory, shared.size() - kEndSize - directory);
    for (int i = 0; i < 3; ++i) shared.insert(directory, entry);
    const std::size_t end = shared.size() - kEndSize;
    shared[end + 8] = shared[end + 10] = 4;
    shared[end + 12] = static_cast<char>(4 * entry.size());

    const std::string pipe = folder.Path("pipe.zip");
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);

    const std::pair<const char*, std::string> cases[] = {
        {"damaged data", folder.Write("damaged.zip", damaged)},
        {"without its end", folder.Write("cut.zip", cut)},
        {"shared data", folder.Write("shared.zip", shared)},
        {"no archive", folder.Write("text.zip", text)},
        {"missing", folder.Path("missing.zip")},
        {"a pipe", pipe},
        {"with a password",
         WriteArchive(folder.Path("locked.zip"), {{"a.txt", text}, {"b.txt", text, "key"}})},
        {"a bomb",
         WriteArchive(folder.Path("bomb.zip"), {{"a.txt", text}, {"b.txt", std::string(30'000'000, '\0')}})},
        {"more folders than files", WriteArchive(folder.Path("deep.zip"), {{"a/b/c/d.txt", text}})},
    };
    constexpr int kHarmlessSize = 1'500'000;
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
    EXPECT_FALSE(extraction.IsTooLarge());
    EXPECT_FALSE(extraction.ExtractAll(folder.Path("bomb.zip"), kHarmlessSize));
    EXPECT_TRUE(extraction.IsTooLarge());
    const auto rights = std::filesystem::status(extraction.GetFolder().GetText()).permissions();
    EXPECT_EQ(rights, std::filesystem::perms::owner_all) << "others could read or change the scene";
}

}  // namespace
}  // namespace fbxkit
