#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <map>
#include <random>

#include "fbxkit/foundation/balanced_tree_map.h"
#include "fbxkit/foundation/sorted_maps.h"
#include "tests/support/failing_allocator.h"

namespace fbxkit {
namespace {

TEST(StringMap, FindsInAnyLetterCaseUnlessToldOtherwise) {
    FbxStringMap<int> any, exact{FbxTextCase::kExact};
    any.Add("Name", 1);
    exact.Add("Name", 1);
    std::int32_t index = 7;
    EXPECT_EQ(any.Find("NAME", &index), 1);
    EXPECT_EQ(index, 0);
    EXPECT_EQ(exact.Find("NAME", &index), 0);
    EXPECT_EQ(index, -1);
    EXPECT_EQ(exact.Find("Name"), 1);
}

TEST(StringMap, EndsKeysAtTheirFirstNulByte) {
    constexpr std::string_view kWithNul("layer\0rest", 10);
    FbxStringMap<int> map;
    for (const char* key : {"layers", "lay"}) map.Add(key, 1);
    map.Add(kWithNul, 2);
    EXPECT_EQ(map.Find("layer"), 2);
    ASSERT_TRUE(map.FindSlot(kWithNul));
    EXPECT_EQ(*map.FindSlot(kWithNul), 2);
}

TEST(StringMap, ReadsByIndexInKeyOrder) {
    FbxStringMap<int> map;
    EXPECT_EQ(map.Find("x"), 0);
    for (const char* key : {"b", "C", "a", "c"}) map.Add(key, key[0]);
    std::vector<FbxUtf8String> keys;
    for (const auto& [key, value] : map) keys.push_back(key);
    EXPECT_THAT(keys, testing::ElementsAre("a", "b", "c", "C")) << "of equal keys the newest comes first";

    FbxUtf8String key = "untouched";
    EXPECT_EQ(map.GetAt(-1, &key), 0);
    EXPECT_EQ(map.GetAt(4, &key), 0);
    EXPECT_EQ(key, "untouched");
    EXPECT_EQ(map.GetAt(1, &key), 'b');
    EXPECT_EQ(key, "b");
    map.ValueSlotAt(1) = 5;
    map.Remove(0);
    EXPECT_EQ(map.GetAt(0), 5);
    const FbxStringMap<int> taken = std::move(map);
    EXPECT_EQ(taken.GetCount(), 3);
    EXPECT_EQ(map.Find("a"), 0) << "a map that was moved away is empty";
    map.Add("a", 1);
    map.Clear();
    EXPECT_EQ(map.GetCount(), 0);
    EXPECT_EQ(map.begin(), map.end());
}

TEST(PointerMap, AgreesWithStandardMapAtAnySize) {
    std::mt19937 random(1);
    FbxPointerMap<int, int> map;
    std::multimap<int, int> expected;
    const auto add = [&](int key) {
        map.Add(key, key * 2);
        expected.emplace(key, key * 2);
    };
    const auto compare = [&] {
        ASSERT_EQ(map.GetCount(), static_cast<int>(expected.size()));
        int index = 0;
        auto entry = map.begin();
        for (const auto& [key, value] : expected) {
            ASSERT_EQ(entry->key, key);
            ASSERT_EQ(entry->value, value);
            ASSERT_EQ(map.KeyAt(index++), key);
            ++entry;
        }
        for (int key = -510; key < 510; ++key) {
            std::int32_t at = 0;
            ASSERT_EQ(map.Find(key, &at), expected.contains(key) ? key * 2 : 0);
            const auto first = expected.lower_bound(key);
            ASSERT_EQ(at, expected.contains(key) ? std::distance(expected.begin(), first) : -1);
        }
    };
    for (int i = 0; i < 3000; ++i) add(static_cast<int>(random() % 1000) - 500);
    compare();
    for (int i = 0; i < 1500; ++i) add(500 + i);  // in order, behind everything
    compare();
    while (!expected.empty()) {
        const int index = static_cast<int>(random() % expected.size());
        map.Remove(index);
        expected.erase(std::next(expected.begin(), index));
        if (expected.size() % 1000 == 0) compare();
    }
}

TEST(PointerMap, StaysAsItWasWhenMemoryEnds) {
    FbxPointerMap<int, int> map;
    for (int i = 0; i < 512; ++i) map.Add(i, i);  // a full block, to be split
    test::RunWithEachAllocationFailing([&] { map.Add(100, 0); },
                                       [&] {
                                           ASSERT_EQ(map.GetCount(), 512);
                                           int expected = 0;
                                           for (const auto& entry : map) ASSERT_EQ(entry.value, expected++);
                                       });
    EXPECT_EQ(map.GetCount(), 513);
}

TEST(BalancedTreeMap, KeepsTheFirstValueOfAKey) {
    FbxBalancedTreeMap<FbxUtf8String, int> map;
    EXPECT_TRUE(map.InsertUnique("b", 1));
    EXPECT_FALSE(map.InsertUnique("b", 2));
    map.FindOrInsert("B") += 3;
    EXPECT_EQ(map.GetCount(), 2);
    EXPECT_EQ(*map.Find("b"), 1);
    EXPECT_EQ(map.begin()->first, "B");
    EXPECT_EQ(map.Find(std::string_view("c")), nullptr);
    EXPECT_TRUE(map.RemoveKey("b"));
    EXPECT_FALSE(map.RemoveKey("b"));
    EXPECT_EQ(map.GetCount(), 1);
}

}  // namespace
}  // namespace fbxkit
