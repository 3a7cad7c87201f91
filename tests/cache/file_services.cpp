#include "components/cache/file_services.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "components/cache/search_list.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit {
namespace {

using testing::ElementsAre;

class FileServices : public testing::Test {
protected:
    awFileHandle At(std::string_view name) { return awFileServices::Get().OpenFile(folder.Path(name)); }

    const TemporaryFolder folder;
};

TEST_F(FileServices, ReadAndWrite) {
    awFileHandle file = At("file");
    EXPECT_EQ(file.Open(kFileRead), awIoCode::kNoSuchFile);
    EXPECT_EQ(file.Close().message, "File is not open");
    EXPECT_TRUE(file.Open(kFileWrite).IsSuccess());
    EXPECT_EQ(file.Open(kFileRead), awIoCode::kIsOpen);
    EXPECT_TRUE(file.Write(std::string_view("text")).IsSuccess());
    EXPECT_TRUE(file.Close().IsSuccess());

    const awFileStatus status = file.GetStatus(true);
    EXPECT_TRUE(status.exists && status.isReadable && status.isWritable && !status.isFolder);
    EXPECT_EQ(status.size, 4);
    EXPECT_GT(status.created, 0);
    EXPECT_FALSE(status.owner.IsEmpty() || status.group.IsEmpty());
    EXPECT_FALSE(At("gone").GetStatus().exists);

    char bytes[10];
    std::int64_t count = 0;
    awFileHandle url = awFileServices::Get().OpenFile("file://" + folder.Path("file"));
    EXPECT_TRUE(url.Open(kFileRead).IsSuccess());
    EXPECT_EQ(url.Read(bytes, count), awIoCode::kEndOfFile);
    EXPECT_EQ(std::string(bytes, count), "text");
}

TEST_F(FileServices, CopyAndMoveFolders) {
    const std::string large(10000, 'x');
    folder.Write("from/a", large);
    folder.Write("from/deep/b", "b");
    folder.Write("from/empty", "");
    awFileHandle from = At("from"), to = At("to");
    EXPECT_TRUE(from.CopyTo(to).IsSuccess());
    EXPECT_EQ(folder.Read("to/a"), large);
    EXPECT_EQ(folder.Read("to/deep/b"), "b");
    EXPECT_TRUE(folder.Has("to/empty"));

    awFileHandle inside = At("from/deep/more"), same = At("to/../from");
    for (awFileHandle* target : {&inside, &same}) {
        EXPECT_EQ(from.CopyTo(*target), awIoCode::kNoOverwritePermission);
        EXPECT_EQ(from.MoveTo(*target), awIoCode::kNoOverwritePermission);
    }
    EXPECT_EQ(from.Remove(), awIoCode::kFolderNotEmpty);
    awFileHandle moved = At("moved");
    EXPECT_TRUE(from.MoveTo(moved).IsSuccess());
    EXPECT_FALSE(folder.Has("from"));
    EXPECT_TRUE(to.MoveTo(moved).IsSuccess()) << "into a folder that is there";
    EXPECT_FALSE(folder.Has("to"));
    Vector<FbxUtf8String> names;
    EXPECT_TRUE(moved.List(names).IsSuccess());
    EXPECT_THAT(names, ElementsAre(".", "..", "a", "deep", "empty"));
    EXPECT_EQ(At("moved/a").List(names), awIoCode::kNotAFolder);
    EXPECT_EQ(names.size(), 5);
}

TEST_F(FileServices, MakeFoldersAndTemporaryNames) {
    EXPECT_FALSE(At("a/b").MakeFolder().IsSuccess());
    EXPECT_TRUE(At("a/b").MakeFolder(true).IsSuccess());
    EXPECT_EQ(At("a").MakeFolder(), awIoCode::kFileExists);
    awFileHandle file = At("a/new"), other = At("a/new");
    EXPECT_TRUE(file.OpenTemporary().IsSuccess());
    EXPECT_TRUE(file.Write(std::string_view("x")).IsSuccess());
    EXPECT_TRUE(other.MakeTemporaryFolder().IsSuccess());
    EXPECT_TRUE(other.GetStatus().isFolder);
    EXPECT_NE(file.GetPath(), other.GetPath());
    EXPECT_TRUE(other.GetPath().View().starts_with(folder.Path("a/new")));
}

/// Serves the paths of a host, which are all folders.
class HostFolder final : public awFileTransport {
public:
    const FbxUtf8String& GetPath() const override { return path; }
    awFileStatus GetStatus(bool) const override {
        awFileStatus status;
        status.exists = status.isFolder = true;
        return status;
    }
    awIoStatus Open(FbxFileMode) override { return awIoCode::kNotAFile; }
    bool IsOpen() const override { return false; }
    awIoStatus Close() override { return {}; }
    awIoStatus Read(std::span<char>, std::int64_t&) override { return awIoCode::kNotOpen; }
    awIoStatus Write(std::span<const char>) override { return awIoCode::kNotOpen; }
    awIoStatus MakeFolder(bool) override { return awIoCode::kFileExists; }
    awIoStatus List(Vector<FbxUtf8String>& names) const override {
        names.push_back("hosted");
        return {};
    }
    awIoStatus Remove(bool) override { return awIoCode::kPermissionDenied; }

private:
    FbxUtf8String path = "host:";
};

TEST_F(FileServices, AskTheTransportsOfAHost) {
    awFileServices services;
    services.RegisterFactory([](std::string_view path) -> Owned<awFileTransport> {
        return path.starts_with("host:") ? MakeOwned<HostFolder>() : nullptr;
    });
    Vector<FbxUtf8String> names;
    EXPECT_TRUE(services.OpenFile("host:any").List(names).IsSuccess());
    EXPECT_THAT(names, ElementsAre("hosted"));
    EXPECT_EQ(services.OpenFile("host:any").OpenTemporary(), awIoCode::kUnsupported);
    EXPECT_TRUE(services.OpenFile(folder.Path()).GetStatus().isFolder);
}

TEST_F(FileServices, SearchFolders) {
    folder.Write("one/a", "");
    folder.Write("two/b", "");
    folder.Write("one/b/c", "");
    awSearchList list;
    EXPECT_EQ(list.FindFolder(folder.Path("one/a")), "");
    EXPECT_EQ(list.FindFolder(folder.Path("one")), std::nullopt);
    EXPECT_TRUE(list.AddFolders(folder.Path("one") + "//;\t " + folder.Path("two")));
    EXPECT_THAT(list.GetFolders(), ElementsAre(folder.Path("one/"), folder.Path("two/")));
    EXPECT_EQ(list.FindFolder("a", true), folder.Path("one/"));
    EXPECT_EQ(list.FindFolder("b"), folder.Path("two/")) << "the first one is a folder";
    EXPECT_EQ(list.FindFolder("c"), std::nullopt);
    EXPECT_FALSE(list.AddFolders(std::string(300, 'x')));

    const awWorkFolders before = awGetWorkFolders();
    awSetWorkFolders({"graphs", before.project});
    EXPECT_EQ(awGetWorkFolders().graph, "graphs");
    awSetWorkFolders(before);
}

}  // namespace
}  // namespace fbxkit
