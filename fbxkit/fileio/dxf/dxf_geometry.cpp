#include "fbxkit/fileio/dxf/dxf_geometry.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <utility>

namespace fbxkit {
namespace {

// Points that are equal within the tolerance lie in the same cell or in neighbours. Few others fit into a
// cell, whatever a file has, since those that are welded are all different. Round numbers, which files are
// full of, lie in the middle of cells.

constexpr double kReach = 1.01 * kComponentTolerance;
constexpr double kCellSize = 8 * kComponentTolerance;

struct Cell {
    double x, y, z;
};

Cell CellAt(const FbxVec4& point, double reach = 0) {
    const auto along = [&](double coordinate) { return std::round((coordinate + reach) / kCellSize); };
    return {along(point.x), along(point.y), along(point.z)};
}

std::uint64_t HashCell(const Cell& cell) {
    std::uint64_t hash = 0;
    for (const double value : {cell.x, cell.y, cell.z}) {
        hash = (hash ^ std::bit_cast<std::uint64_t>(value + 0.0)) * 0x9E3779B97F4A7C15u;  // -0 is 0
        hash ^= hash >> 32;
    }
    return hash;
}

template <class Visit>
void VisitCellsAround(const FbxVec4& point, const Visit& visit) {
    const Cell low = CellAt(point, -kReach);
    const Cell high = CellAt(point, kReach);
    for (int side = 0; side < 8; ++side) {
        const bool isRight = side & 1, isUp = side & 2, isFront = side & 4;
        if ((isRight && low.x == high.x) || (isUp && low.y == high.y) || (isFront && low.z == high.z))
            continue;
        visit(HashCell({isRight ? high.x : low.x, isUp ? high.y : low.y, isFront ? high.z : low.z}));
    }
}

int CountCorners(std::span<const FbxVec4, 4> corners) {
    return corners[2].IsEqual3(corners[3]) ? 3 : 4;
}

}  // namespace

bool FbxDxfGeometry::IsFace(std::span<const FbxVec4, 4> corners) {
    for (int i = 1; i < CountCorners(corners); ++i) {
        const auto isSame = [&](const FbxVec4& other) { return other.IsEqual3(corners[i]); };
        if (std::any_of(corners.begin(), corners.begin() + i, isSame)) return false;
    }
    return true;
}

void FbxDxfGeometry::AddFace(std::span<const FbxVec4, 4> corners, std::int32_t color, bool weld) {
    std::array<std::int32_t, 4> indices = {-1, -1, -1, -1};
    for (int i = 0; i < CountCorners(corners); ++i) {
        indices[i] = weld ? FindOrAddPoint(corners[i]) : static_cast<std::int32_t>(points.size());
        if (!weld) AddPoint(corners[i]);
    }
    AddFace(indices, color);
}

void FbxDxfGeometry::AddFace(const std::array<std::int32_t, 4>& corners, std::int32_t color) {
    FbxDxfFace face{{-1, -1, -1, -1}, color};
    std::size_t count = 0;
    for (const std::int32_t corner : std::span(corners).first(corners[3] < 0 ? 3 : 4)) {
        if (count == 0 || face.corners[count - 1] != corner) face.corners[count++] = corner;
    }
    if (count > 1 && face.corners[count - 1] == face.corners[0]) face.corners[--count] = -1;
    const auto& [a, b, c, d] = face.corners;
    if (count >= 3 && a != c && b != d) faces.push_back(face);
}

std::int32_t FbxDxfGeometry::FindOrAddPoint(const FbxVec4& point) {
    const auto number = static_cast<std::int32_t>(points.size());
    const Cell ownCell = CellAt(point);
    if (!std::isfinite(ownCell.x + ownCell.y + ownCell.z)) {  // the place of too many different points
        AddPoint(point);
        return number;
    }
    std::int32_t found = -1;
    VisitCellsAround(point, [&](std::uint64_t cell) {
        const auto newest = cells.find(cell);
        if (newest == cells.end()) return;
        for (std::int32_t i = newest->second; i >= 0; i = olderPoints[static_cast<std::size_t>(i)]) {
            const bool isFirst = found < 0 || i < found;
            if (isFirst && points[static_cast<std::size_t>(i)].IsEqual3(point)) found = i;
        }
    });
    if (found >= 0) return found;

    AddPoint(point);
    olderPoints.resize(points.size(), -1);
    std::int32_t& newest = cells.try_emplace(HashCell(ownCell), -1).first->second;
    olderPoints.back() = std::exchange(newest, number);
    return number;
}

}  // namespace fbxkit
