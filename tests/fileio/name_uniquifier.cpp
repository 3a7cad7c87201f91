#include "fbxkit/fileio/name_uniquifier.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace fbxkit {
namespace {

TEST(NameUniquifier, NumbersRepeatedNames) {
    FbxNameUniquifier names;
    std::vector<std::string> made;
    for (const char* text : {"FACE", "FACE", "Face", "FACE", "FACE1", "", ""}) {
        FbxObjectName name(text);
        const bool isChanged = names.MakeUnique(name);
        EXPECT_EQ(isChanged, name.GetNameAsString() != text);
        made.emplace_back(name.GetName());
    }
    EXPECT_EQ(made, (std::vector<std::string>{"FACE", "FACE1", "Face", "FACE2", "FACE1", "", "1"}));

    names.Clear();
    FbxObjectName name("FACE");
    EXPECT_FALSE(names.MakeUnique(name));
}

}  // namespace
}  // namespace fbxkit
