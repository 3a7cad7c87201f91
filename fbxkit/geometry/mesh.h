#pragma once

#include "fbxkit/geometry/geometry.h"
#include "fbxkit/geometry/index_lists.h"
#include "fbxkit/geometry/polygon_array.h"

namespace fbxkit {

/// The polygons at each edge of a mesh, and the edges of each polygon.
struct FbxEdgeAdjacency {
    FbxIndexLists polygonsOfEdges;  // in polygon order
    FbxIndexLists edgesOfPolygons;  // in the order of the corners at which they start
};

/// How an application subdivides a mesh for display. Nothing here does so.
struct FbxSubdivisionSettings {
    std::int32_t smoothness = 0;
    std::int32_t previewDivisionLevels = 0;
    std::int32_t renderDivisionLevels = 0;
    std::int32_t boundaryRule = 0;
    bool displaySubdivisions = false;
    bool preserveBorders = false;
    bool preserveHardEdges = false;
    bool propagateEdgeHardness = false;
};

/// A surface of polygons, whose corners are control points.
///
///     mesh->InitControlPoints(3);
///     mesh->SetControlPointAt({1, 0, 0, 0}, 1);
///     mesh->SetControlPointAt({0, 1, 0, 0}, 2);
///     mesh->SetUniformPolygons({0, 1, 2}, 3);
///     mesh->GenerateNormals();
///
/// Corners are numbered through the whole mesh, polygon after polygon; such a number is a polygon vertex. An
/// edge is known by the polygon vertex at which it starts. From outside, the corners of a polygon run
/// counter-clockwise.
class FbxMesh : public FbxGeometry {
    FBX_OBJECT_CLASS(FbxMesh, FbxGeometry)
public:
    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kMesh; }

    // Polygons.

    int CountPolygons() const { return polygons.GetCount(); }
    int GetPolygonVertexCount() const { return polygons.GetVertexCount(); }
    // The control point of each corner, and where each polygon starts (see FbxPolygonArray): the way to visit
    // a whole mesh. Files decide what the corners hold: call HasValidCorners, or test each, before using them
    // as indices.

    std::span<std::int32_t> GetPolygonVertices() { return polygons.GetVertices(); }
    std::span<const std::int32_t> GetPolygonVertices() const { return polygons.GetVertices(); }
    std::span<const std::int32_t> GetPolygonStarts() const { return polygons.GetStarts(); }
    const FbxPolygonArray& GetPolygons() const { return polygons; }

    // One polygon. The answer is -1 when the polygon or the corner doesn't exist.

    /// The number of corners.
    int PolygonSizeAt(int polygon) const;
    /// The control point of a corner.
    int PolygonVertexAt(int polygon, int corner) const;
    /// The polygon vertex that is the polygon's first corner.
    int GetPolygonVertexStart(int polygon) const;
    /// A number that applications give to polygons; -1 for none.
    int GetPolygonGroup(int polygon) const;
    void SetPolygonGroup(int polygon, int group);

    /// Whether all polygons have three corners. Also true without polygons.
    bool IsTriangleMesh() const;
    /// Whether a polygon can't be cut into triangles: it has fewer than three corners, or a corner of -1
    /// other than its last. Neighbours on one control point count as one corner. A polygon may come back to a
    /// control point, as one around a hole does.
    bool HasBadPolygons() const;
    /// Whether HasBadPolygons is true because of this polygon. Also true when the polygon doesn't exist.
    bool IsBadPolygon(int polygon) const;
    /// Whether every corner names a control point.
    bool HasValidCorners() const;

    // Building as a whole: new polygons take the place of the present ones. The vectors are taken over.

    /// Takes corners in the layout of files: the last corner of each polygon is stored as its complement
    /// (~corner). Answers HasValidCorners.
    bool SetPolygonsInFileOrder(Vector<std::int32_t>&& corners);
    /// Takes polygons that all have the same number of corners, such as triangles.
    void SetUniformPolygons(Vector<std::int32_t>&& corners, int polygonSize);
    /// Takes polygons as they are and answers the former ones.
    FbxPolygonArray SetPolygons(FbxPolygonArray&& newPolygons);

    // Building polygon by polygon: BeginPolygon, then AddPolygon for each corner, then EndPolygon. The
    // indices of material, texture and texture coordinates go to elements of layer 0; -1 stands for none.

    void BeginPolygon(int material = -1, int texture = -1, int group = -1, bool withTexture = true);
    /// Adds a corner to the polygon that was begun last, despite its name.
    void AddPolygon(int controlPoint, int uv = -1);
    void EndPolygon() {}

    // Elements of layer 0, where older formats keep everything. Those that are missing are made. A channel is
    // one from FbxLayerElement::kFirstChannel to kLastChannel; other numbers do nothing.

    /// Sets the mapping of the material element and makes its indices, all 0.
    void InitMaterialIndices(FbxMappingMode mapping);
    /// Sets the mapping of a channel's texture element and makes its indices, all 0.
    void InitTextureIndices(FbxMappingMode mapping, int channel);
    /// Sets the mapping of a channel's texture coordinates and removes their values.
    void InitTextureUV(FbxMappingMode mapping, int channel);
    /// Replaces the texture coordinates of a channel by `count` times (0, 0).
    void InitTextureUVCount(int count, int channel);
    int GetTextureUVCount(int channel) const;
    /// The texture coordinates of a channel; null when layer 0 has none.
    FbxLayerArray<FbxVec2>* GetChannelUVDirectArray(int channel) const;
    /// The indices of the material element; null when layer 0 has no such element, or one without indices.
    FbxLayerArray<std::int32_t>* GetMaterialIndices() const;

    // Single corners. To visit all corners, make an FbxCornerValues (layer_element.h) instead.

    /// The normal of a corner in the first normal element. False, with `normal` untouched, when there is
    /// none.
    bool CornerNormalAt(int polygon, int corner, FbxVec4& normal) const;
    /// The position of a corner's texture coordinates in the direct array of a channel, in layer 0. -1 when
    /// these aren't mapped by polygon vertex with indices.
    int CornerUVIndexAt(int polygon, int corner, int channel = FbxLayerElement::kDiffuse) const;

    /// Computes the normals of layer 0, of length 1, from the polygons. By polygon vertex the surface looks
    /// faceted; by control point it looks smooth, and larger polygons count for more. `clockwise` is for
    /// polygons whose corners run clockwise from outside. False when there are no polygons, or normals that
    /// `overwrite` doesn't give up.
    bool GenerateNormals(bool overwrite = false, bool byControlPoint = false, bool clockwise = false);
    /// Makes normals by polygon vertex equal where another mesh with the same polygons has equal ones. False,
    /// and no change, when the two meshes differ in more than the values of points and normals.
    bool AlignNormalsWithMesh(const FbxMesh& other);

    // Edges. Files may have none: BuildMeshEdgeArray makes them.

    int GetMeshEdgeCount() const { return static_cast<int>(edges.size()); }
    /// The polygon vertex at which each edge starts.
    std::span<std::int32_t> GetMeshEdges() { return edges; }
    std::span<const std::int32_t> GetMeshEdges() const { return edges; }
    /// Changes the number of edges; new ones start at polygon vertex 0.
    void SetMeshEdgeCount(int count) { edges.resize(count); }
    /// Replaces all edges; the vector is taken over. False when some start at no polygon vertex: they are set
    /// to 0.
    bool SetMeshEdges(Vector<std::int32_t>&& newEdges);
    /// Replaces the edges by one for each side of a polygon. Polygons that share a side share the edge.
    void BuildMeshEdgeArray();
    /// The control points at both ends of an edge; -1 for an edge that doesn't exist or starts at no polygon
    /// vertex.
    void GetMeshEdgeVertices(int edge, int& start, int& end) const;
    /// Finds the polygons of all edges and the edges of all polygons. Makes the edges first when there are
    /// none. Of several edges between the same two points, the first one counts.
    FbxEdgeAdjacency ComputeEdgeAdjacency();

    // Settings.

    const FbxSubdivisionSettings& GetSubdivisionSettings() const { return subdivision; }
    /// Takes the settings over; negative levels become 0.
    void SetSubdivisionSettings(const FbxSubdivisionSettings& settings);

    // Triangulation.

    /// The polygons and the number of control points that a mesh had before it was triangulated.
    struct OriginalTopology {
        FbxPolygonArray polygons;
        std::int32_t controlPointCount = 0;
    };
    const OriginalTopology& GetOriginalTopology() const { return originalTopology; }
    void SetOriginalTopology(OriginalTopology&& topology) { originalTopology = std::move(topology); }

protected:
    void CopyContent(const FbxLayerContainer& other) override;

private:
    FbxElementLayer& GetFirstLayer() { return RequireLayer(0); }
    void InitIndices(int kind, FbxMappingMode mapping, int indexCount);
    Vector<std::int32_t> FindFirstCornersOfSides() const;

    FbxPolygonArray polygons;
    Vector<std::int32_t> edges;
    FbxSubdivisionSettings subdivision;
    OriginalTopology originalTopology;
};

/// The polygon vertices at each control point of a mesh, in ascending order.
class FbxControlPointPolygonVertexLists : public FbxIndexLists {
public:
    FbxControlPointPolygonVertexLists() = default;
    explicit FbxControlPointPolygonVertexLists(const FbxMesh& mesh)
        : FbxIndexLists(mesh.GetControlPointsCount(), mesh.GetPolygonVertices()) {}
};

}  // namespace fbxkit
