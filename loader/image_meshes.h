#pragma once

#include <map>

#include "fbxkit/triangulation/mesh_triangles.h"
#include "loader/image_corners.h"
#include "loader/image_materials.h"

namespace fbxkit {

class FbxMemoryImage;
class FbxNode;

/// Makes the vertices and triangles of an image from meshes. Nodes that show the same mesh share the arrays.
class FbxMeshTriangleCollector {
public:
    explicit FbxMeshTriangleCollector(FbxMemoryImage& image) : image(image) {}

    /// Writes the vertices and the triangles of the node's mesh into the node's record, and the materials of
    /// the triangles into the table. Polygons that can't be cut into triangles are left out.
    void EmitIndexGroups(const FbxNode& node, const FbxMesh& mesh, FbxMaterialTable& materials,
                         FbxMemoryNode& record);

private:
    /// The order in which the triangles of a mesh are written.
    struct Order {
        std::int64_t materialCount;  // of the node, up to the positionCount of the mesh
        Vector<std::int32_t> groupOfMaterial;
        auto operator<=>(const Order&) const = default;
    };
    /// A mesh names its materials by their positions in the list of the node that shows it.
    struct MaterialUse {
        std::int32_t position;
        std::int32_t triangleCount;
    };
    using MaterialUses = Vector<MaterialUse>;  // in the order of their first triangles
    struct MeshRecord {
        MaterialUses materials;
        std::int64_t positionCount = 0;  // one more than the last position
        /// The materials for nodes that have fewer than positionCount, by that number. All positions that
        /// such a node lacks are one.
        std::map<std::int64_t, MaterialUses> fewerMaterials;
        /// The place in `materials` of each triangle's material; empty when all have the first.
        Vector<std::int32_t> materialNumbers;
        std::span<const FbxMemoryVertex> vertices;
        /// The indices of all triangles, group after group. Nodes can group the triangles of a mesh
        /// differently: they may have one material at several positions.
        std::map<Order, const std::int32_t*> indices;
    };

    void Cut(const FbxMesh& mesh);
    MeshRecord& FindMesh(const FbxMesh& mesh);
    void CollectMaterials(const FbxMesh& mesh, MeshRecord& record) const;
    static const MaterialUses& MaterialsFor(MeshRecord& record, std::int64_t materialCount);
    bool ReserveIndices(const MeshRecord& record, const Order& order);
    const std::int32_t* IndicesFor(const FbxMesh& mesh, MeshRecord& record, const Order& order,
                                   std::span<const FbxMemoryIndexGroup> groups);
    const std::int32_t* WriteTriangles(const FbxMesh& mesh, MeshRecord& record, const Order& order,
                                       std::span<const FbxMemoryIndexGroup> groups);
    void WeldCorners(const FbxMesh& mesh);
    std::span<const FbxMemoryVertex> WriteVertices(const FbxMesh& mesh, std::span<const std::int32_t> places);

    FbxMemoryImage& image;
    HashMap<const FbxMesh*, MeshRecord> sharedMeshes;
    MeshRecord singleMesh;                             // the last mesh that only one node shows
    std::int64_t indicesLeft = std::int64_t{1} << 22;  // for ReserveIndices

    // Of the mesh whose arrays are being made.
    const FbxMesh* cutMesh = nullptr;  // the one that `triangles` holds
    FbxMeshTriangles triangles;
    FbxCornerWelder welder;
    Vector<std::int32_t> cornerNumbers;  // of each polygon vertex, as FbxCornerWelder::Add gave them
};

}  // namespace fbxkit
