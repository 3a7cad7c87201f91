#pragma once

#include <bit>
#include <cmath>
#include <cstdint>
#include <utility>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

/// Finds points that are equal within a tolerance, without comparing each with all others: only those in the
/// same cell of a grid or in neighbouring ones are compared. When few points that a caller adds are equal,
/// few fit into a cell.
class FbxPointGrid {
public:
    explicit FbxPointGrid(double tolerance) : reach(1.01 * tolerance), cellSize(8 * tolerance) {}

    /// Forgets all points.
    void Clear() {
        newestPoints.clear();
        entries.clear();
    }

    /// The lowest number of a point within the tolerance that `isEqual` accepts; -1 for none. `isEqual` gets
    /// numbers of points nearby, also of some that are farther away. The key must be the one that the point
    /// was added with.
    template <class IsEqual>
    std::int32_t Find(const FbxVec4& point, const IsEqual& isEqual, std::uint64_t key = 0) const {
        const Cell low = CellAt(point, -reach);
        const Cell high = CellAt(point, reach);
        std::int32_t first = -1;
        for (int side = 0; side < 8; ++side) {
            const bool isRight = side & 1, isUp = side & 2, isFront = side & 4;
            if ((isRight && low.x == high.x) || (isUp && low.y == high.y) || (isFront && low.z == high.z))
                continue;
            const Cell cell{isRight ? high.x : low.x, isUp ? high.y : low.y, isFront ? high.z : low.z};
            const auto newest = newestPoints.find(HashCell(cell, key));
            if (newest == newestPoints.end()) continue;
            for (std::int32_t i = newest->second; i >= 0; i = entries[i].older) {
                const std::int32_t number = entries[i].number;
                if ((first < 0 || number < first) && isEqual(number)) first = number;
            }
        }
        return first;
    }

    /// Adds a point under a number of the caller's. Points too far out for a cell of their own are left out,
    /// so that they don't all meet in one.
    void Add(const FbxVec4& point, std::int32_t number, std::uint64_t key = 0) {
        const Cell cell = CellAt(point, 0);
        if (!std::isfinite(cell.x + cell.y + cell.z)) return;
        std::int32_t& newest = newestPoints.try_emplace(HashCell(cell, key), -1).first->second;
        entries.push_back({number, std::exchange(newest, static_cast<std::int32_t>(entries.size()))});
    }

    /// Mixes a number into a key. 0 and -0 are the same.
    static std::uint64_t MixKey(std::uint64_t key, double number) {
        return FbxHashNumber(std::bit_cast<std::uint64_t>(number + 0.0), key);
    }

private:
    struct Cell {
        double x, y, z;
    };
    struct Entry {
        std::int32_t number;
        std::int32_t older;  // the entry before this one in the same cell, or -1
    };

    /// Round numbers, which files are full of, lie in the middle of cells.
    Cell CellAt(const FbxVec4& point, double offset) const {
        const auto along = [&](double coordinate) { return std::round((coordinate + offset) / cellSize); };
        return {along(point.x), along(point.y), along(point.z)};
    }
    static std::uint64_t HashCell(const Cell& cell, std::uint64_t key) {
        return MixKey(MixKey(MixKey(key, cell.x), cell.y), cell.z);
    }

    double reach;
    double cellSize;
    HashMap<std::uint64_t, std::int32_t> newestPoints;  // by cell, the entry that was added last
    Vector<Entry> entries;
};

}  // namespace fbxkit
