#include "fbxkit/foundation/text_lines.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace fbxkit {
namespace {

using Lines = std::vector<std::string>;

Lines LinesOf(FbxTextLines lines) {
    Lines result;
    for (std::string_view line; lines.Next(line);) result.emplace_back(line);
    return result;
}

TEST(TextLines, EndAsEachSystemWritesThem) {
    struct Case {
        std::string_view text;
        Lines lines;
    };
    for (const Case& c : {Case{"", {}}, Case{"a", {"a"}}, Case{"a\n\nb\n", {"a", "", "b"}},
                          Case{"a\r\n\r\nb\r\n", {"a", "", "b"}}, Case{"a\r\rb\r", {"a", "", "b"}},
                          Case{"a\r\r\nb\r\r\n", {"a", "b"}}, Case{"a\rb\nc\r\nd", {"a", "b", "c", "d"}},
                          Case{"\n\r", {"", ""}},
                          Case{"\xEF\xBB\xBF"
                               "a\n",
                               {"a"}}})
        EXPECT_EQ(LinesOf(FbxTextLines(c.text)), c.lines) << c.text;
}

TEST(TextLines, GoOnFromACopy) {
    for (const std::string_view text : {"one\ntwo\nthree", "one\rtwo\rthree"}) {
        FbxTextLines lines(text);
        std::string_view line;
        lines.Next(line);
        const FbxTextLines place = lines;
        EXPECT_EQ(place.GetBytesLeft(), 9u);
        EXPECT_EQ(LinesOf(lines), (Lines{"two", "three"}));
        EXPECT_EQ(LinesOf(place), (Lines{"two", "three"}));
    }
}

}  // namespace
}  // namespace fbxkit
