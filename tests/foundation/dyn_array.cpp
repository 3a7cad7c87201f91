#include "fbxkit/foundation/dyn_array.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/foundation/utf8_string.h"
#include "tests/support/failing_allocator.h"

namespace fbxkit {
namespace {

using testing::ElementsAre;

TEST(DynArray, InsertsWhereItCan) {
    FbxDynArray<int> array{1, 2, 3};
    EXPECT_EQ(array.InsertAt(5, 4), 3);
    EXPECT_EQ(array.InsertAt(0, 0), 0);
    EXPECT_EQ(array.InsertAt(-1, 9), -1);
    EXPECT_THAT(array, ElementsAre(0, 1, 2, 3, 4));
    array.RemoveAt(1);
    EXPECT_THAT(array, ElementsAre(0, 2, 3, 4));
    EXPECT_EQ(array.Find(3), 2);
    EXPECT_EQ(array.Find(1), -1);
}

TEST(DynArray, TakesElementsFromItself) {
    FbxDynArray<FbxUtf8String> array{"a", "b"};
    ASSERT_EQ(array.Capacity(), 2);
    array.InsertAt(0, array[1]);  // full: the block moves
    ASSERT_LT(array.ItemCount(), array.Capacity());
    array.InsertAt(0, array[1]);  // the element moves
    EXPECT_THAT(array, ElementsAre("a", "b", "a", "b"));
    array.Append(array);
    EXPECT_THAT(array, ElementsAre("a", "b", "a", "b", "a", "b", "a", "b"));
}

TEST(DynArray, GrowsByDoublingOrByOne) {
    FbxDynArray<int> array;
    std::vector<int> capacities;
    for (int i = 0; i < 5; ++i) {
        array.Append(i);
        capacities.push_back(array.Capacity());
    }
    EXPECT_THAT(capacities, ElementsAre(1, 2, 4, 4, 8));
    array.Resize(4);
    array.InsertAt(4, 4, true);
    EXPECT_EQ(array.Capacity(), 5);
}

TEST(DynArray, ResizesExactly) {
    FbxDynArray<int> array{7, 8, 9};
    EXPECT_FALSE(array.Resize(-1));
    EXPECT_TRUE(array.Resize(5));
    EXPECT_THAT(array, ElementsAre(7, 8, 9, 0, 0));
    EXPECT_EQ(array.Capacity(), 5);
    EXPECT_TRUE(array.Resize(1));
    EXPECT_EQ(array.Capacity(), 1);
    EXPECT_TRUE(array.Resize(0));
    EXPECT_EQ(array.Capacity(), 0);
}

TEST(DynArray, RefusesCountsAbove31Bits) {
    FbxDynArray<char> array{'a'};
    const std::int64_t tooMany = std::int64_t{1} << 31;
    EXPECT_THROW(array.Reserve(tooMany), std::bad_alloc);
    EXPECT_THROW(array.Resize(tooMany), std::bad_alloc);
    EXPECT_THROW(array.Append(std::span<const char>(array.data(), tooMany)), std::bad_alloc);
    EXPECT_THAT(array, ElementsAre('a'));
}

TEST(DynArray, StaysAsItWasWhenMemoryEnds) {
    FbxDynArray<int> array{1, 2};
    test::RunWithEachAllocationFailing([&] { array.InsertAt(0, 0); },
                                       [&] { EXPECT_THAT(array, ElementsAre(1, 2)); });
    EXPECT_THAT(array, ElementsAre(0, 1, 2));
}

}  // namespace
}  // namespace fbxkit
