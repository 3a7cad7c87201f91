#include "loader/image_meshes.h"

#include <algorithm>
#include <cstdio>
#include <numeric>
#include <utility>

#include "fbxkit/geometry/mesh.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/shading/surface_material.h"
#include "loader/image_memory.h"

namespace fbxkit {
namespace {

constexpr std::size_t AsSize(std::int32_t value) {
    return static_cast<std::size_t>(value);
}

std::size_t IndexCountOf(const FbxMemoryIndexGroup& group) {
    return 3 * AsSize(group.triangleCount);
}

/// Numbers values in the order in which they first come.
class DistinctValues {
public:
    std::int32_t NumberOf(std::int32_t value) {
        if (last < values.size() && values[last] == value) return static_cast<std::int32_t>(last);
        const auto [found, isNew] = numbers.try_emplace(value, static_cast<std::int32_t>(values.size()));
        if (isNew) values.push_back(value);
        last = AsSize(found->second);
        return found->second;
    }
    Vector<std::int32_t>& Get() { return values; }

private:
    Vector<std::int32_t> values;
    HashMap<std::int32_t, std::int32_t> numbers;
    std::size_t last = 0;
};

void WarnOfBadPolygons(const FbxMesh& mesh) {
    for (int p = 0; p < mesh.CountPolygons(); ++p) {
        // The Chinese word for polygon and question marks, which hosts expect in GBK.
        if (mesh.PolygonSizeAt(p) != 3 && mesh.IsBadPolygon(p))
            std::fputs("\xB6\xE0\xB1\xDF\xD0\xCE\xA3\xBF\xA3\xBF\xA3\xBF", stdout);
    }
}

/// Null for an element that vertices take no values from.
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

    // Positions with the same material make one group.
    DistinctValues ids;
    Vector<std::int32_t> groupOfMaterial;
    for (const std::int32_t position : meshRecord.materials) {
        const FbxSurfaceMaterial* const material = node.GetMaterial(position);
        groupOfMaterial.push_back(ids.NumberOf(FbxMaterialTable::GetId(material)));
        if (material) materials.Add(*material);
    }
    Vector<std::int32_t>& idOfGroup = ids.Get();
    if (!TakeIndices(meshRecord, groupOfMaterial)) {
        idOfGroup.clear();
        for (const std::int32_t position : meshRecord.materials)
            idOfGroup.push_back(FbxMaterialTable::GetId(node.GetMaterial(position)));
        std::iota(groupOfMaterial.begin(), groupOfMaterial.end(), 0);
    }
    const std::span groups = image.MakeZeroed<FbxMemoryIndexGroup>(idOfGroup.size());
    for (std::size_t i = 0; i < groups.size(); ++i) groups[i].materialId = idOfGroup[i];
    for (std::size_t i = 0; i < groupOfMaterial.size(); ++i)
        groups[AsSize(groupOfMaterial[i])].triangleCount += meshRecord.triangleCounts[i];

    const auto [found, isNew] = meshRecord.indices.try_emplace(std::move(groupOfMaterial));
    if (isNew) found->second = WriteTriangles(mesh, meshRecord, found->first, groups);

    const std::int32_t* indices = found->second;
    for (FbxMemoryIndexGroup& group : groups) {
        group.indices = indices;
        indices += IndexCountOf(group);
    }
    record.vertexCount = static_cast<std::int32_t>(meshRecord.vertices.size());
    record.vertices = meshRecord.vertices.data();
    record.indexGroupCount = static_cast<std::int32_t>(groups.size());
    record.indexGroups = groups.data();
}

/// False when there are too many orders of the triangles already. Each position then makes a group of its
/// own: a few hundred nodes with materials of their own must not copy a large mesh as often.
bool FbxMeshTriangleCollector::TakeIndices(const MeshRecord& record,
                                           const Vector<std::int32_t>& groupOfMaterial) {
    if (record.indices.empty() || record.indices.contains(groupOfMaterial)) return true;
    const std::int64_t needed =
        3 * std::accumulate(record.triangleCounts.begin(), record.triangleCounts.end(), std::int64_t{0});
    if (needed > indicesLeft) return false;
    indicesLeft -= needed;
    return true;
}

void FbxMeshTriangleCollector::Cut(const FbxMesh& mesh) {
    if (cutMesh == &mesh) return;
    if (!triangles.Cut(mesh)) WarnOfBadPolygons(mesh);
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
    // Corners without a control point only come from damaged files. Such a mesh is left without triangles.
    if (mesh.HasValidCorners()) {
        Cut(mesh);
        CollectMaterials(mesh, *record);
    }
    return *record;
}

void FbxMeshTriangleCollector::CollectMaterials(const FbxMesh& mesh, MeshRecord& record) const {
    const FbxLayerElementMaterial* const element = mesh.GetMaterialElement();
    const bool isAllSame = element && element->mappingMode == FbxMappingMode::kAllSame;
    Vector<std::int32_t>& counts = record.triangleCounts;
    Vector<std::int32_t>& numbers = record.materialNumbers;
    DistinctValues materials;
    for (const std::int32_t polygon : triangles.GetPolygons()) {
        const std::int32_t material = element ? element->indexArray.Get(isAllSame ? 0 : polygon) : -1;
        const std::int32_t number = materials.NumberOf(material);
        if (AsSize(number) == counts.size()) {
            // From the second material on it counts who has which.
            if (number == 1) numbers.assign(AsSize(counts[0]), 0);
            counts.push_back(0);
        }
        ++counts[AsSize(number)];
        if (counts.size() > 1) numbers.push_back(number);
    }
    record.materials = std::move(materials.Get());
}

const std::int32_t* FbxMeshTriangleCollector::WriteTriangles(const FbxMesh& mesh, MeshRecord& record,
                                                             std::span<const std::int32_t> groupOfMaterial,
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
    for (std::size_t i = 0; i < corners.size(); i += 3) {
        const std::int32_t material = record.materialNumbers.empty() ? 0 : record.materialNumbers[i / 3];
        std::int32_t*& end = ends[AsSize(groupOfMaterial[AsSize(material)])];
        for (const std::int32_t corner : corners.subspan(i, 3))
            *end++ = places[AsSize(cornerNumbers[AsSize(corner)])];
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
        std::int32_t& number = cornerNumbers[AsSize(corners[i])];
        if (number >= 0) continue;
        const std::int32_t point = points[AsSize(corners[i])];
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
        const FbxVec4& position = points[AsSize(corner.point)];
        const FbxVec4* const found = colours.Find(corner.point, -1, -1);
        const FbxVec4& colour = found ? *found : otherwise;
        vertices[AsSize(places[i])] = {
            .position = {position.x, position.y, position.z},
            .reserved = {},
            .normal = {corner.normal[0], corner.normal[1], corner.normal[2]},
            .uv = {corner.uv[0], corner.uv[1]},
            .colour = {colour.x, colour.y, colour.z, colour.w},
        };
    }
    return vertices;
}

}  // namespace fbxkit
