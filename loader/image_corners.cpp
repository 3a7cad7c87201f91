#include "loader/image_corners.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace fbxkit {
namespace {

/// So many corners of a control point are compared one by one. Surfaces seldom have more; in a damaged or
/// hostile file, a million can meet in one point, and the rest of them is looked up in a grid.
constexpr int kComparedCorners = 16;

bool CanBeOneVertex(const FbxCornerWelder::Corner& a, const FbxCornerWelder::Corner& b) {
    constexpr double kNormalTolerance = FbxCornerWelder::kNormalTolerance;
    return a.uv[0] == b.uv[0] && a.uv[1] == b.uv[1] &&
           std::fabs(a.normal[0] - b.normal[0]) <= kNormalTolerance &&
           std::fabs(a.normal[1] - b.normal[1]) <= kNormalTolerance &&
           std::fabs(a.normal[2] - b.normal[2]) <= kNormalTolerance;
}

}  // namespace

void FbxCornerWelder::Begin(std::size_t pointCount) {
    firstCorners.assign(pointCount, -1);
    corners.clear();
    corners.reserve(pointCount);
    crowds.Clear();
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
/// only with those that have equal texture coordinates and a normal nearby.
std::int32_t FbxCornerWelder::AddToCrowd(const Corner& corner) {
    const auto isEqual = [&](std::int32_t number) {
        return corners[number].point == corner.point && CanBeOneVertex(corners[number], corner);
    };
    const FbxVec4 normal(corner.normal[0], corner.normal[1], corner.normal[2], 0);
    const std::uint64_t key =
        FbxPointGrid::MixKey(FbxPointGrid::MixKey(corner.point, corner.uv[0]), corner.uv[1]);
    const std::int32_t found = crowds.Find(normal, isEqual, key);
    if (found >= 0) return found;
    crowds.Add(normal, static_cast<std::int32_t>(corners.size()), key);
    return Append(corner);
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
