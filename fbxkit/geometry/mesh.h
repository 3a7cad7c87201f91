#pragma once

#include "fbxkit/geometry/geometry.h"
#include "fbxkit/geometry/index_lists.h"
#include "fbxkit/geometry/polygon_array.h"

namespace fbxkit {

/// Which polygons meet at an edge, and which edges a polygon has.
struct FbxEdgeAdjacency {
    FbxIndexLists polygonsOfEdges;  // in polygon order
    FbxIndexLists edgesOfPolygons;  // in the order of the corners at which they start
};

/// How a mesh is subdivided for display.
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

/// A surface of polygons.
///
/// Corners are numbered through the whole mesh, polygon after polygon; such a number is a polygon vertex. An
/// edge is known by the polygon vertex at which it starts.
class FbxMesh : public FbxGeometry {
    FBX_OBJECT_CLASS(FbxMesh, FbxGeometry)
public:
    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kMesh; }

    // Polygons. Questions about one that doesn't exist are answered with -1.

    int CountPolygons() const { return polygons.GetCount(); }
    int GetPolygonVertexCount() const { return polygons.GetVertexCount(); }
    /// The control point of each corner, and where each polygon starts (see FbxPolygonArray). This is the way
    /// to visit a whole mesh. Files decide what the corners hold: test them before using them as indices.
    std::span<std::int32_t> GetPolygonVertices() { return polygons.GetVertices(); }
    std::span<const std::int32_t> GetPolygonVertices() const { return polygons.GetVertices(); }
    std::span<const std::int32_t> GetPolygonStarts() const { return polygons.GetStarts(); }
    const FbxPolygonArray& GetPolygons() const { return polygons; }

    int PolygonSizeAt(int polygon) const;
    int PolygonVertexAt(int polygon, int corner) const;
    int GetPolygonVertexStart(int polygon) const;
    int GetPolygonGroup(int polygon) const;
    void SetPolygonGroup(int polygon, int group);

    /// Also true without polygons.
    bool IsTriangleMesh() const;
    /// Whether a polygon can't be cut into triangles: it has fewer than three corners, comes back to a
    /// control point, or has a corner of -1 other than its last. Neighbours on one control point count as one
    /// corner.
    bool HasBadPolygons() const;
    bool IsBadPolygon(int polygon) const;
    /// Whether every corner names a control point.
    bool HasValidCorners() const;

    // Building as a whole. The vectors are taken over.

    /// The layout of files: the last corner of each polygon is stored as its complement. Answers
    /// HasValidCorners.
    bool SetPolygonsInFileOrder(Vector<std::int32_t>&& corners);
    /// Polygons of one size, such as triangles.
    void SetUniformPolygons(Vector<std::int32_t>&& corners, int polygonSize);
    /// Answers the former ones.
    FbxPolygonArray SetPolygons(FbxPolygonArray&& newPolygons);

    // Building polygon by polygon. The indices go to layer 0: that of the material, of a texture of the
    // diffuse channel, and of the texture coordinates.

    void BeginPolygon(int material = -1, int texture = -1, int group = -1, bool withTexture = true);
    void AddPolygon(int controlPoint, int uv = -1);
    void EndPolygon() {}

    // Layer 0, where older formats keep everything. Elements that are missing are made.

    void InitMaterialIndices(FbxMappingMode mapping);
    void InitTextureIndices(FbxMappingMode mapping, int channel);
    void InitTextureUV(FbxMappingMode mapping, int channel);
    void InitTextureUVCount(int count, int channel);
    int GetTextureUVCount(int channel) const;
    /// Null without the element.
    FbxLayerArray<FbxVec2>* GetChannelUVDirectArray(int channel) const;
    /// Null unless layer 0 has materials by index.
    FbxLayerArray<std::int32_t>* GetMaterialIndices() const;

    // What corners have. To visit all corners, make an FbxCornerValues (layer_element.h) instead.

    /// From the first normal element. False, with the normal untouched, when it has none for the corner.
    bool CornerNormalAt(int polygon, int corner, FbxVec4& normal) const;
    /// From layer 0, when it has UVs by polygon vertex and index; else -1.
    int CornerUVIndexAt(int polygon, int corner, int channel = FbxLayerElement::kDiffuse) const;

    /// Makes layer 0's normals from the polygons, larger ones counting for more where several meet. False
    /// when there is nothing to do: no polygons, or normals that aren't to be overwritten.
    bool GenerateNormals(bool overwrite = false, bool byControlPoint = false, bool clockwise = false);
    /// Smooths the corner normals of this mesh where those of another one with the same polygons are smooth.
    /// False when the two differ in more than the values of their normals.
    bool AlignNormalsWithMesh(const FbxMesh& other);

    // Edges.

    int GetMeshEdgeCount() const { return static_cast<int>(edges.size()); }
    /// The polygon vertex at which each edge starts.
    std::span<std::int32_t> GetMeshEdges() { return edges; }
    std::span<const std::int32_t> GetMeshEdges() const { return edges; }
    /// New ones start at polygon vertex 0.
    void SetMeshEdgeCount(int count) { edges.resize(static_cast<std::size_t>(count)); }
    /// Takes the vector over. False when some start at no polygon vertex; they are set to 0.
    bool SetMeshEdges(Vector<std::int32_t>&& newEdges);
    /// One edge for each side of the polygons, however many share it.
    void BuildMeshEdgeArray();
    /// The control points at both ends; -1 for an edge that leads nowhere.
    void GetMeshEdgeVertices(int edge, int& start, int& end) const;
    /// Builds the edges when there are none. Where several edges join the same points, the first one counts.
    FbxEdgeAdjacency ComputeEdgeAdjacency();

    // Settings.

    const FbxSubdivisionSettings& GetSubdivisionSettings() const { return subdivision; }
    /// Negative levels become 0.
    void SetSubdivisionSettings(const FbxSubdivisionSettings& settings);

    // Triangulation.

    /// What a triangulated mesh was made from.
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

/// For each control point of a mesh the polygon vertices that use it, ascending.
class FbxControlPointPolygonVertexLists : public FbxIndexLists {
public:
    FbxControlPointPolygonVertexLists() = default;
    explicit FbxControlPointPolygonVertexLists(const FbxMesh& mesh)
        : FbxIndexLists(mesh.GetControlPointsCount(), mesh.GetPolygonVertices()) {}
};

}  // namespace fbxkit
