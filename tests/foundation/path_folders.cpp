#include <gtest/gtest.h>

#include <fstream>
#include <string>

#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/folder.h"
#include "fbxkit/foundation/path.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit {
namespace {

TEST(Folder, CreatesMissingParents) {
    const TemporaryFolder temporary;
    EXPECT_TRUE(FbxFolderCreate(temporary.Path("a\\b/../c/d")));
    EXPECT_TRUE(FbxFolderExists(temporary.Path("a/c/d/")));
    EXPECT_TRUE(FbxFolderCreate(temporary.Path("a/c")));

    temporary.Write("file", "");
    EXPECT_FALSE(FbxFolderCreate(temporary.Path("file"))) << "nothing can be written into it";
    EXPECT_FALSE(FbxFolderCreate(temporary.Path("file/below")));
    EXPECT_FALSE(FbxFolderExists(temporary.Path("file")));
    EXPECT_FALSE(FbxFolderCreate(""));
    EXPECT_FALSE(FbxFolderCreate("Q:/no/such/drive"));
}

TEST(Folder, TemporaryOnesAreNewAndOnlyEmptyOnesAreRemovedAsSuch) {
    const FbxUtf8String first = FbxFolderCreateTemporary("test");
    const FbxUtf8String second = FbxFolderCreateTemporary("test");
    EXPECT_TRUE(FbxFolderExists(first) && FbxFolderExists(second));
    EXPECT_NE(first, second);
    std::ofstream(FbxPathJoin(first, "file").GetText()) << "text";
    EXPECT_FALSE(FbxFolderRemoveEmpty(first));
    EXPECT_FALSE(FbxFolderRemoveEmpty(FbxPathJoin(first, "file")));
    EXPECT_TRUE(FbxFolderRemove(first));
    EXPECT_TRUE(FbxFolderRemoveEmpty(second));
    EXPECT_FALSE(FbxFolderExists(second));
}

TEST(Folder, RemoveLeavesTheTargetOfLinksAlone) {
    const TemporaryFolder temporary;
    temporary.Write("kept/precious.txt", "data");
    temporary.Write("doomed/sub/file.txt", "data");
    std::error_code refused;
    std::filesystem::create_directory_symlink(temporary.Path("kept"), temporary.Path("doomed/sub/link"),
                                              refused);
    std::filesystem::create_directory_symlink(temporary.Path("kept"), temporary.Path("link"), refused);
    if (refused) GTEST_SKIP() << "links need a right that this user lacks";

    EXPECT_TRUE(FbxFolderRemove(temporary.Path("doomed")));
    EXPECT_TRUE(FbxFolderRemove(temporary.Path("link/")));
    EXPECT_FALSE(temporary.Has("doomed"));
    EXPECT_FALSE(temporary.Has("link"));
    EXPECT_EQ(temporary.Read("kept/precious.txt"), "data");

    EXPECT_FALSE(FbxFolderRemove(temporary.Path("doomed")));
    EXPECT_FALSE(FbxFolderRemove("/"));
    EXPECT_FALSE(FbxFolderRemove(""));
}

#ifndef _WIN32
TEST(Folder, DotsBehindALinkLeaveTheFolderThatItLeadsTo) {
    const TemporaryFolder temporary;
    temporary.Write("real/sub/x", "");
    temporary.Write("real/scene", "right");
    std::filesystem::create_directory_symlink("real/sub", temporary.Path("link"));
    const std::string path = temporary.Path("link/../scene");
    EXPECT_EQ(FbxPathClean(path), path);
    temporary.Write("scene", "wrong");
    EXPECT_EQ(FbxPathClean(path), path);
    EXPECT_EQ(FbxPathClean(temporary.Path("real/../scene")), temporary.Path("scene"));
}

TEST(Folder, CanHaveAColonInItsName) {
    const TemporaryFolder temporary;
    const FbxUtf8String before = FbxGetCurrentFolder();
    FbxSetCurrentFolder(temporary.Path());
    EXPECT_TRUE(FbxFolderCreate("take_12:30.fbm"));
    FbxSetCurrentFolder(before);
    EXPECT_TRUE(temporary.Has("take_12:30.fbm"));
}

TEST(Folder, RemoveTakesABackslashInANameAsPartOfIt) {
    const TemporaryFolder temporary;
    temporary.Write("kept.txt", "data");
    temporary.Write("doomed/..\\kept.txt", "");
    EXPECT_TRUE(FbxFolderRemove(temporary.Path("doomed")));
    EXPECT_TRUE(temporary.Has("kept.txt"));
}
#endif

std::string List(const std::string& path) {
    FbxFolderIterator entry;
    std::string list;
    for (bool more = entry.Open(path); more; more = entry.Next()) {
        list +=
            std::string(entry.GetName()) + (entry.IsFolder() ? "/" : "") + "<" + entry.GetExtension() + "> ";
    }
    return list;
}

TEST(Folder, ListsByName) {
    const TemporaryFolder temporary;
    temporary.Write("b/x", "");
    temporary.Write("archive.tar.gz", "");
    temporary.Write("C", "");
    EXPECT_EQ(List(temporary.Path()), "./<> ../<> archive.tar.gz<gz> b/<> C<> ");
    EXPECT_EQ(List(temporary.Path("a*R.g?")), "archive.tar.gz<gz> ");
    EXPECT_EQ(List(temporary.Path("*.png")), "");
    EXPECT_EQ(List(temporary.Path("missing")), "");
    EXPECT_NE(List("."), "");
}

TEST(Folder, TemporaryFilesGetNamesOfTheirOwn) {
    const TemporaryFolder temporary;
    const FbxUtf8String first = FbxPathTempFileName(temporary.Path(), "mesh");
    const FbxUtf8String second = FbxPathTempFileName(temporary.Path(), "mesh");
    EXPECT_TRUE(FbxFileExists(first));
    EXPECT_TRUE(FbxFileExists(second));
    EXPECT_NE(first, second);
    EXPECT_EQ(FbxPathTempFileName(temporary.Path("missing"), "mesh"), "");
    EXPECT_TRUE(FbxFolderExists(FbxGetTempFolder()));
}

TEST(Folder, CurrentFolderCanBeMoved) {
    const TemporaryFolder temporary;
    temporary.Write("marker", "");
    const FbxUtf8String before = FbxGetCurrentFolder();
    FbxSetCurrentFolder(temporary.Path());
    EXPECT_TRUE(FbxFileExists("marker"));
    FbxSetCurrentFolder(before);
    EXPECT_EQ(FbxGetCurrentFolder(), before);
}

}  // namespace
}  // namespace fbxkit
