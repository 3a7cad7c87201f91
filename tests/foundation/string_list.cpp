#include "fbxkit/foundation/string_list.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace fbxkit {
namespace {

std::vector<FbxUtf8String> Texts(const FbxStringListT& list) {
    std::vector<FbxUtf8String> texts;
    for (const FbxStringListItem& item : list) texts.push_back(item.text);
    return texts;
}

TEST(StringList, SplitsAndJoins) {
    const struct {
        const char* joined;
        std::vector<FbxUtf8String> pieces;
        int answer;
        const char* joinedAgain;
    } cases[] = {
        {"a~b", {"a", "b"}, 1, "a~b"},
        {"a~~b", {"a", "", "b"}, 2, "a~~b"},
        {"~a", {"", "a"}, 1, "~a"},
        {"a~", {"a"}, 0, "a"},
        {"~", {""}, 0, ""},
        {"", {}, 0, ""},
    };
    for (const auto& c : cases) {
        FbxStringListT list;
        list.Append("before");
        EXPECT_EQ(list.SetFromJoined(c.joined), c.answer) << c.joined;
        EXPECT_EQ(Texts(list), c.pieces) << c.joined;
        FbxUtf8String joined = "=";
        list.GetJoined(joined);
        EXPECT_EQ(joined, FbxUtf8String("=") + c.joinedAgain);
    }

    FbxStringListT list;
    list.Append("x~y");
    list.SetFromJoined(list.GetStringAt(0));
    EXPECT_THAT(Texts(list), testing::ElementsAre("x", "y")) << "the text may come from the list";
}

TEST(StringList, EditsItems) {
    FbxStringListT list;
    EXPECT_EQ(list.InsertAt(7, "b", 2), 0);
    EXPECT_EQ(list.InsertAt(0, "a", 1), 0);
    EXPECT_EQ(list.InsertAt(-1, "x"), -1);
    EXPECT_EQ(list.InsertAt(2, nullptr), 2);
    EXPECT_TRUE(list.SetStringAt(1, "B"));
    EXPECT_FALSE(list.SetStringAt(-1, "x"));
    EXPECT_FALSE(list.SetStringAt(3, "x"));
    EXPECT_THAT(Texts(list), testing::ElementsAre("a", "B", ""));
    EXPECT_EQ(list.GetReferenceAt(1), 2u);
    EXPECT_EQ(list.FindText("B"), 1);
    EXPECT_EQ(list.FindText("b"), -1);
    EXPECT_EQ(list.FindText(nullptr), 2);

    const FbxStringListT copy = list;
    list.RemoveAt(0);
    EXPECT_THAT(Texts(list), testing::ElementsAre("B", ""));
    EXPECT_EQ(copy.GetCount(), 3);
}

}  // namespace
}  // namespace fbxkit
