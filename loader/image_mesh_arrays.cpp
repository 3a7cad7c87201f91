#include "loader/image_mesh_arrays.h"

#include <algorithm>
#include <utility>

#include "fbxkit/foundation/numbering.h"
#include "fbxkit/geometry/mesh.h"
#include "loader/image_memory.h"

namespace fbxkit {
namespace {

constexpr char kCopies[] = "copies of meshes";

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

// A file can let thousands of nodes with one material each show a mesh that names thousands: going through
// them all for each node would take minutes.
const FbxMeshArrays::MaterialUses& FbxMeshArrays::MaterialsFor(std::int64_t materialCount) {
    if (materialCount == positionCount) return materials;
    const auto [found, isNew] = fewerMaterials.try_emplace(materialCount);
    MaterialUses& uses = found->second;
    if (!isNew) return uses;
    MaterialNumbering numbering(materialCount);
    for (const MaterialUse& use : materials) {
        const std::int32_t number = numbering.Add(use.position);
        if (number == std::ssize(uses)) uses.push_back({use.position, 0});
        uses[number].triangleCount += use.triangleCount;
    }
    return uses;
}

std::int64_t FbxMeshArrays::CountTriangles() const {
    std::int64_t count = 0;
    for (const MaterialUse& use : materials) count += use.triangleCount;
    return count;
}

FbxVec2 FbxMeshArrays::PlaceTexture(const FbxVec2& uv, std::size_t triangle) const {
    const std::int32_t position = materials[GetMaterialNumber(triangle)].position;
    if (position < 0 || position >= std::ssize(placements)) return uv;
    const FbxVec4 place = placements[position].TransformPoint({uv.x, uv.y, 0, 1});
    return {place.x, place.y};
}

void FbxMeshArrayWriter::Cut(const FbxMesh& mesh) {
    if (cutMesh == &mesh) return;
    triangles.Cut(mesh);
    cutMesh = &mesh;
}

/// Takes the time for a mesh that was written before from the load, which pays for the memory when its size
/// is known.
bool FbxMeshArrayWriter::PayForWork(const FbxMesh& mesh) {
    constexpr std::int64_t kNanosecondsPerCorner = 40;  // to cut, weld and write it
    return load.SpendTime(kNanosecondsPerCorner * mesh.GetPolygonVertexCount(), kCopies);
}

void FbxMeshArrayWriter::CollectMaterials(FbxMeshArrays& arrays) {
    const FbxMesh& mesh = *arrays.mesh;
    if (arrays.isCopy && !PayForWork(mesh)) return;
    cutMesh = nullptr;  // what this costs must not depend on what the same thread wrote before
    Cut(mesh);
    const FbxLayerElementMaterial* const element = mesh.GetMaterialElement();
    const bool isAllSame = element && element->mappingMode == FbxMappingMode::kAllSame;
    Vector<std::int32_t>& numbers = arrays.materialNumbers;
    FbxNumbering<std::int32_t> positions;
    for (const std::int32_t polygon : triangles.GetPolygons()) {
        // Negative ones are no position. Without an element all polygons have their node's first material.
        const std::int32_t position =
            element ? std::max(element->indexArray.Get(isAllSame ? 0 : polygon), -1) : 0;
        const std::int32_t number = positions.Add(position);
        if (number == std::ssize(arrays.materials)) {
            // Only from the second material on are the numbers needed.
            if (number == 1) numbers.assign(arrays.materials[0].triangleCount, 0);
            arrays.materials.push_back({position, 0});
            arrays.positionCount = std::max(arrays.positionCount, std::int64_t{position} + 1);
        }
        ++arrays.materials[number].triangleCount;
        if (arrays.materials.size() > 1) numbers.push_back(number);
    }
}

bool FbxMeshArrayWriter::WriteTriangles(FbxMeshArrays& arrays, const FbxMeshArrays::Order& order) {
    const FbxMesh& mesh = *arrays.mesh;
    const bool isReordered = !arrays.indices.empty();
    if (isReordered && !PayForWork(mesh)) return false;
    Cut(mesh);
    // Polygons that were affordable the first time can be too expensive now.
    if (triangles.GetCount() != arrays.CountTriangles()) return false;
    WeldCorners(arrays);
    const std::size_t vertexCount = arrays.vertices.empty() ? welder.GetCorners().size() : 0;
    const std::size_t size =
        vertexCount * sizeof(FbxMemoryVertex) + triangles.GetCorners().size() * sizeof(std::int32_t);
    if ((isReordered || arrays.isCopy) && !load.Spend(static_cast<std::int64_t>(size), kCopies)) return false;
    const std::span<const std::int32_t> places = welder.SortByPoint();
    const std::span<const std::int32_t> corners = triangles.GetCorners();
    const std::span indices = image.MakeUnwritten<std::int32_t>(corners.size());

    Vector<std::int32_t> groupOfMaterial;                // for each of `arrays.materials`
    Vector<std::size_t> sizes(arrays.materials.size());  // of the groups; there can be fewer
    MaterialNumbering numbering(order.materialCount);
    for (const FbxMeshArrays::MaterialUse& use : arrays.materials) {
        groupOfMaterial.push_back(order.groupOfMaterial[numbering.Add(use.position)]);
        sizes[groupOfMaterial.back()] += std::size_t{3} * use.triangleCount;
    }
    Vector<std::int32_t*> ends;  // of what each group has so far
    std::int32_t* start = indices.data();
    for (const std::size_t size : sizes) ends.push_back(std::exchange(start, start + size));
    for (std::size_t i = 0; i < corners.size(); i += 3) {
        std::int32_t*& end = ends[groupOfMaterial[arrays.GetMaterialNumber(i / 3)]];
        for (const std::int32_t corner : corners.subspan(i, 3)) *end++ = places[cornerNumbers[corner]];
    }
    if (arrays.vertices.empty()) arrays.vertices = WriteVertices(mesh, places);
    arrays.indices[order] = indices.data();
    return true;
}

void FbxMeshArrayWriter::WeldCorners(const FbxMeshArrays& arrays) {
    const FbxMesh& mesh = *arrays.mesh;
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
        const FbxVec2* const found = uvs.Find(point, corners[i], polygons[i / 3]);
        FbxVec2 uv = found ? *found : FbxVec2();
        if (found && !arrays.placements.empty()) uv = arrays.PlaceTexture(uv, i / 3);
        number = welder.Add(point, normal ? *normal : FbxVec4(), uv);
    }
}

std::span<const FbxMemoryVertex> FbxMeshArrayWriter::WriteVertices(const FbxMesh& mesh,
                                                                   std::span<const std::int32_t> places) {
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
