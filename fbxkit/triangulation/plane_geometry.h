#pragma once

#include <algorithm>
#include <span>

#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

/// A box around points, its sides along the axes.
struct FbxPlaneBox {
    FbxVec2 low, high;

    explicit FbxPlaneBox(const FbxVec2& point) : low(point), high(point) {}
    void Include(const FbxVec2& point) {
        low = {std::min(low.x, point.x), std::min(low.y, point.y)};
        high = {std::max(high.x, point.x), std::max(high.y, point.y)};
    }
    bool Meets(const FbxPlaneBox& other) const {
        return low.x <= other.high.x && other.low.x <= high.x && low.y <= other.high.y &&
               other.low.y <= high.y;
    }
    /// The corner of the box that lies farthest to the left for who looks along a way.
    FbxVec2 GetCornerLeftOf(const FbxVec2& way) const {
        return {way.y >= 0 ? low.x : high.x, way.x >= 0 ? high.y : low.y};
    }
};

inline FbxVec2 FbxMinus(const FbxVec2& a, const FbxVec2& b) {
    return {a.x - b.x, a.y - b.y};
}
inline double FbxDot(const FbxVec2& a, const FbxVec2& b) {
    return a.x * b.x + a.y * b.y;
}
inline double FbxCross(const FbxVec2& a, const FbxVec2& b) {
    return a.x * b.y - a.y * b.x;
}

/// Above 0 for a polygon that runs counter-clockwise.
inline double FbxPolygonArea(std::span<const FbxVec2> points) {
    double doubled = 0;
    for (std::size_t i = 2; i < points.size(); ++i)
        doubled += FbxCross(FbxMinus(points[i - 1], points[0]), FbxMinus(points[i], points[0]));
    return doubled / 2;
}

/// 1 when p lies left of the way from a to b, -1 right of it, 0 on its line. The two directions of a segment
/// give exactly opposite answers, because the side is always measured from the same end.
inline int FbxSideOfSegment(const FbxVec2& p, const FbxVec2& a, const FbxVec2& b) {
    const bool fromA = a.x > b.x || (a.x == b.x && a.y > b.y);
    const double side =
        fromA ? FbxCross(FbxMinus(b, a), FbxMinus(p, a)) : FbxCross(FbxMinus(p, b), FbxMinus(a, b));
    return (side > 0) - (side < 0);
}

/// Whether the circle through p, q and the corner r left of p -> q leaves out the corner s right of it. Then
/// the angles at r and s sum to at most 180 degrees, and p -> q is the better diagonal of the four.
inline bool FbxIsDelaunayDiagonal(const FbxVec2& p, const FbxVec2& q, const FbxVec2& r, const FbxVec2& s) {
    const FbxVec2 rp = FbxMinus(p, r), rq = FbxMinus(q, r);
    const FbxVec2 sp = FbxMinus(p, s), sq = FbxMinus(q, s);
    const double cosR = FbxDot(rp, rq);
    const double cosS = FbxDot(sp, sq);
    if (cosR >= 0 && cosS >= 0) return true;
    if (cosR < 0 && cosS < 0) return false;
    return FbxCross(sq, sp) * cosR + FbxCross(rp, rq) * cosS >= 0;
}

/// Above 0 when a point lies inside the circle through a, b and c (counter-clockwise), 0 when it lies on the
/// circle.
inline double FbxInCircle(const FbxVec2& a, const FbxVec2& b, const FbxVec2& c, const FbxVec2& point) {
    const FbxVec2 toA = FbxMinus(a, point), toB = FbxMinus(b, point), toC = FbxMinus(c, point);
    return FbxDot(toA, toA) * FbxCross(toB, toC) + FbxDot(toB, toB) * FbxCross(toC, toA) +
           FbxDot(toC, toC) * FbxCross(toA, toB);
}

}  // namespace fbxkit
