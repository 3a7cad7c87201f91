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
    /// A mesh names its materials by their positions in the list of the node that shows it.
    struct MaterialUse {
        std::int32_t position;
        std::int32_t triangleCount;
    };
    struct MeshRecord {
        Vector<MaterialUse> materials;  // in the order of their first triangles
        /// The place in `materials` of each triangle's material; empty when all have the first.
        Vector<std::int32_t> materialNumbers;
        std::span<const FbxMemoryVertex> vertices;
        /// The indices of all triangles, group after group. The key is the group of each material: a node may
        /// have one material at several positions, so nodes can group the triangles of a mesh differently.
        std::map<Vector<std::int32_t>, const std::int32_t*> indices;
    };

    void Cut(const FbxMesh& mesh);
    MeshRecord& FindMesh(const FbxMesh& mesh);
    void CollectMaterials(const FbxMesh& mesh, MeshRecord& record) const;
    bool ReserveIndices(const MeshRecord& record, const Vector<std::int32_t>& groupOfMaterial);
    const std::int32_t* IndicesFor(const FbxMesh& mesh, MeshRecord& record,
                                   const Vector<std::int32_t>& groupOfMaterial,
                                   std::span<const FbxMemoryIndexGroup> groups);
    const std::int32_t* WriteTriangles(const FbxMesh& mesh, MeshRecord& record,
                                       std::span<const std::int32_t> groupOfMaterial,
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
