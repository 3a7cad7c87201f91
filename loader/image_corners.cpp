#include "loader/image_corners.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <utility>

namespace fbxkit {
namespace {

constexpr double kNormalTolerance = 1e-5;

/// So many corners of a control point are compared one by one. Surfaces seldom have more; in a damaged or
/// hostile file, a million can meet in one point, and the rest of them is kept in crowds.
constexpr int kComparedCorners = 16;

bool CanBeOneVertex(const FbxCornerWelder::Corner& a, const FbxCornerWelder::Corner& b) {
    return a.uv[0] == b.uv[0] && a.uv[1] == b.uv[1] &&
           std::fabs(a.normal[0] - b.normal[0]) <= kNormalTolerance &&
           std::fabs(a.normal[1] - b.normal[1]) <= kNormalTolerance &&
           std::fabs(a.normal[2] - b.normal[2]) <= kNormalTolerance;
}

// A crowd holds corners with one control point, equal texture coordinates, and normals in one cell of a grid.
// Cells are wider than twice the tolerance, so on each axis a nearly equal normal is in one of two cells.

constexpr double kReach = 1.01 * kNormalTolerance;
constexpr double kCellSize = 2.1 * kNormalTolerance;

double CellAt(double coordinate) {
    return std::floor(coordinate / kCellSize);
}

std::uint64_t HashCell(const FbxCornerWelder::Corner& corner, const std::array<double, 3>& cell) {
    auto hash = static_cast<std::uint64_t>(corner.point);
    for (const double value : {corner.uv[0], corner.uv[1], cell[0], cell[1], cell[2]}) {
        hash = (hash ^ std::bit_cast<std::uint64_t>(value + 0.0)) * 0x9E3779B97F4A7C15u;  // -0 is 0
        hash ^= hash >> 32;
    }
    return hash;
}

bool IsFinite(const FbxCornerWelder::Corner& corner) {
    return std::ranges::all_of(corner.normal, [](double value) { return std::isfinite(value); });
}

}  // namespace

void FbxCornerWelder::Begin(std::size_t pointCount) {
    firstCorners.assign(pointCount, -1);
    corners.clear();
    corners.reserve(pointCount);
    crowds.clear();
}

std::int32_t FbxCornerWelder::Add(std::int32_t point, const FbxVec4& normal, const FbxVec2& uv) {
    const Corner corner{{normal.x, normal.y, normal.z}, {uv.x, uv.y}, point, -1};
    std::int32_t* link = &firstCorners[point];
    for (int compared = 0; compared < kComparedCorners; ++compared) {
        if (*link < 0) {
            *link = static_cast<std::int32_t>(corners.size());
            return Append(corner);
        }
        Corner& other = corners[*link];
        if (CanBeOneVertex(corner, other)) return *link;
        link = &other.next;
    }
    return AddToCrowd(corner);
}

/// Does the work of Add for a corner whose control point already has kComparedCorners others: compares it
/// only with the crowds in which an equal corner could be, at most eight.
std::int32_t FbxCornerWelder::AddToCrowd(const Corner& corner) {
    if (!IsFinite(corner)) return Append(corner);  // equals nothing
    std::int32_t first = -1;
    for (int side = 0; side < 8; ++side) {
        std::array<double, 3> cell;
        bool isNew = true;
        for (int axis = 0; axis < 3; ++axis) {
            const double low = CellAt(corner.normal[axis] - kReach);
            const double high = CellAt(corner.normal[axis] + kReach);
            const bool isHigh = side >> axis & 1;
            cell[axis] = isHigh ? high : low;
            isNew &= !isHigh || high != low;
        }
        const auto crowd = isNew ? crowds.find(HashCell(corner, cell)) : crowds.end();
        if (crowd == crowds.end()) continue;
        for (std::int32_t i = crowd->second; i >= 0; i = corners[i].next) {
            const Corner& other = corners[i];
            const bool isEqual = other.point == corner.point && CanBeOneVertex(corner, other);
            if (isEqual && (first < 0 || i < first)) first = i;
        }
    }
    if (first >= 0) return first;

    const std::array<double, 3> cell = {CellAt(corner.normal[0]), CellAt(corner.normal[1]),
                                        CellAt(corner.normal[2])};
    std::int32_t& newest = crowds.try_emplace(HashCell(corner, cell), -1).first->second;
    const std::int32_t number = Append(corner);
    corners.back().next = std::exchange(newest, number);
    return number;
}

std::int32_t FbxCornerWelder::Append(const Corner& corner) {
    corners.push_back(corner);
    return static_cast<std::int32_t>(corners.size()) - 1;
}

std::span<const std::int32_t> FbxCornerWelder::SortByPoint() {
    Vector<std::int32_t>& nextPlaces = firstCorners;
    std::ranges::fill(nextPlaces, 0);
    for (const Corner& corner : corners) ++nextPlaces[corner.point];
    std::int32_t place = 0;
    for (std::int32_t& next : nextPlaces) place += std::exchange(next, place);

    places.resize(corners.size());
    for (std::size_t i = 0; i < corners.size(); ++i) places[i] = nextPlaces[corners[i].point]++;
    return places;
}

}  // namespace fbxkit
