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

std::uint64_t HashPlacements(const FbxMesh& mesh, const Vector<FbxTransformMatrix>& placements) {
    std::uint64_t hash = Hash<const FbxMesh*>()(&mesh);
    for (const FbxTransformMatrix& placement : placements)
        for (int i = 0; i < 16; ++i) hash = FbxPointGrid::MixKey(hash, placement.AsDoubles()[i]);
    return hash;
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

FbxMeshTriangleCollector::FbxMeshTriangleCollector(FbxMemoryImage& image, FbxMaterialTable& materials,
                                                   FbxLoadBudget& load)
    : image(image), load(load), materials(materials), rewriter(image, load) {
    singleMeshes.reserve(kLongestBatch);
}

void FbxMeshTriangleCollector::Add(const FbxNode& node, const FbxMesh& mesh, FbxMemoryNode& record) {
    if (uses.size() == kLongestBatch) WriteBatch();
    FbxMeshArrays& arrays = FindArrays(mesh, texturePlacements.GetForNode(node));
    uses.push_back({&node, &record, &arrays});
    if (arrays.mesh) return;
    arrays.mesh = &mesh;
    newMeshes.push_back(uses.back());
    cornerCount += mesh.GetPolygonVertexCount();
}

/// Answers new arrays, without a mesh, or those that nodes with these placements share.
FbxMeshArrays& FbxMeshTriangleCollector::FindArrays(const FbxMesh& mesh,
                                                    Vector<FbxTransformMatrix> placements) {
    if (mesh.GetNodeCount() <= 1) {
        singleMeshes.emplace_back().placements = std::move(placements);
        return singleMeshes.back();
    }
    const auto isSame = [](const FbxTransformMatrix& a, const FbxTransformMatrix& b) {
        return a.CompareWithin(b, 0) == 0;
    };
    std::list<FbxMeshArrays>& candidates = sharedArrays[HashPlacements(mesh, placements)];
    for (FbxMeshArrays& arrays : candidates) {
        if (arrays.mesh == &mesh && std::ranges::equal(arrays.placements, placements, isSame)) return arrays;
    }
    FbxMeshArrays& arrays = candidates.emplace_back();
    arrays.isCopy = !sharedMeshes.insert(&mesh).second;
    arrays.placements = std::move(placements);
    return arrays;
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
        FbxMeshArrayWriter writer(image, load);
        while (const std::optional<std::size_t> i = numbers.Take()) {
            const auto& [node, record, arrays] = newMeshes[*i];
            writer.CollectMaterials(*arrays);
            if (arrays->materials.empty()) continue;
            const std::int64_t materialCount = CountMaterials(*arrays, *node);
            const Vector<std::int32_t> ids = MaterialIdsOf(arrays->MaterialsFor(materialCount), *node);
            if (writer.WriteTriangles(*arrays, {materialCount, GroupById(ids).groupOfMaterial})) continue;
            arrays->materials.clear();
            arrays->positionCount = 0;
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
    if (!CanReorder(arrays, order)) {
        grouping = KeepApart(ids);
        order.groupOfMaterial = std::move(grouping.groupOfMaterial);
    }

    const std::span groups = image.MakeZeroed<FbxMemoryIndexGroup>(grouping.ids.size());
    for (std::size_t i = 0; i < groups.size(); ++i) groups[i].materialId = grouping.ids[i];
    for (std::size_t i = 0; i < ids.size(); ++i)
        groups[order.groupOfMaterial[i]].triangleCount += materialUses[i].triangleCount;

    if (!groups.empty()) {
        const std::int32_t* indices = IndicesFor(arrays, order);
        if (!indices) return;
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

/// Whether the mesh's indices are worth a copy in this order. The first ones are; nodes with ever other
/// materials then get a group for each place in their list, also where materials are equal.
bool FbxMeshTriangleCollector::CanReorder(const FbxMeshArrays& arrays, const FbxMeshArrays::Order& order) {
    if (arrays.indices.empty() || arrays.indices.contains(order)) return true;
    const std::int64_t needed = 3 * arrays.CountTriangles();
    if (needed > indicesLeft) return false;
    indicesLeft -= needed;
    return true;
}

const std::int32_t* FbxMeshTriangleCollector::IndicesFor(FbxMeshArrays& arrays,
                                                         const FbxMeshArrays::Order& order) {
    if (!arrays.indices.contains(order) && !rewriter.WriteTriangles(arrays, order)) return nullptr;
    return arrays.indices.at(order);
}

}  // namespace fbxkit
