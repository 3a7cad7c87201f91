#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstring>

#include "fbxkit/fileio/fbx/fields/base64.h"
#include "fbxkit/fileio/fbx/fields/cipher_stream.h"
#include "fbxkit/fileio/fbx/fields/scope.h"
#include "tests/fbx_fields/opened_file.h"

namespace fbxkit::test {
namespace {

using Block = std::array<std::byte, 16>;

std::string TextOf(std::span<const std::byte> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

TEST(MemoryStream, ReadsInPlaceAndGrowsOnWriting) {
    const std::vector<std::byte> bytes = BytesOf("one\ntwo three");
    FbxMemoryStream stream;
    EXPECT_FALSE(stream.Open({}));
    ASSERT_TRUE(stream.Open(bytes));
    char text[20];
    EXPECT_STREQ(stream.ReadToken(text, sizeof text), "one\n");
    EXPECT_STREQ(stream.ReadToken(text, sizeof text, true), "two");
    EXPECT_EQ(stream.ReadToken(text, 1), nullptr);
    for (const auto& [offset, origin, position] :
         {std::tuple(-1, kSeekBegin, 13), {5, kSeekEnd, 13}, {-3, kSeekCurrent, 10}, {4, kSeekBegin, 4}}) {
        stream.Seek(offset, origin);
        EXPECT_EQ(stream.GetPosition(), position);
    }
    EXPECT_EQ(stream.Write("2nd line is long", 16), 16);
    EXPECT_EQ(stream.GetSize(), 20);
    EXPECT_EQ(TextOf(bytes), "one\ntwo three") << "the caller's bytes stay";
    EXPECT_EQ(TextOf(stream.TakeContent()), "one\n2nd line is long");
    EXPECT_FALSE(stream.IsOpen());
}

TEST(BlockCipher, KnownAnswers) {
    // The first of the published cipher's own table: each result is the next text, and
    // each text the key after that.
    constexpr const char* kResults[] = {"9F589F5CF6122C32B6BFEC2F2AE8C35A",
                                        "D491DB16E7B1C39E86CB086B789F5419",
                                        "019F9809DE1711858FAAC3A3BA20FBC3"};
    Block key = {}, text = {};
    for (const char* const expected : kResults) {
        const FbxBlockCipher cipher(key, FbxBlockCipher::WordOrder::Published);
        key = text;
        cipher.Encrypt(text);
        std::string digits;
        for (const std::byte byte : text) {
            constexpr char kDigits[] = "0123456789ABCDEF";
            digits += {kDigits[std::to_integer<int>(byte) >> 4], kDigits[std::to_integer<int>(byte) & 15]};
        }
        EXPECT_EQ(digits, expected);
    }
}

TEST(CipherStream, WritesAndReadsAnyPiece) {
    const std::vector<std::byte> start = BytesOf("plain");
    FbxMemoryStream memory;
    memory.Open(start);
    constexpr std::int64_t kBase = 5;
    Block key = {};
    key[3] = std::byte{9};
    FbxCipherStream stream(memory, kBase, key);

    std::string expected(200, '\0');
    for (std::size_t i = 0; i < expected.size(); ++i) expected[i] = static_cast<char>('a' + i % 26);
    expected[60] = '\n';
    EXPECT_EQ(stream.Write(expected.data(), 200), 200);
    stream.Seek(kBase + 34);  // inside a block, whose other bytes stay
    EXPECT_EQ(stream.Write("XYZ", 3), 3);
    expected.replace(34, 3, "XYZ");

    char buffer[300];
    for (const auto& [offset, count] : {std::pair(0, 200), {15, 1}, {16, 1}, {17, 30}, {32, 16}, {190, 10}}) {
        stream.Seek(kBase + offset);
        EXPECT_EQ(stream.Read(buffer, count), count);
        EXPECT_EQ(std::string_view(buffer, static_cast<std::size_t>(count)),
                  expected.substr(static_cast<std::size_t>(offset), static_cast<std::size_t>(count)));
    }
    stream.Seek(kBase + 50);
    EXPECT_STREQ(stream.ReadToken(buffer, sizeof buffer), expected.substr(50, 11).c_str());
    stream.Seek(0);
    EXPECT_EQ(stream.Read(buffer, 3), 0) << "before the encrypted part";
    stream.Seek(kBase + 208);
    EXPECT_EQ(stream.Read(buffer, 3), 0) << "behind it";
    EXPECT_EQ(TextOf(memory.TakeContent()).substr(0, 5), "plain");
}

TEST(Base64, RoundTripsAndRefusals) {
    for (const auto& [plain, encoded] : {std::pair("", ""),
                                         {"f", "Zg=="},
                                         {"fo", "Zm8="},
                                         {"foo", "Zm9v"},
                                         {"foobar\xFF\xFE", "Zm9vYmFy//4="}}) {
        FbxUtf8String text = "old";
        FbxBase64EncodeToString(BytesOf(plain), text);
        EXPECT_EQ(text, encoded);
        std::array<std::byte, 20> bytes;
        const std::int64_t size = FbxBase64Decode(encoded, bytes);
        ASSERT_GE(size, 0);
        EXPECT_EQ(TextOf(std::span(bytes).first(static_cast<std::size_t>(size))), plain);
    }
    std::array<std::byte, 3> bytes;
    for (const char* const text : {"Zm9vY", "Zm-v", "Zm9vZm9v"})
        EXPECT_EQ(FbxBase64Decode(text, bytes), -1) << text;
}

std::string Dump(FbxFieldSource& source, const FbxFieldScope& scope) {
    std::string text;
    FbxFieldScope reader = scope;
    while (reader.OpenNextInFile()) {
        text += reader.GetName();
        while (reader.GetValues().GetRemaining() != 0) {
            text += ' ' + std::string(reader.GetValues().Next().AsString(source.arena));
        }
        if (const FbxFieldRange block = reader.GetBlock(); block.begin != 0) {
            FbxFieldScope inner;
            EXPECT_TRUE(inner.Parse(source, block, scope));
            text += " {" + Dump(source, inner) + "}";
        }
        text += ";";
    }
    return text;
}

TEST(FieldScope, LargeBlocksReadTheSameInPieces) {
    const std::vector<std::byte> bytes = WriteFbxFile(
        {{"A", {"1"}, {{"B", {"2"}, {{"C", {"a longer text"}}, {"D"}}}, {"E", {"3"}}}}, {"F", {"4"}}},
        {.hasTrailer = false});
    FbxFieldSource source;
    ASSERT_TRUE(source.stream.OpenMemory(bytes));
    for (const std::int64_t largest : {1'000'000, 100, 40, 0}) {
        source.largestLoad = largest;
        FbxFieldScope top;
        ASSERT_TRUE(top.Parse(source, {27, source.stream.GetSize()}, FbxFieldScope()));
        const std::string text = Dump(source, top);
        EXPECT_TRUE(text.ends_with("A 1 {B 2 {C a longer text;D;};E 3;};F 4;")) << largest << text;
    }
}

}  // namespace
}  // namespace fbxkit::test
