#pragma once

#include <algorithm>
#include <cstdint>

#include "fbxkit/manager/load_budget.h"

namespace fbxkit {

/// Bounds the work on each polygon.
///
/// Some polygons cost time with the square of their corners. What others of their size take counts as usual
/// for the file; the rest comes in slices out of what the load may cost. A polygon takes as many whoever cuts
/// it, and whatever was cut before.
class FbxWorkBudget {
public:
    /// Without a load, work has no bound.
    explicit FbxWorkBudget(FbxLoadBudget* load) : load(load) {}

    void BeginPolygon(std::size_t cornerCount) {
        usual += slice - std::max<std::int64_t>(left, 0);
        // Small ones never take more than this, so it doesn't matter which of them are remembered. Huge ones
        // are paid for, as the corners may be packed in the file.
        slice = kStepsPerCorner *
                std::clamp<std::int64_t>(static_cast<std::int64_t>(cornerCount), kSmallPolygon, 65536);
        left = slice;
        isSpent = !PayForUsualWork();
        if (isSpent) left = 0;
    }
    /// Leaves no more free than a small polygon has: honest scenes have few large ones that cross themselves.
    void BeginCrossingPolygon() {
        const std::int64_t taken = slice - left;
        slice = kStepsPerCorner * kSmallPolygon;
        left = std::min(left, slice);
        usual += taken - (slice - left);
    }
    /// Takes steps, each of about a nanosecond. False when the work has to end.
    bool Spend(std::int64_t count) { return (left -= count) > 0 || TakeSlices(); }
    /// Whether the work on the polygon had to end.
    bool IsSpent() const { return isSpent; }

private:
    static constexpr std::int64_t kStepsPerCorner = 2000;
    static constexpr std::int64_t kSmallPolygon = 64;  // corners

    bool TakeSlices() {
        while (!isSpent && left <= 0) {
            isSpent = load && !load->SpendTime(slice, "polygons");
            if (!isSpent) left += slice;
        }
        return !isSpent;
    }

    /// Pays for the polygons up to now, many at once.
    bool PayForUsualWork() {
        constexpr std::int64_t kBatch = 1'000'000;
        if (usual < kBatch) return true;
        if (load && !load->SpendUsualTime(usual, "polygons")) return false;
        usual = 0;
        return true;
    }

    FbxLoadBudget* load;
    std::int64_t usual = 0;  // steps that aren't paid for yet
    std::int64_t slice = kStepsPerCorner;
    std::int64_t left = 0;
    bool isSpent = false;
};

}  // namespace fbxkit
