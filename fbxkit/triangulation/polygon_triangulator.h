#pragma once

#include <span>

#include "fbxkit/mathematics/vectors.h"
#include "fbxkit/triangulation/cut_memory.h"
#include "fbxkit/triangulation/topology_mesh.h"
#include "fbxkit/triangulation/work_budget.h"

namespace fbxkit {

/// Cuts polygons of the plane into triangles.
///
/// The result is a Delaunay triangulation of the corners that keeps the sides of the polygon. One
/// triangulator serves any number of polygons and reuses its memory, so keep it for a whole mesh.
class FbxPolygonTriangulator {
public:
    /// The load, if there is one, pays for polygons that take long.
    explicit FbxPolygonTriangulator(FbxLoadBudget* load = nullptr) : budget(load) {}

    /// Cuts a polygon of n corners, counter-clockwise, into n - 2 triangles. `triangles` has room for their
    /// corners.
    ///
    /// Sides may touch each other. A polygon of three corners is taken as it is. False for a clockwise
    /// polygon and for most that cross themselves; `triangles` is of no use then.
    bool TriangulatePolygon(std::span<const FbxVec2> points, std::span<int> triangles);
    /// Whether the last polygon is only uncut because the load can't afford it.
    bool IsTooExpensive() const { return budget.IsSpent(); }

    /// Triangulates the area inside any number of loops.
    ///
    /// `loopIndices` holds the loops one after another, as indices into `points`; `loopSizes` says how many
    /// entries each has. A loop that ends with its first index is closed. Loops run around the area, and
    /// triangles around themselves, in the sense that `counterClockwise` gives. Points from `outerCount` on
    /// are inserted first.
    ///
    /// False, without triangles, when the loops bound no area, or none that can be told: when two points
    /// coincide, loops cross or run the wrong way.
    bool Triangulate(std::span<const FbxVec2> points, int outerCount, std::span<const int> loopIndices,
                     std::span<const int> loopSizes, bool counterClockwise, Vector<int>& triangles);

private:
    struct FacePosition {
        int exit;      // the first edge of the face that has the point on its far side
        int linesMet;  // edges whose line holds the point: two at a corner, three for a face without area
    };
    struct CavityPart {
        int low, high;  // corners of the cavity
        int face;
    };

    bool TriangulateSimple(std::span<const FbxVec2> points, std::span<int> triangles);
    bool Covers(std::span<const int> triangles, std::span<const FbxVec2> points);
    bool TriangulateTouching(std::span<int> triangles);
    void FindSpots(std::span<const FbxVec2> points);
    bool AssignCorners();
    bool CollectPolygonTriangles(std::span<int> triangles) const;
    bool Recall(std::span<const FbxVec2> points, std::span<int> triangles);

    void Reset(std::span<const FbxVec2> points, bool counterClockwise);
    bool InsertPoints(int outerCount);
    int FaceNear(int position) const;
    int LocateFace(int vertex, int start);
    FacePosition PositionInFace(int vertex, int face);
    bool LegalizeAround(int vertex);

    bool InsertLoop(std::span<const int> loop);
    bool InsertConstraint(int from, int to);
    int FirstCrossedEdge(int from, int to);
    bool CollectCrossedEdges(int first, int from, int to);
    bool CrossesSide(int edge, int from, int to);
    bool RetriangulateCavity(int face);
    int FindApex(int low, int high) const;

    void MarkOutsideFaces(std::span<const int> loop);
    bool CollectTriangles(Vector<int>& triangles) const;

    // The tests that look at coordinates. Nothing else does, which is what lets a course be remembered.
    int SideOf(int vertex, int from, int to);
    bool IsLegal(int edge);

    Vector<FbxVec2> corners;  // the points, then the corners of the triangle around them
    int pointCount = 0;
    Vector<int> order;      // in which points or sides are inserted
    Vector<int> followers;  // of the points in their loops
    FbxTopoMesh mesh;
    Vector<int> edgeStack;
    Vector<FbxVec2> cavity;
    Vector<int> cavityEdges;  // from each corner of the cavity to the next
    Vector<CavityPart> cavityParts;
    Vector<char> outside;  // by face

    FbxCutMemory memory;
    Vector<FbxCutMemory::Step> course;
    bool keepsCourse = false;
    Vector<int> wholeLoop;
    Vector<int> found;
    Vector<char> isUsed;
    Vector<int> keptCorners;
    Vector<FbxVec2> keptPoints;

    // Of a polygon that touches itself.
    Vector<FbxVec2> spots;        // where corners lie, each once
    Vector<int> spotsOfCorners;   // and that of the first corner again
    Vector<int> cornersOfSides;   // by edge, the corner from which a side of the polygon follows it
    Vector<int> cornersOfAngles;  // by the edge with which the angle of a triangle begins
    Vector<std::pair<int, int>> touchingCorners;  // with the polygon's inside between them

    FbxWorkBudget budget;
};

}  // namespace fbxkit
