#include "loader/image_meshes.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "fbxkit/foundation/numbering.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/shading/surface_material.h"
#include "loader/image_memory.h"

namespace fbxkit {
namespace {

std::size_t IndexCountOf(const FbxMemoryIndexGroup& group) {
    return std::size_t{3} * group.triangleCount;
}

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

/// The place in a list of materials for each position, where all positions from `materialCount` on are one.
class MaterialNumbering {
public:
    explicit MaterialNumbering(std::int64_t materialCount) : materialCount(materialCount) {}

    std::int32_t Add(std::int32_t position) {
        return numbering.Add(position < materialCount ? position : -1);
    }

private:
    std::int64_t materialCount;
    FbxNumbering<std::int32_t> numbering;
};

/// The element, or null when its mapping is none of the modes or it has no values.
template <class Element>
const Element* WithMapping(const Element* element, std::initializer_list<FbxMappingMode> modes) {
    const bool isUsable =
        element && element->directArray && std::ranges::count(modes, element->mappingMode) > 0;
    return isUsable ? element : nullptr;
}

}  // namespace

void FbxMeshTriangleCollector::EmitIndexGroups(const FbxNode& node, const FbxMesh& mesh,
                                               FbxMaterialTable& materials, FbxMemoryNode& record) {
    MeshRecord& meshRecord = FindMesh(mesh);
    const std::int64_t materialCount =
        std::min<std::int64_t>(node.GetMaterialCount(), meshRecord.positionCount);
    const MaterialUses& uses = MaterialsFor(meshRecord, materialCount);
    Vector<std::int32_t> ids;
    for (const MaterialUse& use : uses) {
        const FbxSurfaceMaterial* const material = node.GetMaterial(use.position);
        ids.push_back(FbxMaterialTable::GetId(material));
        if (material) materials.Add(*material);
    }
    Grouping grouping = GroupById(ids);
    Order order{materialCount, std::move(grouping.groupOfMaterial)};
    if (!ReserveIndices(meshRecord, order)) {
        grouping = KeepApart(ids);
        order.groupOfMaterial = std::move(grouping.groupOfMaterial);
    }

    const std::span groups = image.MakeZeroed<FbxMemoryIndexGroup>(grouping.ids.size());
    for (std::size_t i = 0; i < groups.size(); ++i) groups[i].materialId = grouping.ids[i];
    for (std::size_t i = 0; i < ids.size(); ++i)
        groups[order.groupOfMaterial[i]].triangleCount += uses[i].triangleCount;

    const std::int32_t* indices = IndicesFor(mesh, meshRecord, order, groups);
    for (FbxMemoryIndexGroup& group : groups) {
        group.indices = indices;
        indices += IndexCountOf(group);
    }
    record.vertexCount = static_cast<std::int32_t>(meshRecord.vertices.size());
    record.vertices = meshRecord.vertices.data();
    record.indexGroupCount = static_cast<std::int32_t>(groups.size());
    record.indexGroups = groups.data();
}

/// The materials of a mesh for a node that has so many. A file can let thousands of nodes with one material
/// each show a mesh that names thousands: going through them all for each node would take minutes.
const FbxMeshTriangleCollector::MaterialUses& FbxMeshTriangleCollector::MaterialsFor(
    MeshRecord& record, std::int64_t materialCount) {
    if (materialCount == record.positionCount) return record.materials;
    const auto [found, isNew] = record.fewerMaterials.try_emplace(materialCount);
    MaterialUses& uses = found->second;
    if (!isNew) return uses;
    MaterialNumbering numbering(materialCount);
    for (const MaterialUse& use : record.materials) {
        const std::int32_t number = numbering.Add(use.position);
        if (number == std::ssize(uses)) uses.push_back({use.position, 0});
        uses[number].triangleCount += use.triangleCount;
    }
    return uses;
}

/// Whether the image may hold the mesh's indices in this order. Each further order is a copy of them: a few
/// hundred nodes, each with other materials, could copy a large mesh as often.
bool FbxMeshTriangleCollector::ReserveIndices(const MeshRecord& record, const Order& order) {
    if (record.indices.empty() || record.indices.contains(order)) return true;
    std::int64_t needed = 0;
    for (const MaterialUse& use : record.materials) needed += std::int64_t{3} * use.triangleCount;
    if (needed > indicesLeft) return false;
    indicesLeft -= needed;
    return true;
}

const std::int32_t* FbxMeshTriangleCollector::IndicesFor(const FbxMesh& mesh, MeshRecord& record,
                                                         const Order& order,
                                                         std::span<const FbxMemoryIndexGroup> groups) {
    const auto [found, isNew] = record.indices.try_emplace(order);
    if (isNew) found->second = WriteTriangles(mesh, record, order, groups);
    return found->second;
}

void FbxMeshTriangleCollector::Cut(const FbxMesh& mesh) {
    if (cutMesh == &mesh) return;
    triangles.Cut(mesh);
    cutMesh = &mesh;
}

FbxMeshTriangleCollector::MeshRecord& FbxMeshTriangleCollector::FindMesh(const FbxMesh& mesh) {
    MeshRecord* record = &singleMesh;
    if (mesh.GetNodeCount() > 1) {
        const auto [found, isNew] = sharedMeshes.try_emplace(&mesh);
        record = &found->second;
        if (!isNew) return *record;
    } else {
        singleMesh = {};
    }
    Cut(mesh);
    CollectMaterials(mesh, *record);
    return *record;
}

void FbxMeshTriangleCollector::CollectMaterials(const FbxMesh& mesh, MeshRecord& record) const {
    const FbxLayerElementMaterial* const element = mesh.GetMaterialElement();
    const bool isAllSame = element && element->mappingMode == FbxMappingMode::kAllSame;
    Vector<std::int32_t>& numbers = record.materialNumbers;
    FbxNumbering<std::int32_t> positions;
    for (const std::int32_t polygon : triangles.GetPolygons()) {
        // Negative ones are no position. Without an element all polygons have the first material of their node.
        const std::int32_t position =
            element ? std::max(element->indexArray.Get(isAllSame ? 0 : polygon), -1) : 0;
        const std::int32_t number = positions.Add(position);
        if (number == std::ssize(record.materials)) {
            // Only from the second material on are the numbers needed.
            if (number == 1) numbers.assign(record.materials[0].triangleCount, 0);
            record.materials.push_back({position, 0});
            record.positionCount = std::max(record.positionCount, std::int64_t{position} + 1);
        }
        ++record.materials[number].triangleCount;
        if (record.materials.size() > 1) numbers.push_back(number);
    }
}

const std::int32_t* FbxMeshTriangleCollector::WriteTriangles(const FbxMesh& mesh, MeshRecord& record,
                                                             const Order& order,
                                                             std::span<const FbxMemoryIndexGroup> groups) {
    if (groups.empty()) return nullptr;
    Cut(mesh);
    WeldCorners(mesh);
    const std::span<const std::int32_t> places = welder.SortByPoint();
    const std::span<const std::int32_t> corners = triangles.GetCorners();
    const std::span indices = image.MakeUnwritten<std::int32_t>(corners.size());

    Vector<std::int32_t*> ends;  // of what each group has so far
    std::int32_t* start = indices.data();
    for (const FbxMemoryIndexGroup& group : groups)
        ends.push_back(std::exchange(start, start + IndexCountOf(group)));
    Vector<std::int32_t> groupOfMaterial;
    MaterialNumbering numbering(order.materialCount);
    for (const MaterialUse& use : record.materials)
        groupOfMaterial.push_back(order.groupOfMaterial[numbering.Add(use.position)]);
    for (std::size_t i = 0; i < corners.size(); i += 3) {
        const std::int32_t material = record.materialNumbers.empty() ? 0 : record.materialNumbers[i / 3];
        std::int32_t*& end = ends[groupOfMaterial[material]];
        for (const std::int32_t corner : corners.subspan(i, 3)) *end++ = places[cornerNumbers[corner]];
    }
    if (record.vertices.empty()) record.vertices = WriteVertices(mesh, places);
    return indices.data();
}

void FbxMeshTriangleCollector::WeldCorners(const FbxMesh& mesh) {
    using enum FbxMappingMode;
    const FbxCornerValues normals(
        WithMapping(mesh.GetNormalElement(), {kByControlPoint, kByPolygonVertex, kByPolygon}));
    const FbxCornerValues uvs(WithMapping(mesh.GetUVSetElement(), {kByControlPoint, kByPolygonVertex}));
    const std::span<const std::int32_t> points = mesh.GetPolygonVertices();
    const std::span<const std::int32_t> corners = triangles.GetCorners();
    const std::span<const std::int32_t> polygons = triangles.GetPolygons();

    welder.Begin(mesh.GetControlPoints().size());
    cornerNumbers.assign(points.size(), -1);
    for (std::size_t i = 0; i < corners.size(); ++i) {
        std::int32_t& number = cornerNumbers[corners[i]];
        if (number >= 0) continue;
        const std::int32_t point = points[corners[i]];
        const FbxVec4* const normal = normals.Find(point, corners[i], polygons[i / 3]);
        const FbxVec2* const uv = uvs.Find(point, corners[i], polygons[i / 3]);
        number = welder.Add(point, normal ? *normal : FbxVec4(), uv ? *uv : FbxVec2());
    }
}

std::span<const FbxMemoryVertex> FbxMeshTriangleCollector::WriteVertices(
    const FbxMesh& mesh, std::span<const std::int32_t> places) {
    const FbxLayerElementVertexColor* const element = mesh.GetVertexColorElement();
    const bool hasColours = element && element->mappingMode == FbxMappingMode::kByControlPoint &&
                            element->referenceMode != FbxReferenceMode::kIndex;
    const FbxVec4 otherwise = hasColours ? FbxVec4() : FbxVec4(1, 1, 1, 1);
    const FbxCornerValues colours(WithMapping(element, {FbxMappingMode::kByControlPoint}));

    const std::span<const FbxVec4> points = mesh.GetControlPoints();
    const std::span vertices = image.MakeUnwritten<FbxMemoryVertex>(places.size());
    for (std::size_t i = 0; i < places.size(); ++i) {
        const FbxCornerWelder::Corner& corner = welder.GetCorners()[i];
        const FbxVec4& position = points[corner.point];
        const FbxVec4* const found = colours.Find(corner.point, -1, -1);
        const FbxVec4& colour = found ? *found : otherwise;
        FbxMemoryVertex& vertex = vertices[places[i]];
        vertex = {
            .position = {position.x, position.y, position.z},
            .reserved = {},
            .normal = {corner.normal[0], corner.normal[1], corner.normal[2]},
            .uv = {corner.uv[0], corner.uv[1]},
            .colour = {colour.x, colour.y, colour.z, colour.w},
        };
        FbxMakeFinite(vertex.position);
        FbxMakeFinite(vertex.normal);
        FbxMakeFinite(vertex.uv);
        FbxMakeFinite(vertex.colour);
    }
    return vertices;
}

}  // namespace fbxkit
