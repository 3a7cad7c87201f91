#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/point_grid.h"
#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

/// A triangle or a quadrilateral.
struct FbxDxfFace {
    std::array<std::int32_t, 4> corners;  // points; that of a triangle's fourth corner is -1
    std::int32_t color;                   // an AutoCAD colour number

    std::span<const std::int32_t> GetCorners() const {
        return {corners.data(), std::size_t{corners[3] < 0 ? 3u : 4u}};
    }
};

using FbxDxfFaceList = Vector<FbxDxfFace>;

/// Faces of one or many entities, gathered to become a mesh. Points are in the scene's axes: see
/// FbxDxfToScene.
class FbxDxfGeometry {
public:
    /// Whether the corners are all different; a triangle has the third one twice.
    static bool IsFace(std::span<const FbxVec4, 4> corners);
    /// With points of its own or, with `weld`, sharing those of the faces that were added like that.
    void AddFace(std::span<const FbxVec4, 4> corners, std::int32_t color, bool weld);

    void AddPoint(const FbxVec4& point) { points.push_back(point); }
    /// Corners that are repeated one after the other count once. What then isn't a face is left out. A
    /// negative fourth corner makes a triangle.
    void AddFace(const std::array<std::int32_t, 4>& corners, std::int32_t color);

    std::span<const FbxVec4> GetPoints() const { return points; }
    const FbxDxfFaceList& GetFaces() const { return faces; }

private:
    std::int32_t FindOrAddPoint(const FbxVec4& point);

    Vector<FbxVec4> points;
    FbxDxfFaceList faces;
    FbxPointGrid weldedPoints{kComponentTolerance};
};

/// In the file Z points up, in the scene Y does.
inline FbxVec4 FbxDxfToScene(double x, double y, double z) {
    return {x, z, 0.0 - y, 1};
}

}  // namespace fbxkit
