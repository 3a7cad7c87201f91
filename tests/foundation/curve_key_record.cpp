#include <gtest/gtest.h>

#include <cmath>

#include "fbxkit/foundation/curve_key_record.h"

namespace fbxkit {
namespace {

std::int16_t WeightOf(const FbxAnimCurveKeyRecord& key, int side) {
    return static_cast<std::int16_t>(key.GetDataWords()[2] >> (16 * side));
}

TEST(CurveKeyRecord, NumbersAreKeptIn16Bits) {
    FbxAnimCurveKeyRecord key;
    EXPECT_EQ(key.GetFlags(), 0x2108u);
    EXPECT_FLOAT_EQ(key.GetDataFloat(kKeyRightWeight), 3333 / 9999.0f);
    key.SetDataFloat(kKeyRightWeight, 1.5f);
    key.SetDataFloat(kKeyNextLeftWeight, 0);
    EXPECT_EQ(key.GetDataWords()[2], 0x0001'0000u | 9899);
    key.SetDataFloat(kKeyRightVelocity, 4.0f);  // beyond 16 bits
    key.SetDataFloat(kKeyNextLeftVelocity, NAN);
    EXPECT_EQ(key.GetDataWords()[3], 0x7fffu);
    key.SetDataFloat(kKeyNextLeftVelocity, -2.0f);
    EXPECT_FLOAT_EQ(key.GetDataFloat(kKeyNextLeftVelocity), -2.0f);
}

TEST(CurveKeyRecord, SmallWeightsMoveIntoTheSlope) {
    FbxAnimCurveKeyRecord key;
    key.SetDataFloat(kKeyNextLeftSlope, 2.0f);
    key.SetTangentWeight(kKeyNextLeftWeight, 0.005);
    EXPECT_EQ(WeightOf(key, 1), 49);
    EXPECT_FLOAT_EQ(key.GetDataFloat(kKeyNextLeftSlope), 2.0f * 0.005f * 9999 / 49);
}

TEST(CurveKeyRecord, TCBNumbersAreFloats) {
    FbxAnimCurveKeyRecord key;
    key.SetTCB(FbxTimeValue(5), 1.0f, 0.1f, 0.2f, 0.3f);
    key.SetTangentWeight(kKeyRightWeight, 0.5);  // would overwrite the bias
    EXPECT_EQ(key.GetDataFloat(kKeyBias), 0.3f);
    key.SetDataFloat(kKeyBias, 0.25f);
    EXPECT_EQ(key.GetDataFloat(kKeyBias), 0.25f);
    EXPECT_EQ(key.GetDataFloat(kKeyNextLeftVelocity), 0.0f);
}

TEST(CurveKeyRecord, BecomingCubicResetsWeights) {
    FbxAnimCurveKeyRecord key;
    key.SetTangentWeight(kKeyRightWeight, 0.5);
    key.SetTangentWeightMode(kKeyWeightedRight);
    key.SetInterpolation(kKeyLinear);
    EXPECT_EQ(WeightOf(key, 0), 4999);
    key.SetInterpolation(kKeyCubic);
    EXPECT_EQ(WeightOf(key, 0), 3333);
    EXPECT_EQ(key.GetTangentWeightMode(), 0u);
}

TEST(CurveKeyRecord, SetKeepsVelocityFlagsOfCubicKeysOnly) {
    for (const std::uint32_t interpolation : {kKeyLinear, kKeyCubic}) {
        FbxAnimCurveKeyRecord key;
        key.SetInterpolation(interpolation);
        key.SetFlags(key.GetFlags() | kKeyVelocityRight | kKeySelectLeft | kKeyTangentBreak);
        key.Set(FbxTimeValue(1), 2.0f);
        const std::uint32_t velocity = interpolation == kKeyCubic ? kKeyVelocityRight : 0u;
        EXPECT_EQ(key.GetFlags(), 0x2108u | kKeySelectLeft | velocity);
        EXPECT_EQ(key.GetTangentMode(false), 0x100u);
        EXPECT_EQ(key.GetTangentMode(true), 0x2100u);
    }
}

}  // namespace
}  // namespace fbxkit
