#pragma once

#include <cstdint>
#include <span>

#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

/// The normal of a polygon by Newell's method, which is also right for polygons that aren't quite flat. Its
/// length is twice the area of the polygon. Seen from where it points to, the corners run counter-clockwise.
/// A corner that names no point counts as (0, 0, 0).
inline FbxVec4 FbxComputePolygonNormal(std::span<const FbxVec4> points,
                                       std::span<const std::int32_t> corners) {
    const auto pointOf = [&](std::int32_t corner) {
        const auto index = static_cast<std::uint32_t>(corner);
        return index < points.size() ? points[index] : FbxVec4();
    };
    FbxVec4 normal;
    if (corners.empty()) return normal;
    FbxVec4 p = pointOf(corners.back());
    for (const std::int32_t corner : corners) {
        const FbxVec4 q = pointOf(corner);
        normal.x += (p.z + q.z) * (p.y - q.y);
        normal.y += (p.x + q.x) * (p.z - q.z);
        normal.z += (p.y + q.y) * (p.x - q.x);
        p = q;
    }
    return normal;
}

}  // namespace fbxkit
