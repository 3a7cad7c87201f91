#include "fbxkit/fileio/dxf/geometry.h"

#include <algorithm>

namespace fbxkit {
namespace {

/// Moves the corners of a face to the front of the list, each that is repeated one after the other only once.
/// Answers how many are left: 0 when the face has no area.
template <class Corner, class IsSame>
std::size_t KeepDifferentCorners(std::span<Corner> corners, IsSame isSame) {
    auto end = std::unique(corners.begin(), corners.end(), isSame);
    if (end - corners.begin() > 1 && isSame(corners.front(), end[-1])) --end;
    const auto count = static_cast<std::size_t>(end - corners.begin());
    const bool isFolded =
        count < 3 || isSame(corners[0], corners[2]) || (count == 4 && isSame(corners[1], corners[3]));
    return isFolded ? 0 : count;
}

}  // namespace

void FbxDxfGeometry::AddFace(std::span<const FbxVec4> corners, std::int32_t color, bool weld) {
    std::array<std::int32_t, 4> indices = {-1, -1, -1, -1};
    for (std::size_t i = 0; i < corners.size(); ++i) {
        indices[i] = weld ? FindOrAddPoint(corners[i]) : static_cast<std::int32_t>(points.size());
        if (!weld) AddPoint(corners[i]);
    }
    AddFace(indices, color);
}

void FbxDxfGeometry::AddFace(std::array<std::int32_t, 4> corners, std::int32_t color) {
    const std::size_t count =
        KeepDifferentCorners(std::span(corners).first(corners[3] < 0 ? 3 : 4), std::equal_to<>());
    if (count == 3) corners[3] = -1;
    if (count > 0) faces.push_back({corners, color});
}

std::size_t FbxDxfFindFace(std::array<FbxVec4, 4>& corners) {
    return KeepDifferentCorners(std::span<FbxVec4>(corners),
                                [](const FbxVec4& a, const FbxVec4& b) { return a.IsEqual3(b); });
}

std::int32_t FbxDxfGeometry::FindOrAddPoint(const FbxVec4& point) {
    const auto isEqual = [&](std::int32_t number) { return points[number].IsEqual3(point); };
    std::int32_t number = weldedPoints.Find(point, isEqual);
    if (number < 0) {
        number = static_cast<std::int32_t>(points.size());
        AddPoint(point);
        weldedPoints.Add(point, number);
    }
    return number;
}

}  // namespace fbxkit
