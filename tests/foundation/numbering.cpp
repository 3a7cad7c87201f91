#include "fbxkit/foundation/numbering.h"

#include <gtest/gtest.h>

#include <vector>

namespace fbxkit {
namespace {

const std::vector<std::int32_t> kValues = {7, 7, 3, 7, 9, 3, 0};
const std::vector<std::int32_t> kNumbers = {0, 0, 1, 0, 2, 1, 3};
const Vector<std::int32_t> kDistinct = {7, 3, 9, 0};

template <class Numbering>
void ExpectNumbers(Numbering& numbering) {
    for (std::size_t i = 0; i < kValues.size(); ++i) EXPECT_EQ(numbering.Add(kValues[i]), kNumbers[i]) << i;
}

TEST(Numbering, FollowsTheFirstUse) {
    FbxNumbering<std::int32_t> numbering;
    ExpectNumbers(numbering);
    EXPECT_EQ(numbering.GetValues(), kDistinct);
}

TEST(Numbering, OfIndicesStartsAgainWhenCleared) {
    FbxIndexNumbering numbering(10);
    for (int pass = 0; pass < 2; ++pass) {
        ExpectNumbers(numbering);
        EXPECT_EQ(numbering.GetIndices(), kDistinct);
        numbering.Clear();
        EXPECT_EQ(numbering.Add(9), 0);
        numbering.Clear();
    }
}

}  // namespace
}  // namespace fbxkit
