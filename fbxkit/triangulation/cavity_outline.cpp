#include "fbxkit/triangulation/cavity_outline.h"

#include <algorithm>
#include <cmath>

namespace fbxkit {
namespace {

constexpr int kRun = 32;

/// The circle through a, b and a corner left of them, kept as its diameter from a on: near the rim of a huge
/// circle the distance from the centre would tell nothing.
struct Circle {
    FbxVec2 a;
    FbxVec2 diameter;
    bool isRound = false;

    Circle(const FbxVec2& a, const FbxVec2& b, const FbxVec2& corner) : a(a) {
        const FbxVec2 toA = FbxMinus(a, corner), toB = FbxMinus(b, corner), side = FbxMinus(b, a);
        const double sine = FbxCross(toA, toB);
        if (!(sine > 0)) return;
        const double cotangent = FbxDot(toA, toB) / sine;
        diameter = {side.x - cotangent * side.y, side.y + cotangent * side.x};
        isRound = true;
    }

    /// Whether a box surely lies outside the circle.
    bool Misses(const FbxVec2& low, const FbxVec2& high) const {
        const double x = std::clamp(diameter.x / 2, low.x - a.x, high.x - a.x);
        const double y = std::clamp(diameter.y / 2, low.y - a.y, high.y - a.y);
        const double rounding = 1e-12 * (std::abs(x * diameter.x) + std::abs(y * diameter.y));
        return isRound && x * (x - diameter.x) + y * (y - diameter.y) > rounding;
    }
};

}  // namespace

void FbxCavityOutline::Clear() {
    corners.clear();
    boxes.clear();
}

void FbxCavityOutline::Append(const FbxVec2& corner) {
    if (corners.size() % kRun == 0) boxes.emplace_back(corner);
    boxes.back().Include(corner);
    corners.push_back(corner);
}

int FbxCavityOutline::FindApex(int low, int high, FbxWorkBudget& budget) const {
    const FbxVec2 a = corners[high];
    const FbxVec2 b = corners[low];
    int apex = low + 1;
    int next = low + 2;
    auto tryUpTo = [&](int end) {
        for (; next < end; ++next) {
            if (FbxInCircle(a, b, corners[apex], corners[next]) >= 0) apex = next;
        }
    };
    if (high - low < 4 * kRun) {
        tryUpTo(high);
        return budget.Spend(high - low) ? apex : -1;
    }

    // In a long outline the apex mostly lies next to an end. Its circle then rules out whole runs at once.
    const bool isAtEnd = FbxInCircle(a, b, corners[apex], corners[high - 1]) >= 0;
    const Circle circle(a, b, corners[isAtEnd ? high - 1 : apex]);
    tryUpTo((next + kRun - 1) / kRun * kRun);
    while (next + kRun <= high) {
        const FbxPlaneBox& box = boxes[next / kRun];
        const bool isOut = circle.Misses(box.low, box.high);
        if (!budget.Spend(isOut ? 1 : kRun)) return -1;
        if (isOut) {
            next += kRun;
        } else {
            tryUpTo(next + kRun);
        }
    }
    tryUpTo(high);
    return apex;
}

}  // namespace fbxkit
