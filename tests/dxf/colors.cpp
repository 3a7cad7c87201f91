#include "fbxkit/fileio/dxf/colors.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace fbxkit {
namespace {

TEST(DxfColors, AreThoseOfTheColorWheel) {
    const std::pair<int, FbxVec3> cases[] = {
        {-1, {0, 0, 0}},  {0, {0, 0, 0}},     {2, {1, 1, 0}},     {9, {.753, .753, .753}},
        {10, {1, 0, 0}},  {11, {1, .5, .5}},  {20, {1, .25, 0}},  {80, {.25, 1, 0}},
        {90, {0, 1, 0}},  {134, {0, .5, .5}}, {180, {.25, 0, 1}}, {249, {.15, .075, .09375}},
        {255, {1, 1, 1}}, {256, {0, 0, 0}},
    };
    for (const auto& [number, expected] : cases) {
        const FbxVec3 color = FbxDxfColorIndexToRgb(number);
        EXPECT_EQ(FbxVec3CompareWithin(color, expected, 1e-9), 0)
            << number << ": " << color.x << ' ' << color.y << ' ' << color.z;
    }
}

}  // namespace
}  // namespace fbxkit
