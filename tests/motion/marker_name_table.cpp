#include "fbxkit/fileio/motion/markers/marker_name_table.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace fbxkit {
namespace {

TEST(MarkerNameTable, NumbersNamesThatAreTaken) {
    using Names = std::vector<std::string>;
    struct Case {
        Names names, unique;
    };
    for (const auto& [names, unique] : std::vector<Case>{
             {{"A", "A", "A"}, {"A", "A 1", "A 2"}},
             {{"M1", "M1", "M2", "M1"}, {"M1", "M2", "M3", "M4"}},
             {{"M007", "M007"}, {"M007", "M8"}},
             {{" Head ", "Head"}, {"Head", "Head 1"}},
             {{"ABC", "abc"}, {"ABC", "abc"}},
             {{"  ", "", ""}, {"Default", "", ""}},
             {{"a.mp4", "a.mp4", "a.mp42", "a.mp42"}, {"a.mp4", "a.mp4 1", "a.mp42", "a.mp43"}},
             {{"9", "9"}, {"9", "10"}},
             {{"M9999999999999999999", "M9999999999999999999"},
              {"M9999999999999999999", "M9999999999999999999 1"}},
         }) {
        FbxMarkerNameTable table;
        Names made;
        for (const std::string& name : names) made.emplace_back(table.AddUnique(name, 0));
        EXPECT_EQ(made, unique);
    }
}

TEST(MarkerNameTable, FindsAndRemovesNames) {
    FbxMarkerNameTable table;
    for (const std::int64_t key : {7, 8, 9}) table.AddUnique("A", key);
    EXPECT_EQ(table.FindName(8), "A 1");
    EXPECT_EQ(*table.FindKey("A 2"), 9);
    EXPECT_TRUE(table.Remove("A 1"));
    EXPECT_FALSE(table.Remove("A 1"));
    EXPECT_EQ(table.FindName(8), "");
    EXPECT_EQ(table.AddUnique("A", 5), "A 1");
    EXPECT_EQ(table.AddUnique("A", 6), "A 3");
    table.Clear();
    EXPECT_EQ(table.FindKey("A"), nullptr);
    EXPECT_EQ(table.AddUnique("A", 5), "A");
}

/// Trying all numbers each time would take minutes.
TEST(MarkerNameTable, StaysFastWithManyEqualNames) {
    constexpr int kCount = 200'000;
    FbxMarkerNameTable table;
    for (int i = 0; i < kCount; ++i) table.AddUnique("A", i);
    EXPECT_EQ(table.AddUnique("A 1", kCount), "A " + std::to_string(kCount));
}

}  // namespace
}  // namespace fbxkit
