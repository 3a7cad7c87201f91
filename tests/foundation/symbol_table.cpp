#include "fbxkit/foundation/symbol_table.h"

#include <gtest/gtest.h>

namespace fbxkit {
namespace {

TEST(SymbolTable, NumbersPairsOfTexts) {
    FbxSymbolTable table;
    EXPECT_EQ(table.Intern("0", "UVMapName"), 1);
    EXPECT_EQ(table.Intern("UVMapName", "0"), 2);
    EXPECT_EQ(table.Intern("0", "UVMapName"), 1);
    EXPECT_EQ(table.Intern("", ""), 3);
    EXPECT_EQ(FbxSymbolIntern("a", "b"), FbxSymbolIntern("a", "b"));
    EXPECT_NE(FbxSymbolIntern("a", "b"), FbxSymbolIntern("b", "a"));
}

}  // namespace
}  // namespace fbxkit
