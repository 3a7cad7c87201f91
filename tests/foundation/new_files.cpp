#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <thread>
#include <vector>

#include "fbxkit/foundation/new_file.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/foundation/shared_folder.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit {
namespace {

std::span<const std::byte> Bytes(std::string_view text) {
    return std::as_bytes(std::span(text));
}

std::ptrdiff_t CountEntries(const std::string& folder) {
    return std::distance(std::filesystem::directory_iterator(folder), {});
}

TEST(NewFile, AppearsWhenItIsWholeAndOnlyWhereItMay) {
    const TemporaryFolder folder;
    folder.Write("taken.txt", "old");
    folder.Write("elsewhere/precious.txt", "data");
    std::filesystem::create_symlink(folder.Path("elsewhere/precious.txt"), folder.Path("link.txt"));
    std::filesystem::create_directory_symlink(folder.Path("elsewhere"), folder.Path("linked"));
    const auto write = [&](const char* name, bool replaces) {
        FbxNewFile file(folder.Path());
        EXPECT_TRUE(file.Write(Bytes("new")) && file.Write({}));
        EXPECT_NE(folder.Read(name), "new");
        return file.MoveTo(folder.Path(name), replaces);
    };
    EXPECT_TRUE(write("a/b/new.txt", false));
    EXPECT_EQ(folder.Read("a/b/new.txt"), "new");
    EXPECT_FALSE(write("taken.txt", false));
    EXPECT_EQ(folder.Read("taken.txt"), "old");
    EXPECT_TRUE(write("taken.txt", true));
    EXPECT_EQ(folder.Read("taken.txt"), "new");

    EXPECT_FALSE(write("link.txt", false));
    EXPECT_TRUE(write("link.txt", true)) << "takes the place of the link";
    EXPECT_FALSE(write("linked/new.txt", true));
    EXPECT_FALSE(write("taken.txt/new.txt", true));
    EXPECT_EQ(folder.Read("elsewhere/precious.txt"), "data");
    EXPECT_EQ(CountEntries(folder.Path("elsewhere")), 1);
    EXPECT_EQ(CountEntries(folder.Path()), 5) << "nothing unfinished is left";

    for (const std::string& nowhere : {folder.Path("missing"), std::string()}) {
        FbxNewFile file(nowhere);
        EXPECT_FALSE(file.Write(Bytes("new")));
        EXPECT_FALSE(file.MoveTo(folder.Path("x.txt")));
    }
}

TEST(NewFile, GoesThroughALinkOnlyForTheHost) {
    const TemporaryFolder folder;
    std::filesystem::create_directory(folder.Path("elsewhere"));
    std::filesystem::create_directory_symlink(folder.Path("elsewhere"), folder.Path("media"));
    for (const bool mayBeLink : {false, true}) {
        // A separator at the end would lead through the link.
        FbxNewFile file(folder.Path("media/"), mayBeLink);
        EXPECT_EQ(file.MoveTo(folder.Path("media/a.txt")), mayBeLink);
        EXPECT_EQ(folder.Has("elsewhere/a.txt"), mayBeLink);
    }
}

TEST(NewFile, UnfinishedOnesEndAfterADay) {
    const TemporaryFolder folder;
    const FbxNewFile present(folder.Path());
    const std::filesystem::path part = std::filesystem::directory_iterator(folder.Path())->path();
    const auto old = std::filesystem::last_write_time(part) - std::chrono::hours(25);
    std::string killed = part.filename().string();
    killed[1] = killed[1] == '0' ? '1' : '0';
    const std::string others[] = {"wood.part", ".wallpaper_4k.png.part"};
    for (const std::string& name : {killed, others[0], others[1]})
        std::filesystem::last_write_time(folder.Write(name, ""), old);
    FbxRemoveUnfinishedFiles(folder.Path());
    EXPECT_FALSE(folder.Has(killed));
    for (const std::string& name : others) EXPECT_TRUE(folder.Has(name)) << name;
    EXPECT_TRUE(std::filesystem::exists(part));
}

TEST(NewFile, ContentIsComparedAcrossPieces) {
    const TemporaryFolder folder;
    const std::string content(100'000, 'a'), other = content.substr(1) + 'b';
    const std::string path = folder.Write("a.txt", content);
    const auto isEqual = [&](std::initializer_list<std::string_view> texts) {
        std::vector<std::span<const std::byte>> pieces;
        for (const std::string_view text : texts) pieces.push_back(Bytes(text));
        return FbxFileHasContent(path, pieces);
    };
    EXPECT_TRUE(isEqual({"aaa", "", std::string_view(content).substr(3)}));
    EXPECT_FALSE(isEqual({other}));
    EXPECT_FALSE(isEqual({"aaa"}));
    EXPECT_FALSE(isEqual({content, "a"}));
}

TEST(SharedFolder, LastsUntilNobodyUsesIt) {
    const TemporaryFiles temporaryFiles;
    std::atomic<int> failures = 0;
    const auto use = [&](bool keeps) {
        std::vector<std::thread> threads;
        for (int i = 0; i < 8; ++i) {
            threads.emplace_back([&, i] {
                for (int k = 0; k < 100; ++k) {
                    FbxSharedFolder folder("common");
                    const FbxUtf8String path = FbxPathJoin(folder.GetPath(), "a.txt");
                    FbxNewFile file(folder.GetPath());
                    file.Write(Bytes("text"));
                    file.MoveTo(path);
                    failures += !FbxFileHasContent(path, std::vector{Bytes("text")});
                    if (keeps && i == 3 && k == 50) folder.Keep();
                }
            });
        }
        for (std::thread& thread : threads) thread.join();
    };
    use(false);
    EXPECT_EQ(failures, 0);
    EXPECT_EQ(CountEntries(temporaryFiles.Path()), 0);
    use(true);
    EXPECT_EQ(failures, 0);
    EXPECT_EQ(CountEntries(temporaryFiles.Path()), 1);
    EXPECT_EQ(temporaryFiles.Read("common/a.txt"), "text");
}

TEST(SharedFolder, IsNeverOneThatOthersCanEnter) {
    const TemporaryFolder elsewhere;
    const TemporaryFiles temporaryFiles;
    std::filesystem::create_directory_symlink(elsewhere.Path(), temporaryFiles.Path("common"));
    std::filesystem::create_directory(temporaryFiles.Path("common-1"));
    std::filesystem::permissions(temporaryFiles.Path("common-1"), std::filesystem::perms::all);
    const FbxSharedFolder folder("common"), again("common");
    EXPECT_EQ(folder.GetPath(), temporaryFiles.Path("common-2"));
    EXPECT_EQ(again.GetPath(), folder.GetPath());
    EXPECT_EQ(std::filesystem::status(folder.GetPath().GetText()).permissions(),
              std::filesystem::perms::owner_all);

    // They may even take all names.
    temporaryFiles.Write("taken", "");
    for (int i = 1; i < 100; ++i) temporaryFiles.Write("taken-" + std::to_string(i), "");
    EXPECT_TRUE(std::filesystem::is_directory(FbxSharedFolder("taken").GetPath().GetText()));

    setenv("TMPDIR", temporaryFiles.Path("missing").c_str(), 1);
    EXPECT_EQ(FbxSharedFolder("common").GetPath(), "") << "and not in the current folder";
    EXPECT_EQ(FbxPathTempFileName(FbxGetTempFolder(), "a"), "");
}

}  // namespace
}  // namespace fbxkit
