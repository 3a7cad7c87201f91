#include "fbxkit/foundation/value_convert.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdint>
#include <limits>

#include "fbxkit/foundation/numbers.h"
#include "fbxkit/foundation/time_value.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {
namespace {

template <class To, class From>
To Converted(const From& from, To unchanged = {}) {
    FbxValueConvertTo(unchanged, &from, FbxTypeCodeOf<From>());
    return unchanged;
}

TEST(ValueConvert, NumbersStayWithinTheTargetsRange) {
    constexpr double kInfinity = std::numeric_limits<double>::infinity();
    EXPECT_EQ(Converted<std::int32_t>(-3.9), -3);
    EXPECT_EQ(Converted<std::int32_t>(1e300), INT32_MAX);
    EXPECT_EQ(Converted<std::int64_t>(9223372036854775808.0), INT64_MAX);
    EXPECT_EQ(Converted<std::int64_t>(-kInfinity), INT64_MIN);
    EXPECT_EQ(Converted<std::uint64_t>(18446744073709551616.0), UINT64_MAX);
    EXPECT_EQ(Converted<std::uint8_t>(-1.0f), 0);
    EXPECT_EQ(Converted<std::int16_t>(std::nan("")), 0);
    EXPECT_EQ(Converted<std::int8_t>(257), 1);  // between integers the low bits count
    EXPECT_EQ(Converted<double>(FbxHalfValue(0.5f)), 0.5);
    EXPECT_TRUE(Converted<bool>(0.25));
    EXPECT_EQ(Converted<double>(FbxTimeMode::kPal), 10.0);
}

TEST(ValueConvert, Vectors) {
    const FbxVec4 four = Converted<FbxVec4>(2);
    EXPECT_TRUE(four.x == 2 && four.y == 2 && four.z == 2 && four.w == 1);
    const FbxVec4 point = Converted<FbxVec4>(FbxVec2(5, 6));
    EXPECT_TRUE(point.x == 5 && point.y == 6 && point.z == 0 && point.w == 1);
    const FbxVec3 three = Converted<FbxVec3>(FbxVec4(1, 2, 3, 4));
    EXPECT_TRUE(three.x == 1 && three.y == 2 && three.z == 3);
    EXPECT_EQ(Converted<std::int32_t>(FbxVec3{7.5, 8, 9}), 7);
}

TEST(ValueConvert, TextOfValues) {
    const double tenth = 0.1;
    EXPECT_EQ(Converted<FbxUtf8String>(tenth), "0.1");
    EXPECT_EQ(Converted<FbxUtf8String>(std::int8_t{-5}), "-5");
    EXPECT_EQ(Converted<FbxUtf8String>(true), "true");
    EXPECT_EQ(Converted<FbxUtf8String>(FbxVec3{1, 2.5, -3}), "1,2.5,-3");
    EXPECT_EQ(Converted<FbxUtf8String>(FbxBlobValue("x", 1)), "<blob>");
    EXPECT_EQ(Converted<FbxUtf8String>(FbxTimeValue(141120000)), "141120000");
    EXPECT_EQ(Converted<FbxUtf8String>(FbxDistanceValue(1.5f, "inch")), "1.5 in");
}

TEST(ValueConvert, ValuesOfText) {
    EXPECT_EQ(Converted<double>(FbxUtf8String(" -1.5e3 m")), -1500.0);
    EXPECT_EQ(Converted<std::int32_t>(FbxUtf8String("3.7")), 3);
    EXPECT_EQ(Converted<std::uint32_t>(FbxUtf8String("none")), 0u);
    EXPECT_TRUE(Converted<bool>(FbxUtf8String("true")));
    EXPECT_FALSE(Converted<bool>(FbxUtf8String("True"), true));
}

TEST(ValueConvert, RefusedPairsLeaveTheDestination) {
    const FbxBlobValue blob("x", 1);
    const FbxUtf8String text = "1,2,3";
    double number = 5;
    FbxVec3 vector{1, 2, 3};
    EXPECT_FALSE(FbxValueConvertTo(number, &blob, FbxTypeCode::kBlob));
    EXPECT_FALSE(FbxValueConvertTo(number, &blob, FbxTypeCode::kReference));
    EXPECT_FALSE(FbxValueConvertTo(number, &blob, FbxTypeCode::kNone));
    EXPECT_FALSE(FbxValueConvertTo(vector, &text, FbxTypeCode::kText));
    EXPECT_FALSE(FbxValueConvert(&number, FbxTypeCode::kReference, &number, FbxTypeCode::kReference));
    EXPECT_EQ(number, 5);
    EXPECT_EQ(vector.z, 3);
}

TEST(ValueConvert, EveryKindCopiesItself) {
    const FbxBlobValue blob("abc", 3);
    EXPECT_TRUE(Converted<FbxBlobValue>(blob).IsEqual(blob));
    EXPECT_EQ(Converted<FbxUtf8String>(FbxUtf8String("text")), "text");
    const std::int32_t index = 4;
    std::int32_t copy = 0;
    EXPECT_TRUE(FbxValueConvert(&copy, FbxTypeCode::kEnum, &index, FbxTypeCode::kStringList));
    EXPECT_EQ(copy, 4);
}

// Hosts set locales with a decimal comma; files don't follow them.
TEST(Numbers, ReadingText) {
    const struct {
        const char* text;
        double value;
        std::ptrdiff_t length;
    } reals[] = {{" +1.25x", 1.25, 6}, {"-.5", -0.5, 3}, {"1,5", 1, 1},          {"x", 0, 0},
                 {"", 0, 0},           {"--1", 0, 0},    {"1e999", INFINITY, 5}, {"-1e999", -INFINITY, 6},
                 {"1e-999", 0, 6}};
    for (const auto& [text, value, length] : reals) {
        double read = 7;
        EXPECT_EQ(FbxReadNumber(text, read) - text, length) << text;
        EXPECT_EQ(read, value) << text;
    }
    EXPECT_EQ(FbxNumberFromText<std::int32_t>("99999999999"), INT32_MAX);
    EXPECT_EQ(FbxNumberFromText<std::int32_t>("-99999999999"), INT32_MIN);
    EXPECT_EQ(FbxNumberFromText<std::int64_t>("-9223372036854775808"), INT64_MIN);
    EXPECT_EQ(FbxNumberFromText<std::uint64_t>("18446744073709551615"), UINT64_MAX);
    EXPECT_EQ(FbxNumberFromText<std::uint32_t>("-1"), UINT32_MAX);
    EXPECT_EQ(FbxNumberFromText<std::uint8_t>("257"), 1);
}

}  // namespace
}  // namespace fbxkit
