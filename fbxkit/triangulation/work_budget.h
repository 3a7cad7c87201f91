#pragma once

#include <algorithm>
#include <cstdint>

namespace fbxkit {

/// Bounds the work on polygons.
///
/// Some polygons cost time with the square of their corners. The reserve, good for a second or two, serves
/// them; a file made of nothing else uses it up, and from then on each polygon gets only what its own corners
/// bring along.
class FbxWorkBudget {
public:
    /// Adds the steps that a polygon brings along.
    void Grant(std::int64_t corners) { steps = std::max<std::int64_t>(steps, 0) + kStepsPerCorner * corners; }
    /// Takes steps, each of about a nanosecond. False when the work has to end.
    bool Spend(std::int64_t count) { return (steps -= count) > 0; }

private:
    static constexpr std::int64_t kReserve = 1'500'000'000;
    static constexpr std::int64_t kStepsPerCorner = 2000;

    std::int64_t steps = kReserve;
};

}  // namespace fbxkit
