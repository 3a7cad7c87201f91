#pragma once

#include <span>

#include "fbxkit/triangulation/polygon_cutter.h"

namespace fbxkit {

class FbxMesh;

/// The triangles into which the polygons of a mesh are cut: the way to read any mesh as triangles without
/// changing it.
///
///     FbxMeshTriangles triangles;
///     triangles.Cut(mesh);
///     for (const std::int32_t corner : triangles.GetCorners()) Use(corner);      // three for each triangle
///
/// A corner of a triangle is a corner of its polygon, so all that the mesh has for its corners and polygons
/// is found there. Of neighbouring corners on one control point only the first is used. Keep one object for
/// many meshes: it reuses its memory.
class FbxMeshTriangles {
public:
    /// The load, if there is one, pays for polygons that take long.
    explicit FbxMeshTriangles(FbxLoadBudget* load = nullptr) : cutter(load) {}

    enum class Pattern {
        kFitting,  // follows the shape of each polygon
        kZigzag,   // looks at no points; only right for convex polygons
    };
    /// Whether all polygons of a mesh can be cut. False for a mesh without control points or with bad
    /// polygons (FbxMesh::HasBadPolygons), unless it has only triangles.
    static bool CanCut(const FbxMesh& mesh);
    /// Cuts the polygons of a mesh. When it answers false, as CanCut does, bad polygons are left out unless
    /// they are triangles. Polygons with a corner that names no control point are always left out.
    ///
    /// Also false when the load can't afford some of the polygons, which are left out.
    bool Cut(const FbxMesh& mesh, Pattern pattern = Pattern::kFitting);

    int GetCount() const { return static_cast<int>(polygons.size()); }
    /// The corners of all triangles as indices of polygon vertices, three for each, in the order of the
    /// polygons.
    std::span<const std::int32_t> GetCorners() const { return corners; }
    /// The polygon from which each triangle was cut.
    std::span<const std::int32_t> GetPolygons() const { return polygons; }

private:
    void FindOutline(std::span<const std::int32_t> polygon);

    Vector<std::int32_t> corners;
    Vector<std::int32_t> polygons;
    FbxPolygonCutter cutter;

    // The corners of a polygon that differ from the one before, and their control points.
    Vector<std::int32_t> outline;
    Vector<std::int32_t> outlinePoints;
};

}  // namespace fbxkit
