// Files before version 7 have no arrays, only long lists of values.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/fbx_fields/opened_file.h"

namespace fbxkit::test {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

const FbxWriteOptions kEncodings[] = {{.name = "binary", .version = 6100},
                                      {.name = "big-endian", .version = 6100, .isBigEndian = true},
                                      {.name = "ASCII", .version = 6100, .isAscii = true}};

TEST(ValueLists, ReadAsArrays) {
    for (const FbxWriteOptions& options : kEncodings) {
        SCOPED_TRACE(options.name);
        OpenedFile file({{"Points", {1.5, 2, 3.0, 4.0, 5.5, 6.25, 7.0}},
                         {"Corners", {0, 1, -3}},
                         {"Nothing"},
                         {"Flags", {0, 1, 2}}},
                        options);
        std::vector<FbxVec4> points;
        EXPECT_TRUE(file->ReadPointsField("Points", points));
        ASSERT_EQ(points.size(), 2U) << "what makes no whole point is left out";
        EXPECT_EQ(points[1].y, 5.5);
        EXPECT_EQ(points[1].w, 0);
        EXPECT_THAT(file->ReadArrayField<std::int32_t>("Corners"), ElementsAre(0, 1, -3));
        EXPECT_THAT(file->ReadArrayField<double>("Nothing"), IsEmpty());
        EXPECT_THAT(file->ReadArrayField<bool>("Flags"), ElementsAre(false, true, true));
    }
}

TEST(ValueLists, AreOnlyArraysBeforeVersion7) {
    OpenedFile file({{"Corners", {0, 1, -3}}}, {});
    EXPECT_THAT(file->ReadArrayField<std::int32_t>("Corners"), IsEmpty());
}

/// Long lists are read many numbers at a time, which must give the same as one by one.
TEST(ValueLists, MayHoldAnythingBetweenNumbers) {
    const char* const kOddities[] = {
        ",",         "\n\t\t,",    ",,,",   ", ",       " ",   ",1e-7,",           ",-1.#IND,", "\r\n,",
        "\n;5,6\n,", ",\"7, 8\",", ",7 8,", ",+.5E+2,", ",x,", ", {\n A: 1,2\n},", ",7\t,8 ,",
    };
    for (const std::string oddity : kOddities) {
        for (const int place : {5, 200, 233, 700}) {
            SCOPED_TRACE(oddity + " at " + std::to_string(place));
            std::string text = "; FBX 6.1.0 project file\nList: 0";
            for (int i = 1; i < 1000; ++i)
                text += (i == place ? oddity : ",") + std::to_string(i * 37 % 1000);
            text += "\n12 34: 5\n";
            OpenedFile file(BytesOf(text));
            ASSERT_TRUE(file->OpenField("List"));
            std::vector<double> expected;
            while (file->RemainingValueCount() != 0) expected.push_back(file->NextDouble());
            ASSERT_GE(expected.size(), 999U);
            EXPECT_EQ(expected.back(), 999 * 37 % 1000);

            file->RewindScope();
            std::vector<double> list;
            file->ReadArrayField("List", list);
            EXPECT_EQ(list, expected);
            EXPECT_EQ(file->ReadIntField("12 34"), 5);
        }
    }
}

}  // namespace
}  // namespace fbxkit::test
