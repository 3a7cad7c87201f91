#include "loader/image_meshes.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "fbxkit/foundation/numbering.h"
#include "fbxkit/foundation/parallel.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/shading/surface_material.h"
#include "loader/image_memory.h"

namespace fbxkit {
namespace {

/// How the materials of a mesh make index groups.
struct Grouping {
    Vector<std::int32_t> groupOfMaterial;
    Vector<std::int32_t> ids;  // the material id of each group
};

/// Materials with the same id make one group.
Grouping GroupById(const Vector<std::int32_t>& ids) {
    Grouping grouping;
    FbxNumbering<std::int32_t> distinct;
    for (const std::int32_t id : ids) grouping.groupOfMaterial.push_back(distinct.Add(id));
    grouping.ids = distinct.GetValues();
    return grouping;
}

/// Each material makes a group of its own.
Grouping KeepApart(const Vector<std::int32_t>& ids) {
    Grouping grouping{Vector<std::int32_t>(ids.size()), ids};
    std::iota(grouping.groupOfMaterial.begin(), grouping.groupOfMaterial.end(), 0);
    return grouping;
}

/// The number of a node's materials, up to the last one that the mesh can name.
std::int64_t CountMaterials(const FbxMeshArrays& arrays, const FbxNode& node) {
    return std::min<std::int64_t>(node.GetMaterialCount(), arrays.positionCount);
}

/// The ids of a mesh's materials on a node.
Vector<std::int32_t> MaterialIdsOf(const FbxMeshArrays::MaterialUses& uses, const FbxNode& node) {
    Vector<std::int32_t> ids;
    for (const FbxMeshArrays::MaterialUse& use : uses)
        ids.push_back(FbxMaterialTable::GetId(node.GetMaterial(use.position)));
    return ids;
}

}  // namespace

FbxMeshTriangleCollector::FbxMeshTriangleCollector(FbxMemoryImage& image, FbxMaterialTable& materials)
    : image(image), materials(materials), rewriter(image) {
    singleMeshes.reserve(kLongestBatch);
}

void FbxMeshTriangleCollector::Add(const FbxNode& node, const FbxMesh& mesh, FbxMemoryNode& record) {
    if (uses.size() == kLongestBatch) WriteBatch();
    Vector<FbxTransformMatrix> placements = texturePlacements.GetForNode(node);
    FbxMeshArrays& arrays = FindArrays(mesh, placements);
    uses.push_back({&node, &record, &arrays});
    if (arrays.mesh) return;
    arrays.mesh = &mesh;
    arrays.placements = std::move(placements);
    newMeshes.push_back(uses.back());
    cornerCount += mesh.GetPolygonVertexCount();
}

/// Answers new arrays, without a mesh, or those that nodes with these placements share. When a file asks for
/// too many copies of a mesh, further nodes get the first.
FbxMeshArrays& FbxMeshTriangleCollector::FindArrays(const FbxMesh& mesh,
                                                    const Vector<FbxTransformMatrix>& placements) {
    constexpr std::size_t kMostCopies = 64;  // all of which are compared
    if (mesh.GetNodeCount() <= 1) return singleMeshes.emplace_back();
    std::list<FbxMeshArrays>& known = sharedMeshes[&mesh];
    const auto isSame = [](const FbxTransformMatrix& a, const FbxTransformMatrix& b) {
        return a.CompareWithin(b, 0) == 0;
    };
    for (FbxMeshArrays& arrays : known) {
        if (std::ranges::equal(arrays.placements, placements, isSame)) return arrays;
    }
    if (known.empty()) return known.emplace_back();
    if (known.size() == kMostCopies || mesh.GetPolygonVertexCount() > copiedCornersLeft) return known.front();
    copiedCornersLeft -= mesh.GetPolygonVertexCount();
    return known.emplace_back();
}

void FbxMeshTriangleCollector::WriteBatch() {
    WriteNewMeshes();
    for (const Use& use : uses) EmitIndexGroups(use);
    uses.clear();
    singleMeshes.clear();
}

/// Writes the arrays of each mesh as the first node that shows it needs them.
void FbxMeshTriangleCollector::WriteNewMeshes() {
    constexpr std::size_t kBytesPerCorner = 64;
    FbxShareWork(newMeshes.size(), cornerCount * kBytesPerCorner, [&](FbxSharedNumbers& numbers) {
        FbxMeshArrayWriter writer(image);
        while (const std::optional<std::size_t> i = numbers.Take()) {
            const auto& [node, record, arrays] = newMeshes[*i];
            writer.CollectMaterials(*arrays);
            if (arrays->materials.empty()) continue;
            const std::int64_t materialCount = CountMaterials(*arrays, *node);
            const Vector<std::int32_t> ids = MaterialIdsOf(arrays->MaterialsFor(materialCount), *node);
            writer.WriteTriangles(*arrays, {materialCount, GroupById(ids).groupOfMaterial});
        }
    });
    newMeshes.clear();
    cornerCount = 0;
}

void FbxMeshTriangleCollector::EmitIndexGroups(const Use& use) {
    FbxMeshArrays& arrays = *use.arrays;
    const std::int64_t materialCount = CountMaterials(arrays, *use.node);
    const FbxMeshArrays::MaterialUses& materialUses = arrays.MaterialsFor(materialCount);
    for (const FbxMeshArrays::MaterialUse& materialUse : materialUses) {
        if (const FbxSurfaceMaterial* const material = use.node->GetMaterial(materialUse.position))
            materials.Add(*material);
    }
    const Vector<std::int32_t> ids = MaterialIdsOf(materialUses, *use.node);
    Grouping grouping = GroupById(ids);
    FbxMeshArrays::Order order{materialCount, std::move(grouping.groupOfMaterial)};
    if (!ReserveIndices(arrays, order)) {
        grouping = KeepApart(ids);
        order.groupOfMaterial = std::move(grouping.groupOfMaterial);
    }

    const std::span groups = image.MakeZeroed<FbxMemoryIndexGroup>(grouping.ids.size());
    for (std::size_t i = 0; i < groups.size(); ++i) groups[i].materialId = grouping.ids[i];
    for (std::size_t i = 0; i < ids.size(); ++i)
        groups[order.groupOfMaterial[i]].triangleCount += materialUses[i].triangleCount;

    if (!groups.empty()) {
        const std::int32_t* indices = IndicesFor(arrays, order);
        for (FbxMemoryIndexGroup& group : groups) {
            group.indices = indices;
            indices += std::size_t{3} * group.triangleCount;
        }
    }
    use.record->vertexCount = static_cast<std::int32_t>(arrays.vertices.size());
    use.record->vertices = arrays.vertices.data();
    use.record->indexGroupCount = static_cast<std::int32_t>(groups.size());
    use.record->indexGroups = groups.data();
}

/// Whether the image may hold the mesh's indices in this order. Each further order is a copy of them: a few
/// hundred nodes, each with other materials, could copy a large mesh as often.
bool FbxMeshTriangleCollector::ReserveIndices(const FbxMeshArrays& arrays,
                                              const FbxMeshArrays::Order& order) {
    if (arrays.indices.empty() || arrays.indices.contains(order)) return true;
    std::int64_t needed = 0;
    for (const FbxMeshArrays::MaterialUse& use : arrays.materials)
        needed += std::int64_t{3} * use.triangleCount;
    if (needed > indicesLeft) return false;
    indicesLeft -= needed;
    return true;
}

const std::int32_t* FbxMeshTriangleCollector::IndicesFor(FbxMeshArrays& arrays,
                                                         const FbxMeshArrays::Order& order) {
    if (!arrays.indices.contains(order)) rewriter.WriteTriangles(arrays, order);
    return arrays.indices.at(order);
}

}  // namespace fbxkit
