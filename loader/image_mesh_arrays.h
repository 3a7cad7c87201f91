#pragma once

#include <map>
#include <span>

#include "fbxkit/mathematics/transform_matrix.h"
#include "fbxkit/triangulation/mesh_triangles.h"
#include "loader/image_corners.h"
#include "loader/meshloom.h"

namespace fbxkit {

class FbxMemoryImage;
class FbxMesh;

/// What an image has of one mesh.
struct FbxMeshArrays {
    /// A mesh names its materials by their positions in the list of the node that shows it.
    struct MaterialUse {
        std::int32_t position;
        std::int32_t triangleCount;
    };
    using MaterialUses = Vector<MaterialUse>;  // in the order of their first triangles
    /// The order in which the triangles are written.
    struct Order {
        std::int64_t materialCount;            // of the node, up to positionCount
        Vector<std::int32_t> groupOfMaterial;  // for each of MaterialsFor
        auto operator<=>(const Order&) const = default;
    };

    /// The materials for a node that has `materialCount`, which is at most positionCount. All positions that
    /// the node lacks are one.
    const MaterialUses& MaterialsFor(std::int64_t materialCount);
    std::int64_t CountTriangles() const;
    /// The place in `materials` of a triangle's material.
    std::int32_t GetMaterialNumber(std::size_t triangle) const {
        return materialNumbers.empty() ? 0 : materialNumbers[triangle];
    }
    /// The texture coordinates of a triangle's corner as its material has them.
    FbxVec2 PlaceTexture(const FbxVec2& uv, std::size_t triangle) const;

    const FbxMesh* mesh = nullptr;
    bool isCopy = false;  // of others that have the mesh with other placements
    /// What is done to the texture coordinates of triangles, by the positions of their materials; nothing for
    /// those behind the last entry.
    Vector<FbxTransformMatrix> placements;
    MaterialUses materials;
    std::int64_t positionCount = 0;                       // one more than the last position
    std::map<std::int64_t, MaterialUses> fewerMaterials;  // what MaterialsFor found, by its materialCount
    /// For GetMaterialNumber; empty when all triangles have the first material.
    Vector<std::int32_t> materialNumbers;
    std::span<const FbxMemoryVertex> vertices;
    /// The indices of all triangles, group after group. Nodes can group the triangles of a mesh differently:
    /// they may have one material at several positions.
    std::map<Order, const std::int32_t*> indices;
};

/// Makes the vertices and triangles of an image from meshes. Each thread has a writer of its own; keep it for
/// many meshes, since it reuses its memory.
class FbxMeshArrayWriter {
public:
    FbxMeshArrayWriter(FbxMemoryImage& image, FbxLoadBudget& load)
        : image(image), load(load), triangles(&load) {}

    /// Finds the materials of the mesh's triangles. Polygons that can't be cut into triangles are left out,
    /// and copies that the load can't afford have none.
    void CollectMaterials(FbxMeshArrays& arrays);
    /// Writes the indices of a mesh with materials in the given order, and the vertices unless they are
    /// there. False when the load can't afford them: it pays for all but the first ones of a mesh.
    bool WriteTriangles(FbxMeshArrays& arrays, const FbxMeshArrays::Order& order);

private:
    void Cut(const FbxMesh& mesh);
    bool PayForWork(const FbxMesh& mesh);
    void WeldCorners(const FbxMeshArrays& arrays);
    std::span<const FbxMemoryVertex> WriteVertices(const FbxMesh& mesh, std::span<const std::int32_t> places);

    FbxMemoryImage& image;
    FbxLoadBudget& load;
    const FbxMesh* cutMesh = nullptr;  // the one that `triangles` holds
    FbxMeshTriangles triangles;
    FbxCornerWelder welder;
    Vector<std::int32_t> cornerNumbers;  // of each polygon vertex, as FbxCornerWelder::Add gave them
};

}  // namespace fbxkit
