#include "loader/image_memory.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace fbxkit {
namespace {

TEST(ImageMemory, KeepsManySmallArraysApart) {
    constexpr std::int32_t kCount = 20'000;
    FbxMemoryImage image;
    std::vector<std::span<std::int32_t>> arrays;
    for (std::int32_t i = 0; i < kCount; ++i) {
        arrays.push_back(image.MakeUnwritten<std::int32_t>(200 + i % 100));
        std::ranges::fill(arrays.back(), i);
        EXPECT_EQ(image.MakeZeroed<double>(1)[0], 0);
    }
    for (std::int32_t i = 0; i < kCount; ++i) {
        ASSERT_EQ(std::ranges::count(arrays[i], i), std::ssize(arrays[i]));
    }
}

}  // namespace
}  // namespace fbxkit
