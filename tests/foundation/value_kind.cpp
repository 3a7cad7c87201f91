#include "fbxkit/foundation/value_kind.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "fbxkit/foundation/time_value.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/mathematics/matrix4.h"

namespace fbxkit {
namespace {

constexpr FbxTypeCode kAllKinds[] = {
    FbxTypeCode::kByte,     FbxTypeCode::kUByte,    FbxTypeCode::kShort,      FbxTypeCode::kUShort,
    FbxTypeCode::kUInteger, FbxTypeCode::kLongLong, FbxTypeCode::kULongLong,  FbxTypeCode::kHalfFloat,
    FbxTypeCode::kBool,     FbxTypeCode::kInteger,  FbxTypeCode::kFloat,      FbxTypeCode::kNumber,
    FbxTypeCode::kVector2,  FbxTypeCode::kVector,   FbxTypeCode::kVector4,    FbxTypeCode::kMatrix,
    FbxTypeCode::kEnum,     FbxTypeCode::kText,     FbxTypeCode::kTime,       FbxTypeCode::kBlob,
    FbxTypeCode::kDistance, FbxTypeCode::kDateTime, FbxTypeCode::kStringList,
};

template <class T>
void ExpectStoredAs(FbxTypeCode code) {
    EXPECT_EQ(FbxTypeCodeOf<T>(), code);
    EXPECT_EQ(FbxValueTypeByteSize(code), sizeof(T));
    EXPECT_EQ(FbxGetValueTraits(code).alignment, alignof(T));
    EXPECT_EQ(FbxGetValueTraits(code).isTrivial, std::is_trivially_copyable_v<T>);
}

// A row that disagrees with its type makes every property of that type overwrite its neighbour.
TEST(ValueKind, TableMatchesTheTypes) {
    ExpectStoredAs<std::int8_t>(FbxTypeCode::kByte);
    ExpectStoredAs<std::uint16_t>(FbxTypeCode::kUShort);
    ExpectStoredAs<std::uint32_t>(FbxTypeCode::kUInteger);
    ExpectStoredAs<std::int64_t>(FbxTypeCode::kLongLong);
    ExpectStoredAs<FbxHalfValue>(FbxTypeCode::kHalfFloat);
    ExpectStoredAs<bool>(FbxTypeCode::kBool);
    ExpectStoredAs<float>(FbxTypeCode::kFloat);
    ExpectStoredAs<double>(FbxTypeCode::kNumber);
    ExpectStoredAs<FbxVec2>(FbxTypeCode::kVector2);
    ExpectStoredAs<FbxVec3>(FbxTypeCode::kVector);
    ExpectStoredAs<FbxColorValue>(FbxTypeCode::kVector4);
    ExpectStoredAs<FbxMatrix4>(FbxTypeCode::kMatrix);
    ExpectStoredAs<FbxTimeMode>(FbxTypeCode::kEnum);
    ExpectStoredAs<FbxUtf8String>(FbxTypeCode::kText);
    ExpectStoredAs<FbxTimeValue>(FbxTypeCode::kTime);
    ExpectStoredAs<FbxBlobValue>(FbxTypeCode::kBlob);
    ExpectStoredAs<FbxDistanceValue>(FbxTypeCode::kDistance);
    ExpectStoredAs<FbxDateTimeValue>(FbxTypeCode::kDateTime);
    EXPECT_EQ(FbxValueTypeByteSize(FbxTypeCode::kStringList), 4u);
    EXPECT_EQ(FbxValueTypeComponentCount(FbxTypeCode::kVector), 3);
}

TEST(ValueKind, EveryKindLivesInAnyBuffer) {
    for (const FbxTypeCode code : kAllKinds) {
        SCOPED_TRACE(static_cast<int>(code));
        for (const std::size_t size : {8u, 32u, 128u}) {
            alignas(8) unsigned char buffer[128], copy[128];
            void* zero = FbxValueAllocate(code);
            ASSERT_TRUE(FbxValueConstructInPlace(code, buffer, size));
            EXPECT_TRUE(FbxValueIsEqual(FbxValueInBuffer(code, buffer, size), zero, code));
            ASSERT_TRUE(FbxValueCopyInPlace(code, copy, size, zero));
            EXPECT_TRUE(FbxValueIsEqual(FbxValueInBuffer(code, copy, size), zero, code));
            EXPECT_TRUE(FbxValueDestroy(code, buffer, size));
            EXPECT_TRUE(FbxValueDestroy(code, copy, size));
            EXPECT_TRUE(FbxValueDestroy(code, zero));
        }
    }
}

TEST(ValueKind, CodesWithoutValueAreRefused) {
    alignas(8) unsigned char buffer[32] = {};
    for (const int number : {0, 24, -1, -16, -18, std::numeric_limits<int>::min()}) {
        const auto code = static_cast<FbxTypeCode>(number);
        EXPECT_EQ(FbxValueTypeByteSize(code), 0u);
        EXPECT_EQ(FbxValueAllocate(code), nullptr);
        EXPECT_FALSE(FbxValueConstructInPlace(code, buffer, sizeof buffer));
        EXPECT_FALSE(FbxValueDestroy(code, nullptr));
        EXPECT_FALSE(FbxValueIsEqual(buffer, buffer, code));
    }
}

TEST(ValueKind, EqualityFollowsTheKind) {
    const float nan = std::nanf("");
    EXPECT_FALSE(FbxValueIsEqual(&nan, &nan, FbxTypeCode::kFloat));
    const void* reference = &nan;
    EXPECT_FALSE(FbxValueIsEqual(&reference, &reference, FbxTypeCode::kReference));
    const FbxVec3 plus{0.0, 1, 2}, minus{-0.0, 1, 2}, other{0.0, 1, 3};
    EXPECT_TRUE(FbxValueIsEqual(&plus, &minus, FbxTypeCode::kVector));
    EXPECT_FALSE(FbxValueIsEqual(&plus, &other, FbxTypeCode::kVector));
    const FbxUtf8String a = "one text", b = "one text";
    EXPECT_TRUE(FbxValueIsEqual(&a, &b, FbxTypeCode::kText));
}

TEST(ValueKind, ColorsStayWithinRange) {
    const FbxColorValue color(1.5, -0.2, 0.5, 2);
    EXPECT_EQ(color, FbxColorValue(1, 0, 0.5, 1));
    EXPECT_FALSE(color == FbxColorValue(1, 0, 0.50001, 1));
}

TEST(ValueKind, HalfConversion) {
    const struct {
        float value;
        int bits;
    } cases[] = {{1.0f, 0x3C00},      {-2.0f, 0xC000},  {65535.0f, 0x7BFF}, {70000.0f, 0x7C00},
                 {-INFINITY, 0xFC00}, {NAN, 0x7FFF},    {0x1p-15f, 0x0200}, {0x1p-24f, 0x0001},
                 {0x1p-25f, 0x0000},  {1e-20f, 0x0000}, {-0.0f, 0x8000},    {0x1.ffcp-1f, 0x3BFF}};
    for (const auto& [value, bits] : cases) EXPECT_EQ(FbxHalfValue(value).GetBits(), bits) << value;

    // Widening is exact, so every half survives the way there and back.
    for (std::uint32_t bits = 0; bits < 0x10000; ++bits) {
        const auto half = FbxHalfValue::FromBits(static_cast<std::uint16_t>(bits));
        if (std::isnan(half.ToFloat())) continue;
        ASSERT_EQ(FbxHalfValue(half.ToFloat()).GetBits(), bits);
    }
    EXPECT_EQ(FbxHalfValue::FromBits(0x0001).ToFloat(), 0x1p-24f);
}

TEST(ValueKind, BlobSharesUntilWritten) {
    FbxBlobValue blob("bytes", 5);
    const FbxBlobValue second = blob;
    FbxBlobValue third = blob;
    EXPECT_EQ(blob.GetShareCount(), 3);
    static_cast<char*>(third.GetWritable())[0] = 'B';
    EXPECT_EQ(blob.GetShareCount(), 2);
    EXPECT_TRUE(blob.IsEqual(FbxBlobValue("bytes", 5)));
    EXPECT_TRUE(third.IsEqual(FbxBlobValue("Bytes", 5)));

    const FbxBlobValue& self = blob;
    blob = self;
    blob.Assign(blob.GetBytes(), blob.GetSize());
    EXPECT_TRUE(blob.IsEqual(second));
    blob.Assign(nullptr, -1);
    EXPECT_EQ(blob.GetBytes(), nullptr);
}

TEST(ValueKind, DateTimeText) {
    FbxDateTimeValue date;
    EXPECT_TRUE(date.ToText().IsEmpty());
    ASSERT_TRUE(date.FromText("7/3/2019 14:5:9.042"));
    EXPECT_EQ(date.ToText(), "07/03/2019 14:05:09.042");
    const FbxDateTimeValue before = date;
    for (const char* text :
         {"32/12/2020 23:59:59.999", "1/1/2020 0:0:0", "1/1/2020 24:0:0.0", "-1/1/2020 0:0:0.0",
          "257/1/2020 0:0:0.0", "", static_cast<const char*>(nullptr)}) {
        EXPECT_FALSE(date.FromText(text)) << (text ? text : "null");
        EXPECT_EQ(date, before);
    }
}

TEST(ValueKind, DistanceUnits) {
    const FbxDistanceValue inch(2.54f, "Centimetres");
    EXPECT_FLOAT_EQ(inch.GetValueInInches(), 1.0f);
    EXPECT_FLOAT_EQ(FbxDistanceValue(2, "FEET").GetValueInUnit(FbxUnitScale::Inch), 24.0f);
    EXPECT_EQ(FbxDistanceValue(1, "\"").GetUnitName(), "in");
    for (const char* unknown : {"parsec", "", static_cast<const char*>(nullptr)})
        EXPECT_EQ(FbxParseUnitName(unknown).scaleFactor, 1.0);
    EXPECT_FALSE(inch.IsEqual(FbxDistanceValue(2.54f, "mm")));
}

TEST(ValueKind, AxisLetters) {
    const std::string_view letters = "xyzXYZaw";
    const int codes[] = {1, 2, 3, -1, -2, -3, 0, 0};
    for (std::size_t i = 0; i < letters.size(); ++i) EXPECT_EQ(FbxAxisLetterToCode(letters[i]), codes[i]);
}

}  // namespace
}  // namespace fbxkit
