#include "fbxkit/fileio/collada/text_cursor.h"

#include <gtest/gtest.h>

#include <limits>

namespace fbxkit {
namespace {

constexpr double kInfinity = std::numeric_limits<double>::infinity();

TEST(ColladaText, NumbersEndWhereTheyEnd) {
    constexpr struct {
        std::string_view text;
        bool isRead;
        double value;
        std::string_view rest;
    } kCases[] = {
        {"  -2.5E-1xyz", true, -0.25, "xyz"},
        {".5", true, 0.5, ""},
        {"5. 6", true, 5, " 6"},
        {"+7", true, 7, ""},
        {"1e 2", true, 1, " 2"},
        {"1e400 3", false, kInfinity, " 3"},
        {"1e-2000", true, 0, ""},
        {". 4", false, 0, " 4"},
        {"- 4", false, 0, " 4"},
        {"nan", false, 0, "nan"},
        {"", false, 0, ""},
    };
    for (const auto& test : kCases) {
        SCOPED_TRACE(test.text);
        FbxColladaTextCursor cursor(test.text);
        double value = 9;
        EXPECT_EQ(cursor.Read(value), test.isRead);
        EXPECT_EQ(value, test.value);
        EXPECT_EQ(cursor.GetRest(), test.rest);
    }
}

TEST(ColladaText, ArraysLeaveOutSignsAndEndAtWords) {
    EXPECT_EQ(FbxColladaTextCursor("1 - 2 . 3 x 4").ReadDoubles(), (Vector<double>{1, 2, 3}));
    EXPECT_EQ(FbxColladaTextCursor("1 2 3").ReadDoubles(2), (Vector<double>{1, 2}));
    EXPECT_EQ(FbxColladaTextCursor("1 -2\n3 x 4").ReadInts(), (Vector<std::int32_t>{1, -2, 3}));
}

TEST(ColladaText, MatricesHaveTheTranslationInTheLastRow) {
    FbxTransformMatrix matrix;
    EXPECT_TRUE(FbxColladaTextCursor("1 0 0 5 0 1 0 6 0 0 1 7 0 0 0 1").ReadMatrix(matrix));
    EXPECT_TRUE(matrix.GetTranslation().IsEqual3({5, 6, 7, 0}));
    EXPECT_FALSE(FbxColladaTextCursor("2 0 0 5").ReadMatrix(matrix));
    EXPECT_TRUE(matrix.GetTranslation().IsEqual3({5, 6, 7, 0}));
}

}  // namespace
}  // namespace fbxkit
