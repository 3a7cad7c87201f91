#include <gtest/gtest.h>

#include <limits>
#include <random>
#include <string>

#include "fbxkit/foundation/buffered_file.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit {
namespace {

constexpr std::int64_t kCache = FbxBufferedFile::kSmallestCache;

/// No two neighbouring blocks look alike, so a wrong position shows.
std::string MakeContent(std::int64_t size) {
    std::string content;
    for (int number = 0; std::ssize(content) < size; ++number) content += std::to_string(number) + ' ';
    content.resize(size);
    return content;
}

TEST(BufferedFile, ReadsWhatAPlainFileHolds) {
    const TemporaryFolder temporary;
    const std::string content = MakeContent(5 * kCache / 2);
    FbxBufferedFile file;
    ASSERT_TRUE(file.OpenPath(temporary.Write("data", content), kFileUpdate));
    EXPECT_EQ(file.GetMode(), kFileRead);
    EXPECT_EQ(file.GetSize(), std::ssize(content));

    std::mt19937 random(1);
    std::string buffer(content.size(), '\0');
    std::int64_t position = 0;
    for (int step = 0; step < 2000; ++step) {
        if (random() % 3 == 0) {
            const std::int64_t target = random() % content.size();
            switch (random() % 3) {
                case 0:
                    file.Seek(target, kSeekBegin);
                    break;
                case 1:
                    file.Seek(target - position, kSeekCurrent);
                    break;
                case 2:
                    file.Seek(target - std::ssize(content), kSeekEnd);
                    break;
            }
            position = target;
        }
        const std::int64_t size = random() % (random() % 8 == 0 ? 2 * kCache : 1000);
        const std::int64_t expected = std::min(size, std::ssize(content) - position);
        ASSERT_EQ(file.Read(buffer.data(), size), expected) << "step " << step;
        ASSERT_EQ(content.compare(position, expected, buffer, 0, expected), 0) << "step " << step;
        position += expected;
        ASSERT_EQ(file.GetPosition(), position);
    }
    file.Seek(-1);
    file.Seek(std::numeric_limits<std::int64_t>::max(), kSeekCurrent);
    EXPECT_EQ(file.GetPosition(), position) << "a refused seek moves nothing";
}

TEST(BufferedFile, CutsLinesAcrossTheEdgeOfTheCache) {
    const TemporaryFolder temporary;
    // The line end stands before, on and behind the edge, and at the end of the file.
    for (const std::int64_t length : {kCache - 3, kCache - 2, kCache - 1, kCache}) {
        for (const std::string ending : {"\r\n", "\r", "\n"}) {
            const std::string first = std::string(length, 'x') + ending;
            FbxBufferedFile file;
            ASSERT_TRUE(file.OpenPath(temporary.Write("text", first + "token  last"), kFileRead));
            std::string buffer(2 * kCache, '\0');
            ASSERT_TRUE(file.ReadToken(buffer.data(), buffer.size()));
            EXPECT_EQ(buffer.c_str(), first);
            EXPECT_EQ(file.GetPosition(), std::ssize(first));
            EXPECT_STREQ(file.ReadToken(buffer.data(), buffer.size(), true), "token");
            EXPECT_FALSE(file.IsEndOfFile());
            EXPECT_STREQ(file.ReadToken(buffer.data(), buffer.size()), "  last");
            EXPECT_EQ(file.ReadToken(buffer.data(), buffer.size()), nullptr);
            EXPECT_TRUE(file.IsEndOfFile());
        }
    }
}

TEST(BufferedFile, WritesWithSeeks) {
    const TemporaryFolder temporary;
    std::string expected = MakeContent(3 * kCache);
    FbxBufferedFile file;
    ASSERT_TRUE(file.OpenPath(temporary.Path("data"), kFileReplace));
    EXPECT_EQ(file.Write(expected.data(), 1000), 1000);
    EXPECT_EQ(file.Write(expected.data() + 1000, 2 * kCache), 2 * kCache);
    EXPECT_EQ(file.Write(expected.data() + 1000 + 2 * kCache, kCache - 1000), kCache - 1000);
    for (const std::int64_t position : {std::int64_t{0}, kCache, 3 * kCache - 20}) {
        file.Seek(position);
        EXPECT_TRUE(file.Print("<%d>", 42));
        expected.replace(position, 4, "<42>");
    }
    EXPECT_EQ(file.GetPosition(), 3 * kCache - 16);
    EXPECT_EQ(file.GetSize(), 3 * kCache);
    EXPECT_TRUE(file.Close());
    EXPECT_TRUE(temporary.Read("data") == expected);
}

TEST(BufferedFile, OpensInOneDirectionWithinTheLimits) {
    const TemporaryFolder temporary;
    const std::string path = temporary.Write("data", "abc");
    FbxBufferedFile file;
    EXPECT_FALSE(file.OpenPath(path, kFileAppend));
    EXPECT_FALSE(file.OpenPath(path, kFileClosed));
    EXPECT_FALSE(file.OpenPath(temporary.Path("missing"), kFileRead));
    file.SetCacheSize(100000000);
    EXPECT_EQ(file.GetCacheSize(), FbxBufferedFile::kLargestCache);

    ASSERT_TRUE(file.OpenPath(path, kFileRead));
    char c = 0;
    EXPECT_EQ(file.Write("x", 1), 0);
    EXPECT_EQ(file.Read(&c, 1), 1);
    ASSERT_TRUE(file.OpenPath(file.GetPath(), kFileRead)) << "opens again what it has open";
    EXPECT_EQ(file.GetPath(), path);
    EXPECT_TRUE(file.Close());
    EXPECT_FALSE(file.IsOpen());
    EXPECT_EQ(file.Read(&c, 1), 0) << "a closed file has nothing to read";
    EXPECT_EQ(file.GetSize(), 0);
}

#ifdef __linux__
TEST(BufferedFile, SaysWhenTheDiskIsFull) {
    const std::string content = MakeContent(2 * kCache);
    FbxBufferedFile file;
    ASSERT_TRUE(file.OpenPath("/dev/full", kFileWrite));
    EXPECT_LT(file.Write(content.data(), content.size()), std::ssize(content));
    EXPECT_FALSE(file.Close());

    ASSERT_TRUE(file.OpenPath("/dev/full", kFileWrite));
    EXPECT_EQ(file.Write("x", 1), 1);
    EXPECT_FALSE(file.Close()) << "the byte was still in the cache";
}
#endif

}  // namespace
}  // namespace fbxkit
