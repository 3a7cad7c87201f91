#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <span>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/point_grid.h"
#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

/// The colours that an INSERT gives to the faces of its block that have none of their own.
struct FbxDxfInsertColors {
    // Such faces have one of these as their colour number.
    static constexpr std::int32_t kOfLayer = 256, kOfInsert = 257;

    std::int32_t layer = 0;   // for what is on layer "0" of the block
    std::int32_t insert = 0;  // for what has the colour "by block"

    std::int32_t Resolve(std::int32_t color) const {
        return color == kOfLayer ? layer : color == kOfInsert ? insert : color;
    }
    auto operator<=>(const FbxDxfInsertColors&) const = default;
};

/// A triangle or a quadrilateral.
struct FbxDxfFace {
    std::array<std::int32_t, 4> corners;  // points; that of a triangle's fourth corner is -1
    std::int32_t color;  // an AutoCAD colour number from 1 on, one of FbxDxfInsertColors, or 0 for none

    std::span<const std::int32_t> GetCorners() const {
        return {corners.data(), std::size_t{corners[3] < 0 ? 3u : 4u}};
    }
};

using FbxDxfFaceList = Vector<FbxDxfFace>;

/// Faces of one or many entities, gathered to become a mesh. Points are in the scene's axes: see
/// FbxDxfToScene.
class FbxDxfGeometry {
public:
    /// Adds a face of three or four corners with points of its own or, with `weld`, with the points that
    /// other welded faces have at the same places.
    void AddFace(std::span<const FbxVec4> corners, std::int32_t color, bool weld);

    void AddPoint(const FbxVec4& point) { points.push_back(point); }
    /// Adds a face whose corners are indices of points. A negative fourth corner makes a triangle. Corners
    /// that are repeated one after the other count once; a face that keeps fewer than three is left out.
    void AddFace(std::array<std::int32_t, 4> corners, std::int32_t color);

    std::span<const FbxVec4> GetPoints() const { return points; }
    const FbxDxfFaceList& GetFaces() const { return faces; }

private:
    std::int32_t FindOrAddPoint(const FbxVec4& point);

    Vector<FbxVec4> points;
    FbxDxfFaceList faces;
    FbxPointGrid weldedPoints{kComponentTolerance};
};

/// Moves the corners of a face to the front of the list, each that is repeated one after the other only once.
/// Answers how many are left, 3 or 4; 0 when the face has no area.
std::size_t FbxDxfFindFace(std::array<FbxVec4, 4>& corners);

/// Turns a point of the file, where Z points up, to the axes of the scene, where Y does.
inline FbxVec4 FbxDxfToScene(double x, double y, double z) {
    return {x, z, 0.0 - y, 1};
}

}  // namespace fbxkit
