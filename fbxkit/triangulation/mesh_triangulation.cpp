// Meshes get triangles in the place of their polygons, and all that belongs to these follows.
#include <algorithm>
#include <numeric>
#include <optional>
#include <utility>

#include "fbxkit/deformation/geometry_weighted_map.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/triangulation/geometry_reshaper.h"
#include "fbxkit/triangulation/smoothing_groups.h"

namespace fbxkit {
namespace {

bool HasValues(const FbxLayerElement& element) {
    return element.referenceMode != FbxReferenceMode::kDirect || element.directArray;
}

/// Replaces smooth edges by smoothing groups of polygons, since the triangles will have other edges.
void TurnSmoothEdgesIntoGroups(FbxMesh& mesh, FbxLoadBudget& load) {
    std::optional<FbxEdgeAdjacency> adjacency;
    for (int i = 0; i < mesh.GetLayerCount(); ++i) {
        FbxLayerElementSmoothing* const element = mesh.GetLayer(i)->GetSmoothing();
        if (!element || element->mappingMode != FbxMappingMode::kByEdge ||
            element->referenceMode != FbxReferenceMode::kDirect || !element->directArray ||
            element->directArray->IsEmpty())
            continue;
        if (!adjacency) adjacency = mesh.ComputeEdgeAdjacency();
        FbxLayerArray<std::int32_t>& smoothing = element->RequireDirectArray();
        const Vector<std::int32_t> groups = FbxComputeSmoothingGroups(*adjacency, smoothing, load);
        if (groups.empty()) continue;
        smoothing.Assign(groups);
        element->mappingMode = FbxMappingMode::kByPolygon;
    }
}

/// Gives material elements indices, which readers of triangles expect.
void GiveMaterialsIndices(FbxMesh& mesh) {
    for (int i = 0; i < mesh.GetLayerCount(); ++i) {
        FbxLayerElementMaterial* const element = mesh.GetLayer(i)->GetMaterials();
        if (!element || element->referenceMode != FbxReferenceMode::kDirect || !element->directArray)
            continue;
        element->referenceMode = FbxReferenceMode::kIndexToDirect;
        element->indexArray.Resize(element->directArray->GetCount());
        std::iota(element->indexArray.begin(), element->indexArray.end(), 0);
    }
}

/// The elements that follow polygons and corners, each once: several places in the layers may hold one.
/// Holes, creases, visibility and user data aren't among them.
Vector<FbxLayerElement*> CollectElements(const FbxMesh& mesh) {
    using enum FbxLayerElement::Kind;
    Vector<FbxLayerElement*> elements;
    const auto add = [&](FbxLayerElement* element) {
        if (element && HasValues(*element)) elements.push_back(element);
    };
    for (int i = 0; i < mesh.GetLayerCount(); ++i) {
        const FbxElementLayer& layer = *mesh.GetLayer(i);
        for (int kind = kNormal; kind <= kSmoothing; ++kind) add(layer.GetElementOfKind(kind));
        for (int channel = kFirstChannel; channel <= kLastChannel; ++channel) {
            add(layer.GetChannelTextures(channel));
            add(layer.GetChannelUVs(channel));
        }
    }
    std::ranges::sort(elements);
    elements.erase(std::unique(elements.begin(), elements.end()), elements.end());
    return elements;
}

/// Gives target shapes normals for the corners of triangles in the place of those for the corners of
/// polygons. A shape that belongs to several meshes or channels may have them already; then their number
/// tells.
void RemapShapeNormals(const FbxMesh& mesh, const FbxMeshTriangles& triangles) {
    for (const FbxShape* shape : mesh.CollectShapes()) {
        for (int i = 0; i < shape->GetLayerCount(); ++i) {
            FbxLayerElementNormal* const normals = shape->GetLayer(i)->GetNormals();
            if (!normals || normals->mappingMode != FbxMappingMode::kByPolygonVertex || !HasValues(*normals))
                continue;
            const int count = normals->referenceMode == FbxReferenceMode::kDirect
                                  ? normals->directArray->GetCount()
                                  : normals->indexArray.GetCount();
            if (count == mesh.GetPolygonVertexCount())
                normals->RemapForTriangles(triangles.GetCorners(), triangles.GetPolygons());
        }
    }
}

/// The edges of the triangulated mesh. The sides of polygons keep their numbers as edges, and the sides that
/// their triangles share follow.
Vector<std::int32_t> CarryEdges(const FbxMesh& mesh, const FbxMeshTriangles& triangles) {
    const std::span<const std::int32_t> starts = mesh.GetPolygonStarts();
    const std::span<const std::int32_t> vertices = mesh.GetPolygonVertices();
    const std::span<const std::int32_t> corners = triangles.GetCorners();
    const std::span<const std::int32_t> polygons = triangles.GetPolygons();
    Vector<std::int32_t> edges(mesh.GetMeshEdges().begin(), mesh.GetMeshEdges().end());
    Vector<std::int32_t> cornersOfSides(mesh.GetPolygonVertexCount());
    for (std::size_t corner = 0; corner < corners.size(); ++corner) {
        const std::size_t triangle = corner / 3, place = corner % 3;
        const std::int32_t polygon = polygons[triangle];
        const std::int32_t from = corners[corner], to = corners[3 * triangle + (place + 1) % 3];
        // Corners that repeat this one belong to the same side.
        const auto nextOf = [&](std::int32_t c) {
            return c + 1 == starts[polygon + 1] ? starts[polygon] : c + 1;
        };
        std::int32_t next = nextOf(from);
        while (next != from && vertices[next] == vertices[from]) next = nextOf(next);
        const bool isFirst = triangle == 0 || polygons[triangle - 1] != polygon;
        if (to == next) {
            for (std::int32_t c = from; c != to; c = nextOf(c))
                cornersOfSides[c] = static_cast<std::int32_t>(corner);
        } else if (place == (isFirst ? 2u : 1u)) {  // where the zigzag goes on to the next triangle
            edges.push_back(static_cast<std::int32_t>(corner));
        }
    }
    for (std::int32_t& edge : std::span(edges).first(mesh.GetMeshEdgeCount()))
        if (static_cast<std::size_t>(edge) < cornersOfSides.size()) edge = cornersOfSides[edge];
    return edges;
}

Vector<std::int32_t> GetControlPointsOf(std::span<const std::int32_t> corners, const FbxMesh& mesh) {
    Vector<std::int32_t> points(corners.size());
    std::ranges::transform(corners, points.begin(),
                           [vertices = mesh.GetPolygonVertices()](int corner) { return vertices[corner]; });
    return points;
}

}  // namespace

bool FbxGeometryReshaper::TriangulateInPlace(FbxMesh& mesh, bool legacy) {
    using Pattern = FbxMeshTriangles::Pattern;
    if (!triangles.Cut(mesh, legacy ? Pattern::kZigzag : Pattern::kFitting)) return false;

    const bool hasEdges = mesh.GetMeshEdgeCount() > 0;
    Vector<std::int32_t> edges;
    if (hasEdges && legacy) edges = CarryEdges(mesh, triangles);
    TurnSmoothEdgesIntoGroups(mesh, load);
    GiveMaterialsIndices(mesh);
    for (FbxLayerElement* element : CollectElements(mesh))
        element->RemapForTriangles(triangles.GetCorners(), triangles.GetPolygons());
    RemapShapeNormals(mesh, triangles);

    FbxPolygonArray polygons;
    polygons.AssignUniform(GetControlPointsOf(triangles.GetCorners(), mesh), 3);
    mesh.SetOriginalTopology({mesh.SetPolygons(std::move(polygons)), mesh.GetControlPointsCount()});
    mesh.SetMeshEdges(std::move(edges));
    if (hasEdges && !legacy) mesh.BuildMeshEdgeArray();
    return true;
}

FbxMesh* FbxGeometryReshaper::TriangulateCopy(const FbxMesh* mesh, bool legacy) {
    if (!mesh) return nullptr;
    const FbxLoadBudget::Scope scope(*manager);
    FbxMesh* const copy = FbxMesh::Create(manager, {});
    copy->Copy(*mesh);
    for (const FbxGeometryWeightedMap* map : mesh->GetSrcObjects<FbxGeometryWeightedMap>())
        map->CopyTo(*copy);
    if (TriangulateInPlace(*copy, legacy)) return copy;
    copy->Destroy();
    return nullptr;
}

}  // namespace fbxkit
