#pragma once

#include <map>

#include "fbxkit/triangulation/mesh_triangles.h"
#include "loader/image_corners.h"
#include "loader/image_materials.h"

namespace fbxkit {

class FbxMemoryImage;
class FbxNode;

/// Makes vertices and triangles of meshes. Nodes that show the same mesh share the arrays.
class FbxMeshTriangleCollector {
public:
    explicit FbxMeshTriangleCollector(FbxMemoryImage& image) : image(image) {}

    /// Gives the node's record its vertices and its triangles. A polygon that can't be cut into triangles
    /// gets a warning on the standard output and is left out.
    void EmitIndexGroups(const FbxNode& node, const FbxMesh& mesh, FbxMaterialTable& materials,
                         FbxMemoryNode& record);

private:
    /// Materials are positions in the list of whatever node shows the mesh.
    struct MeshRecord {
        Vector<std::int32_t> materials;        // each once, in the order of use
        Vector<std::int32_t> triangleCounts;   // of each material
        Vector<std::int32_t> materialNumbers;  // of each triangle; empty when all have the same
        std::span<const FbxMemoryVertex> vertices;
        /// The triangles, sorted by the groups that the materials belong to. Nodes can differ in that: one
        /// may have the same material at several positions.
        std::map<Vector<std::int32_t>, const std::int32_t*> indices;
    };

    void Cut(const FbxMesh& mesh);
    MeshRecord& FindMesh(const FbxMesh& mesh);
    void CollectMaterials(const FbxMesh& mesh, MeshRecord& record) const;
    bool TakeIndices(const MeshRecord& record, const Vector<std::int32_t>& groupOfMaterial);
    const std::int32_t* WriteTriangles(const FbxMesh& mesh, MeshRecord& record,
                                       std::span<const std::int32_t> groupOfMaterial,
                                       std::span<const FbxMemoryIndexGroup> groups);
    void WeldCorners(const FbxMesh& mesh);
    std::span<const FbxMemoryVertex> WriteVertices(const FbxMesh& mesh, std::span<const std::int32_t> places);

    FbxMemoryImage& image;
    HashMap<const FbxMesh*, MeshRecord> sharedMeshes;
    MeshRecord singleMesh;                             // the last one that only one node shows
    std::int64_t indicesLeft = std::int64_t{1} << 22;  // for further orders of triangles

    // The mesh at work.
    const FbxMesh* cutMesh = nullptr;
    FbxMeshTriangles triangles;
    FbxCornerWelder welder;
    Vector<std::int32_t> cornerNumbers;  // of each polygon vertex; see FbxCornerWelder
};

}  // namespace fbxkit
