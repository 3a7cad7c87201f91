#include "fbxkit/fileio/name_uniquifier.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace fbxkit {
namespace {

TEST(NameUniquifier, NumbersRepeatedNames) {
    FbxNameUniquifier names;
    std::vector<std::string> made;
    for (const char* text : {"FACE", "FACE", "Face", "FACE", "FACE1", "", ""})
        made.emplace_back(names.MakeUnique(text).GetText());
    EXPECT_EQ(made, (std::vector<std::string>{"FACE", "FACE1", "Face", "FACE2", "FACE1", "", "1"}));

    names.Clear();
    EXPECT_EQ(names.MakeUnique("FACE"), "FACE");
    EXPECT_LT(names.MakeUnique(std::string(1'000'000, 'a')).GetLength(), 2000U)
        << "all that have it pay for it";
}

}  // namespace
}  // namespace fbxkit
