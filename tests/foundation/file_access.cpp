#include <gtest/gtest.h>
#ifndef _WIN32
#include <sys/stat.h>
#endif

#include <algorithm>
#include <cstring>
#include <fstream>
#include <string>

#include "fbxkit/foundation/buffered_file.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/file_content.h"
#include "fbxkit/foundation/stream.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit {
namespace {

/// A caller's stream over a text.
class TextStream : public FbxStreamBase {
public:
    explicit TextStream(std::string content) : text(std::move(content)) {}

    State GetState() override { return isOpen ? kOpen : kClosed; }
    bool Open(void* parameter) override { return isOpen = parameter != nullptr; }
    bool Close() override { return !(isOpen = false); }
    bool Flush() override { return true; }
    std::int64_t Write(const void* data, std::int64_t size) override {
        text.replace(position, size, static_cast<const char*>(data), size);
        position += size;
        return size;
    }
    std::int64_t Read(void* buffer, std::int64_t size) override {
        size = std::min<std::int64_t>(size, text.size() - position);
        std::memcpy(buffer, text.data() + position, size);
        position += size;
        return size;
    }
    int GetReaderId() const override { return -1; }
    int GetWriterId() const override { return -1; }
    void Seek(std::int64_t offset, FbxSeekOrigin origin) override {
        const std::int64_t origins[] = {0, position, std::ssize(text)};
        position = origins[origin] + offset;
    }
    std::int64_t GetPosition() const override { return position; }
    void SetPosition(std::int64_t target) override { position = target; }
    int GetError() const override { return 7; }
    void ClearError() override {}

    std::string text;
    std::int64_t position = 0;
    bool isOpen = false;
};

TEST(File, ModesDecideWhatMayExist) {
    const TemporaryFolder temporary;
    FbxFile file;
    EXPECT_FALSE(file.OpenPath(temporary.Path("new"), kFileRead));
    EXPECT_FALSE(file.OpenPath(temporary.Path("new"), kFileUpdate));
    EXPECT_FALSE(file.OpenPath(temporary.Path("new"), FbxFileMode(6)));
    for (int mode = kFileRead; mode <= kFileAppend; ++mode) {
        EXPECT_FALSE(file.OpenPath(temporary.Path(), FbxFileMode(mode))) << "a folder, mode " << mode;
    }
    EXPECT_FALSE(file.IsOpen());
    EXPECT_EQ(file.Write("x", 1), 0);
    EXPECT_EQ(file.GetPath(), "");

    ASSERT_TRUE(file.OpenPath(temporary.Path("\u7f51\u683c.fbx"), kFileWrite));
    EXPECT_EQ(file.GetMode(), kFileWrite);
    EXPECT_EQ(file.Write("0123456789", 10), 10);
    EXPECT_EQ(file.GetSize(), 10);
    EXPECT_EQ(file.GetPosition(), 10);
    EXPECT_TRUE(file.Truncate(4));
    EXPECT_TRUE(file.Close());
    EXPECT_EQ(file.GetMode(), kFileClosed);

    ASSERT_TRUE(file.OpenPath(temporary.Path("\u7f51\u683c.fbx"), kFileAppend));
    EXPECT_TRUE(file.Print("%s%d", std::string(20000, 'x').c_str(), 5));
    EXPECT_TRUE(file.Close());
    EXPECT_EQ(temporary.Read("\u7f51\u683c.fbx"), "0123" + std::string(20000, 'x') + "5");
}

#ifndef _WIN32
TEST(File, RefusesPipesAndDevicesWithoutWaiting) {
    const TemporaryFolder temporary;
    const std::string pipe = temporary.Path("pipe.fbx");
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    for (const std::string& path : {pipe, std::string("/dev/zero")})
        EXPECT_FALSE(FbxFile().OpenPath(path, kFileRead));
}
#endif

#ifdef __linux__
TEST(File, EndlessOnesAreEmpty) {
    Vector<char> content = {'x'};
    ASSERT_TRUE(FbxReadFileContent("/proc/self/pagemap", content));
    EXPECT_TRUE(content.empty());
}
#endif

std::string ReadAll(FbxFile& file, std::int64_t size, bool token) {
    std::string pieces;
    std::string buffer(size, '#');
    while (file.ReadToken(buffer.data(), size, token)) pieces += std::string(buffer.c_str()) + "|";
    return pieces;
}

TEST(File, CutsTextIntoLinesAndTokens) {
    const TemporaryFolder temporary;
    struct {
        const char* content;
        int size;
        bool token;
        const char* pieces;
    } cases[] = {
        {"a\r\nb\rc\n\nd", 80, false, "a\r\n|b\r|c\n|\n|d|"},
        {"a\r\nb", 3, false, "a\r|\n|b|"},
        {"abcdef\n", 4, false, "abc|def|\n|"},
        {" ab\t\r\n cd ", 80, true, "ab|cd|"},
        {"abcdefghij k", 8, true, "abcdefg|hij|k|"},
    };
    for (const auto& c : cases) {
        FbxFile file;
        ASSERT_TRUE(file.OpenPath(temporary.Write("text", c.content), kFileRead));
        EXPECT_EQ(ReadAll(file, c.size, c.token), c.pieces);
        EXPECT_TRUE(file.IsEndOfFile());
    }
}

TEST(File, EndsWhereItDidWhenItWasOpened) {
    const TemporaryFolder temporary;
    const std::string path = temporary.Write("log", "one\ntwo");
    FbxFile plain;
    FbxBufferedFile buffered;
    for (FbxFile* const file : {&plain, static_cast<FbxFile*>(&buffered)}) {
        const std::int64_t size = FbxFileGetSize(path);
        ASSERT_TRUE(file->OpenPath(path, kFileRead));
        std::ofstream(path, std::ios::app) << " more\n";
        EXPECT_EQ(file->GetSize(), size);
        std::string text(100, ' ');
        EXPECT_EQ(file->Read(text.data(), 100), size);
        EXPECT_EQ(file->Read(text.data(), 100), 0);
        EXPECT_TRUE(file->IsEndOfFile());
    }
    plain.Seek(8);
    EXPECT_EQ(ReadAll(plain, 80, false), "");
    plain.Seek(4);
    EXPECT_EQ(ReadAll(plain, 80, false), "two|");
}

TEST(File, DrivesACallersStream) {
    TextStream stream("a\r\nb c");
    {
        FbxFile file;
        EXPECT_FALSE(file.OpenStream(nullptr, nullptr));
        EXPECT_FALSE(file.OpenStream(&stream, nullptr)) << "the stream refuses its parameter";
        EXPECT_FALSE(file.IsOpen());
        ASSERT_TRUE(file.OpenStream(&stream, &stream));
        EXPECT_EQ(file.GetMode(), kFileClosed);
        EXPECT_EQ(file.GetSize(), 6);
        EXPECT_EQ(ReadAll(file, 80, false), "a\r|\n|b c|");
        file.Seek(-3, kSeekEnd);
        EXPECT_EQ(ReadAll(file, 80, true), "b|c|");
        EXPECT_FALSE(file.IsEndOfFile());
        EXPECT_EQ(file.GetError(), 7);
        EXPECT_TRUE(file.Print("%d", 12));
    }
    EXPECT_FALSE(stream.isOpen);
    EXPECT_EQ(stream.text, "a\r\nb c12");
}

TEST(File, CopyOntoItselfKeepsTheContent) {
    const TemporaryFolder temporary;
    const std::string source = temporary.Write("sub/source", std::string(3000000, 's'));
    EXPECT_TRUE(FbxFileCopy(temporary.Path("copy"), source));
    EXPECT_EQ(temporary.Read("copy"), std::string(3000000, 's'));

    std::filesystem::create_hard_link(source, temporary.Path("link"));
    EXPECT_TRUE(FbxFileCopy(temporary.Path("sub/../sub/source"), source));
    EXPECT_TRUE(FbxFileCopy(temporary.Path("link"), source));
    EXPECT_EQ(FbxFileGetSize(source), 3000000);

    EXPECT_FALSE(FbxFileCopy(temporary.Path("none"), temporary.Path("missing")));
    EXPECT_FALSE(FbxFileCopy(temporary.Path("none"), temporary.Path("sub")));
    EXPECT_FALSE(temporary.Has("none"));
}

TEST(File, IsReadAsAWhole) {
    const TemporaryFolder temporary;
    Vector<char> content = {'x'};
    for (const std::size_t size : {0, 65536, 1000000}) {
        const std::string text(size, 'a');
        ASSERT_TRUE(FbxReadFileContent(temporary.Write("file", text), content));
        EXPECT_TRUE(std::ranges::equal(content, text)) << size;
    }
    Vector<char> small;
    ASSERT_TRUE(FbxReadFileContent(temporary.Write("file", "abc"), small));
    EXPECT_LT(small.capacity(), 100U) << "thousands of small files can be in memory at once";
    EXPECT_FALSE(FbxReadFileContent(temporary.Path("missing"), content));
    EXPECT_FALSE(FbxReadFileContent(temporary.Path(), content)) << "a folder";
}

TEST(File, RenamesRemovesAndDates) {
    const TemporaryFolder temporary;
    const std::string first = temporary.Write("first", "1");
    const std::string second = temporary.Write("second", "2");
    EXPECT_FALSE(FbxFileRename(first, second));
    EXPECT_EQ(temporary.Read("second"), "2");
    EXPECT_TRUE(FbxFileRename(first, temporary.Path("third")));

    const std::int64_t after2038 = 3000000000;
    EXPECT_TRUE(FbxFileSetTimes(second, after2038));
    EXPECT_EQ(FbxFileGetModifiedTime(second), after2038);

    EXPECT_FALSE(FbxFileRemove(first));
    EXPECT_FALSE(FbxFileRemove(temporary.Path()));
    EXPECT_TRUE(FbxFileRemove(second));
    EXPECT_FALSE(FbxFileExists(second));
    EXPECT_EQ(FbxFileGetSize(second), 0);
    EXPECT_EQ(FbxFileGetModifiedTime(second), 0);
}

TEST(File, StdioStreamLeavesNoFileBehind) {
    FbxStdioStream stream;
    EXPECT_EQ(stream.GetState(), FbxStreamBase::kClosed);
    ASSERT_TRUE(stream.Open(nullptr));
    EXPECT_EQ(stream.Write("line\nrest", 9), 9);
    stream.SetPosition(0);
    char buffer[16];
    EXPECT_STREQ(stream.ReadString(buffer, sizeof buffer), "line\n");
    EXPECT_TRUE(stream.Flush());
    EXPECT_EQ(stream.GetState(), FbxStreamBase::kEmptied);
    EXPECT_EQ(stream.Read(buffer, 1), 0);
}

}  // namespace
}  // namespace fbxkit
