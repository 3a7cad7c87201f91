#pragma once

#include <list>

#include "loader/image_materials.h"
#include "loader/image_mesh_arrays.h"
#include "loader/texture_placement.h"

namespace fbxkit {

class FbxNode;

/// Makes the vertices and triangles of an image from many meshes at once, on several threads. Nodes that show
/// the same mesh share the arrays, unless their textures lie on it differently.
class FbxMeshTriangleCollector {
public:
    /// The materials of the triangles go into the table, in the order of their nodes.
    FbxMeshTriangleCollector(FbxMemoryImage& image, FbxMaterialTable& materials, FbxLoadBudget& load);

    /// Takes on a node that shows a mesh. WriteBatch fills the node's record, at the latest.
    void Add(const FbxNode& node, const FbxMesh& mesh, FbxMemoryNode& record);
    /// Writes the vertices and the triangles for all nodes that were added and aren't written yet.
    void WriteBatch();

private:
    struct Use {
        const FbxNode* node;
        FbxMemoryNode* record;
        FbxMeshArrays* arrays;
    };
    static constexpr std::size_t kLongestBatch = 512;

    FbxMeshArrays& FindArrays(const FbxMesh& mesh, Vector<FbxTransformMatrix> placements);
    void WriteNewMeshes();
    void EmitIndexGroups(const Use& use);
    bool CanReorder(const FbxMeshArrays& arrays, const FbxMeshArrays::Order& order);
    const std::int32_t* IndicesFor(FbxMeshArrays& arrays, const FbxMeshArrays::Order& order);

    FbxMemoryImage& image;
    FbxLoadBudget& load;
    FbxMaterialTable& materials;
    FbxTexturePlacements texturePlacements;
    HashSet<const FbxMesh*> sharedMeshes;
    /// The arrays of shared meshes, by a hash of the mesh and the placements of its textures.
    HashMap<std::uint64_t, std::list<FbxMeshArrays>> sharedArrays;

    // The batch.
    Vector<Use> uses;
    Vector<Use> newMeshes;               // the first use of each mesh
    Vector<FbxMeshArrays> singleMeshes;  // those that only one node shows
    std::size_t cornerCount = 0;         // of all polygons of new meshes

    FbxMeshArrayWriter rewriter;                       // for nodes that need the triangles in another order
    std::int64_t indicesLeft = std::int64_t{1} << 22;  // for CanReorder
};

}  // namespace fbxkit
