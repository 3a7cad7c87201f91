#include "fbxkit/foundation/utf8_string.h"

#include <gtest/gtest.h>

#include <limits>
#include <string>

#include "fbxkit/foundation/allocator.h"
#include "tests/support/failing_allocator.h"

namespace fbxkit {
namespace {

constexpr const char* kLong = "a text that is longer than the smallest buffer";
const char* const kNull = nullptr;

TEST(Utf8String, IsOnePointerAndEmptyOwnsNothing) {
    static_assert(sizeof(FbxUtf8String) == sizeof(void*));
    const test::FailingAllocator failing(0);
    FbxUtf8String a, b("", 0), c(kNull), d = a, e('x', 0);
    a = "";
    a += b + c;
    EXPECT_TRUE(a.IsEmpty() && d.IsEmpty() && e.IsEmpty());
    EXPECT_STREQ(a.GetText(), "");
}

TEST(Utf8String, IsMadeFromTextsAndNumbers) {
    EXPECT_EQ(FbxUtf8String("ab\0cd", 5), "ab") << "a text ends at its first NUL";
    EXPECT_EQ(FbxUtf8String("ab\0cd", 5).GetLength(), 2u);
    EXPECT_EQ(FbxUtf8String().AssignBounded("abc", 2), "ab");
    EXPECT_EQ(FbxUtf8String('x', 3), "xxx");
    EXPECT_EQ(FbxUtf8String('x', std::size_t{1} << 31), "");
    EXPECT_EQ(FbxUtf8String(std::numeric_limits<std::int32_t>::min()), "-2147483648");
    EXPECT_EQ(FbxUtf8String(std::numeric_limits<std::uint64_t>::max()), "18446744073709551615");
    EXPECT_EQ(FbxUtf8String(-0.5), "-0.500000");
    EXPECT_EQ(FbxUtf8String().Assign(2.5f), "2.500000");
    const FbxUtf8String huge(-std::numeric_limits<double>::max());
    EXPECT_EQ(huge.GetLength(), 317u);
    EXPECT_EQ(huge.Head(5), "-1797");
}

TEST(Utf8String, AppendsPieces) {
    FbxUtf8String text = "a";
    text += "b";
    text += 'c';
    text += -12;
    text += kNull;
    const char unterminated[] = {'d', 'e'};
    text.AppendBounded(unterminated, 2).AppendBounded("", 5).AppendBounded(kNull, 5);
    EXPECT_EQ(text, "abc-12de");
    EXPECT_EQ("<" + text + '>' + 7 + std::string("!"), "<abc-12de>7!");
    EXPECT_EQ(text + kNull, text);
    EXPECT_EQ(FbxUtf8StringConcat("x", '/', text, 5u), "x/abc-12de5");
}

TEST(Utf8String, TakesTextsFromItself) {
    for (const char* start : {"abcdef", kLong}) {
        const std::string expected = start;
        FbxUtf8String text = start;
        text += text;
        EXPECT_EQ(text, expected + expected);
        text.Append(text.TextFrom(3));
        EXPECT_EQ(text, expected + expected + (expected + expected).substr(3));
        text = start;
        text = text.TextFrom(2);
        EXPECT_EQ(text, expected.substr(2));
        text = *&text;
        EXPECT_EQ(text, expected.substr(2));
        EXPECT_TRUE(text.ReplaceAll(text.TextFrom(1), text));
        EXPECT_EQ(text, expected.substr(2, 1) + expected.substr(2));
    }
}

TEST(Utf8String, KeepsItsBufferWhereItCan) {
    FbxUtf8String text = kLong;
    const char* buffer = text.GetText();
    text = FbxUtf8String('y', text.GetLength()).View();
    EXPECT_EQ(text.GetText(), buffer);
    text.Truncate(3).Truncate(10);
    EXPECT_EQ(text, "yyy");
    FbxUtf8String moved = std::move(text);
    EXPECT_EQ(moved.GetText(), buffer);
    EXPECT_TRUE(text.IsEmpty());
    text = "still usable";
    EXPECT_EQ(text, "still usable");
}

TEST(Utf8String, ReadsOutsideAsNothing) {
    const FbxUtf8String text = "abc";
    EXPECT_EQ(text.CharAt(2), 'c');
    EXPECT_EQ(text.CharAt(3), '\0');
    EXPECT_EQ(text.CharAt(-1), '\0');
    EXPECT_STREQ(text.TextFrom(1), "bc");
    EXPECT_STREQ(text.TextFrom(-1), "");
    EXPECT_STREQ(text.TextFrom(4), "");
}

TEST(Utf8String, CutsParts) {
    const FbxUtf8String text = "abcdef";
    const std::size_t negative = static_cast<std::size_t>(-1);
    EXPECT_EQ(text.Substring(2), "cdef");
    EXPECT_EQ(text.Substring(2, 100), "cdef");
    EXPECT_EQ(text.Substring(6, 1), "");
    EXPECT_EQ(text.Substring(7, 1), "");
    EXPECT_EQ(text.Substring(1, negative), "");
    EXPECT_EQ(text.Head(2), "ab");
    EXPECT_EQ(text.Head(negative), "");
    EXPECT_EQ(text.Tail(2), "ef");
    EXPECT_EQ(text.Tail(10), "abcdef");
    EXPECT_EQ(FbxUtf8String("aZ\xC3\xA4[`").ToUpper(), "AZ\xC3\xA4[`");
    EXPECT_EQ(FbxUtf8String("aZ\xC3\x84[`").ToLower(), "az\xC3\x84[`");
}

TEST(Utf8String, Trims) {
    const struct {
        const char* text;
        int mode;
        char character;
        const char* expected;
    } cases[] = {
        {"  ab \t", 0, 0, "  ab"}, {"  ab  ", 1, 0, "ab  "},  {"\r\n ab\v\f", 2, 0, "ab"},
        {"    ", 0, 0, ""},        {"--a-b-", 2, '-', "a-b"}, {" -a- ", 2, '-', " -a- "},
    };
    for (const auto& c : cases)
        EXPECT_EQ(FbxUtf8String(c.text).Trim(c.mode, c.character), c.expected) << c.text;
}

TEST(Utf8String, Finds) {
    const FbxUtf8String text = "abcabc";
    EXPECT_EQ(text.Find("bc"), 1);
    EXPECT_EQ(text.Find("bc", 2), 4);
    EXPECT_EQ(text.Find("", 3), 3);
    EXPECT_EQ(text.Find("c", 10), -1);
    EXPECT_EQ(text.FindChar('a', 1), 3);
    EXPECT_EQ(text.FindChar('\0'), 6);
    EXPECT_EQ(text.FindLastChar('b'), 4);
    EXPECT_EQ(text.FindLastChar('x'), -1);
    EXPECT_EQ(text.FindAnyOf("xcb", 2), 2);
    EXPECT_EQ(text.FindAnyOf(nullptr), -1);
}

TEST(Utf8String, SplitsIntoTokens) {
    const FbxUtf8String text = ",,a;,b,";
    EXPECT_EQ(text.CountTokens(",;"), 2);
    EXPECT_EQ(text.GetToken(0, ",;"), "a");
    EXPECT_EQ(text.GetToken(1, ",;"), "b");
    EXPECT_EQ(text.GetToken(1, ","), "b");
    EXPECT_EQ(text.GetToken(2, ",;"), "");
    EXPECT_EQ(text.GetToken(-1, ",;"), "");
    EXPECT_EQ(text.GetToken(0, ""), text);
    EXPECT_EQ(FbxUtf8String(",,").CountTokens(","), 0);
}

TEST(Utf8String, Replaces) {
    FbxUtf8String text = "aXa";
    EXPECT_TRUE(text.ReplaceAll("a", "aa"));
    EXPECT_EQ(text, "aaXaa");
    EXPECT_FALSE(text.ReplaceAll("", "b"));
    EXPECT_FALSE(text.ReplaceAll("b", "c"));

    std::size_t position = 1;
    EXPECT_TRUE(text.ReplaceFirst("a", "1234", position));
    EXPECT_EQ(text, "a1234Xaa");
    EXPECT_EQ(position, 5u);
    EXPECT_FALSE(text.ReplaceFirst("1", "", position));
    EXPECT_EQ(position, 5u);
    EXPECT_TRUE(text.ReplaceFirst("", "-", position));
    EXPECT_EQ(text, "a1234-Xaa");
}

TEST(Utf8String, ComparesUnsignedBytes) {
    const FbxUtf8String text = "ab";
    EXPECT_TRUE(text == "ab" && "ab" == text && text != "abc" && text < "abc" && "b" > text &&
                FbxUtf8String() == kNull);
    EXPECT_LT(FbxUtf8String("z"), "\x80");
    EXPECT_EQ(FbxUtf8String("\xFF").Compare("a"), 1);
    EXPECT_EQ(text.Compare("b"), -1);
    EXPECT_EQ(text.CompareNoCase("AB"), 0);
    // Letters count as small ones: "_" lies between the capitals and them.
    EXPECT_GT(FbxUtf8String("A").CompareNoCase("_"), 0);
    EXPECT_LT(FbxUtf8String("a common beginning, X").CompareNoCase("A common beginning, y"), 0);
    EXPECT_LT(FbxUtf8String("abcdefgh").CompareNoCase("ABCDEFGHI"), 0);
}

TEST(Utf8String, SurvivesFailedAllocations) {
    FbxUtf8String text = "short";
    const int failures = test::RunWithEachAllocationFailing(
        [&] {
            FbxUtf8String copy = text;
            copy += kLong;
            copy.ReplaceAll("a", kLong);
            text.Append(kLong);
        },
        [&] { EXPECT_EQ(text, "short"); });
    EXPECT_GT(failures, 3);
    EXPECT_EQ(text.GetLength(), 5 + std::string(kLong).size());
}

TEST(WideText, RoundTripsAndReplacesBrokenSequences) {
    const struct {
        const char* text;
        const char16_t* wide;
        bool isValid;
    } cases[] = {
        {"", u"", true},
        {"a\xC3\xA4\xE2\x82\xAC\xF0\x9F\x98\x80z", u"a\u00E4\u20AC\U0001F600z", true},
        {"\x80\xC0\xAF", u"\uFFFD\uFFFD\uFFFD", false},
        {"\xE2\x82", u"\uFFFD", false},                  // cut off by the end
        {"\xE2\x82z", u"\uFFFDz", false},                // cut off by the next character
        {"\xED\xA0\x80", u"\uFFFD\uFFFD\uFFFD", false},  // a surrogate
        {"\xF4\x90\x80\x80", u"\uFFFD\uFFFD\uFFFD\uFFFD", false},
    };
    for (const auto& c : cases) {
        char16_t* wide;
        std::size_t count = 0;
        FbxUtf8ToWide(c.text, wide, &count);
        EXPECT_EQ(std::u16string(wide), c.wide) << c.text;
        EXPECT_EQ(count, std::string(c.text).size() + 1);
        char* text;
        FbxWideToUtf8(wide, text);
        EXPECT_EQ(c.isValid, FbxUtf8String(text) == c.text) << c.text;
        FbxRelease(wide);
        FbxRelease(text);
    }

    const char16_t lonely[] = {0xDC00, 'a', 0xD800, 0};
    char* text;
    FbxWideToUtf8(lonely, text);
    EXPECT_STREQ(text,
                 "\xEF\xBF\xBD"
                 "a\xEF\xBF\xBD");
    FbxRelease(text);
    char16_t* wide;
    FbxUtf8ToWide(nullptr, wide);
    EXPECT_EQ(wide, nullptr);
}

TEST(WideText, OfFullCharactersBecomesUtf8) {
    const char32_t wide[] = {'a', 0xE9, 0x20AC, 0x1F600, 0xD83D, 0xDE00, 0xD83D, 'b', 0x110000, 0};
    EXPECT_EQ(FbxWideToUtf8(wide), "a\u00E9\u20AC\U0001F600\U0001F600\uFFFDb\uFFFD");
}

}  // namespace
}  // namespace fbxkit
