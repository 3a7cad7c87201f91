#include "fbxkit/fileio/dxf/geometry.h"

#include <algorithm>

namespace fbxkit {
namespace {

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
