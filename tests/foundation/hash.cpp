#include "fbxkit/foundation/hash.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <vector>

namespace fbxkit {
namespace {

/// How many of the hashes share a place in a table of this size at most.
std::size_t CountLargestBucket(const std::vector<std::uint64_t>& hashes, std::size_t tableSize) {
    std::vector<std::size_t> counts(tableSize);
    for (const std::uint64_t hash : hashes) ++counts[hash % tableSize];
    return std::ranges::max(counts);
}

TEST(Hash, SpreadsNumbersThatAFileChooses) {
    constexpr std::size_t kTableSize = 10007;
    const struct {
        const char* name;
        std::function<std::uint64_t(std::uint64_t)> hash;
    } cases[] = {
        {"multiples of the table's size",
         [&](std::uint64_t i) { return Hash<std::int64_t>()(i * kTableSize); }},
        {"highest bits", [](std::uint64_t i) { return FbxHashNumber(i << 48); }},
        {"pairs", [](std::uint64_t i) { return FbxHashNumber(i << 48, FbxHashNumber(i)); }},
    };
    for (const auto& c : cases) {
        std::vector<std::uint64_t> hashes;
        for (std::uint64_t i = 0; i < kTableSize; ++i) hashes.push_back(c.hash(i));
        EXPECT_LT(CountLargestBucket(hashes, kTableSize), 20) << c.name;
    }
}

// Each sign flips the highest bit of a number. With a plain product that would flip only few bits of the
// hash, and the next number could flip them back.
TEST(Hash, TellsNumbersFromThoseWithFlippedBits) {
    const std::uint64_t number = 0x3ff8000000000000, high = std::uint64_t{1} << 63;
    const std::uint64_t plain = FbxHashNumber(7, FbxHashNumber(number));
    for (const std::uint64_t back : {high, high | high >> 32, high >> 32})
        EXPECT_NE(FbxHashNumber(7 ^ back, FbxHashNumber(number ^ high)), plain);
}

}  // namespace
}  // namespace fbxkit
