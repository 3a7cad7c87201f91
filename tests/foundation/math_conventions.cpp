#include <gtest/gtest.h>

#include <climits>
#include <string>

#include "fbxkit/foundation/unit_scale.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/mathematics/axis_convention.h"

namespace fbxkit {
namespace {

TEST(AxisConvention, PresetsAreWhatTheirIndexPromises) {
    const FbxAxisConvention zUp = {3, -2, 0}, yUp, leftHanded = {2, 2, 1};
    const struct {
        int index;
        FbxAxisConvention expected;
    } cases[] = {{0, zUp},        {1, yUp},        {2, zUp}, {3, yUp}, {4, yUp},
                 {5, leftHanded}, {6, leftHanded}, {7, yUp}, {-1, yUp}};
    for (const auto& [index, expected] : cases) EXPECT_EQ(FbxAxisConvention(index), expected) << index;

    EXPECT_EQ(zUp.upAxis, 2);
    EXPECT_EQ(zUp.frontAxis, 1);
    EXPECT_EQ(zUp.frontSign, -1);
    EXPECT_EQ(zUp.coordSign, 1);
    EXPECT_EQ(leftHanded.coordSign, -1);
}

TEST(AxisConvention, GivesBackItsCodesAndHandedness) {
    for (const int up : {-3, -2, -1, 1, 2, 3}) {
        for (const int front : {-2, -1, 1, 2}) {
            for (const int handedness : {0, 1}) {
                SCOPED_TRACE(::testing::Message() << up << " " << front << " " << handedness);
                const FbxAxisConvention convention(up, front, handedness);
                int sign = 0;
                EXPECT_EQ(convention.GetUpVector(sign) * sign, up);
                EXPECT_EQ(convention.GetFrontParity(sign) * sign, front);
                EXPECT_EQ(convention.GetHandedness(), handedness);
                EXPECT_EQ(FbxMatrix3Determinant(convention.GetAxisMatrix().rows), handedness == 0 ? 1 : -1);
            }
        }
    }
    EXPECT_EQ(FbxAxisConvention(4, 1, 0), FbxAxisConvention());
    EXPECT_EQ(FbxAxisConvention(INT_MIN, 1, 0), FbxAxisConvention());
    EXPECT_EQ(FbxAxisConvention(1, 0, 0), FbxAxisConvention());
}

TEST(AxisConvention, ConversionKeepsEachDirectionsRole) {
    const FbxAxisConvention yUp, zUp(2), odd(-1, 2, 1);
    const FbxVec4 turned = zUp.GetConversionMatrix(yUp).TransformPointProjective({1, 2, 3, 1});
    EXPECT_TRUE(turned.IsEqual3({1, -3, 2, 1}));
    EXPECT_EQ(odd.GetConversionMatrix(odd).CompareWithin({}, 0), 0);

    const FbxTransformMatrix bySteps = odd.GetAxisMatrix().Product(zUp.GetAxisMatrix().Inverted());
    EXPECT_TRUE(odd.GetConversionMatrix(zUp).IsEqual(bySteps));

    FbxAxisConvention damaged;
    damaged.upAxis = damaged.frontAxis;
    EXPECT_TRUE(zUp.GetConversionMatrix(damaged).IsEqual(zUp.GetConversionMatrix(yUp)));
}

TEST(AxisConvention, ReadsThreeLetters) {
    const struct {
        const char* text;
        FbxAxisConvention expected;
    } cases[] = {{"xyz", {2, 2, 1}},  {"xyZ", {2, 2, 0}},  {"Xyz", {2, 2, 0}},   {"xYz", {-2, -2, 0}},
                 {"xzy", {3, -2, 0}}, {"xzY", {3, -2, 1}}, {"zXy", {-1, -1, 0}}, {"YxZ", {1, -2, 0}}};
    for (const auto& [text, expected] : cases) {
        FbxAxisConvention parsed;
        EXPECT_TRUE(FbxAxisConvention::ParseAxisLetters(text, parsed)) << text;
        EXPECT_EQ(parsed, expected) << text;
    }
    const FbxAxisConvention before(3, 1, 1);
    for (const char* text : {"", "xy", "xyzx", "xyX", "xyw"}) {
        FbxAxisConvention target = before;
        EXPECT_FALSE(FbxAxisConvention::ParseAxisLetters(text, target)) << text;
        EXPECT_EQ(target, before) << text;
    }
}

TEST(UnitScale, ConvertsLengths) {
    EXPECT_DOUBLE_EQ(FbxUnitScale::Inch.GetConversionFactorTo(FbxUnitScale::Centimeter), 2.54);
    EXPECT_DOUBLE_EQ(FbxUnitScale::Meter.GetConversionFactorFrom(FbxUnitScale::Centimeter), 0.01);
    EXPECT_EQ(FbxUnitScale(1e-300, 1).GetConversionFactorTo({}), 0x1p-52);
    EXPECT_EQ(FbxUnitScale(0, 1).GetConversionFactorTo({}), -0x1p-52);
}

TEST(UnitScale, KnowsItsName) {
    const struct {
        FbxUnitScale unit;
        const char *abbreviated, *full, *plural;
    } cases[] = {
        {FbxUnitScale::Decimeter, "dm", "decimeter", "Decimeters"},
        {FbxUnitScale::Foot, "ft", "foot", "Feet"},
        {FbxUnitScale::Mile, "mi", "mile", "Miles"},
        {{2.5400005, 1}, "in", "inch", "Inches"},
        {{2.54, 2}, "custom unit", "custom unit", "Custom unit"},
    };
    for (const auto& [unit, abbreviated, full, plural] : cases) {
        EXPECT_EQ(unit.GetUnitName(true), FbxUtf8String(abbreviated));
        EXPECT_EQ(unit.GetUnitName(false), FbxUtf8String(full));
        EXPECT_EQ(unit.GetUnitLongName(), FbxUtf8String(plural));
    }
}

}  // namespace
}  // namespace fbxkit
