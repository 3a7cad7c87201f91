#include "fbxkit/fileio/dxf/colors.h"

namespace fbxkit {
namespace {

constexpr FbxVec3 kNamedColors[] = {
    {0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0},          {0, 1, 1},
    {0, 0, 1}, {1, 0, 1}, {1, 1, 1}, {.502, .502, .502}, {.753, .753, .753},
};
constexpr int kFirstHue = 10;
constexpr int kFirstGrey = 250;

// 24 hues, which go from red over green and blue back to red, have ten shades each. A third of the way has
// eight steps: the component that rises along it has these quarters, and the one that falls.
constexpr int kRising[] = {0, 1, 2, 3, 4, 4, 4, 4};
constexpr int kFalling[] = {4, 4, 4, 4, 4, 3, 2, 1};
constexpr double kShades[] = {1, .65, .5, .3, .15};

}  // namespace

FbxVec3 FbxDxfColorIndexToRgb(std::int32_t color) {
    if (color < 0 || color > 255) return {};
    if (color < kFirstHue) return kNamedColors[color];
    if (color >= kFirstGrey) {
        const double grey = color % 10 * 0.134 + 0.33;
        return {grey, grey, grey};
    }
    const int hue = (color - kFirstHue) / 10;
    const bool isPale = color % 2 != 0;
    const auto component = [&](int quarters) {
        const double level = quarters * 0.25 + (isPale ? (4 - quarters) * 0.125 : 0);
        return level * kShades[color % 10 / 2];
    };
    const double falling = component(kFalling[hue % 8]);
    const double rising = component(kRising[hue % 8]);
    const double absent = component(0);
    switch (hue / 8) {
        case 0:
            return {falling, rising, absent};
        case 1:
            return {absent, falling, rising};
        default:
            return {rising, absent, falling};
    }
}

}  // namespace fbxkit
