#include "fbxkit/fileio/studio3ds/mesh_converter.h"

#include <algorithm>

#include "fbxkit/fileio/studio3ds/scene_axes.h"
#include "fbxkit/foundation/numbering.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/mathematics/transform_matrix.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/surface_phong.h"

namespace fbxkit {
namespace {

using Face = Fbx3dsMeshObject::Face;

// Control points

/// Where a vertex is used by faces of groups that have nothing in common, it becomes several control points.
class SmoothVertices {
public:
    explicit SmoothVertices(const Fbx3dsMeshObject& object) : points(object.vertices.size()) {
        for (std::size_t i = 0; i < points.size(); ++i) points[i].vertex = static_cast<std::int32_t>(i);
        for (std::size_t f = 0; f < object.faces.size(); ++f) {
            for (const std::uint16_t vertex : object.faces[f].vertices)
                Use(vertex, object.smoothingGroups[f]);
        }
    }

    int GetCount() const { return static_cast<int>(points.size()); }
    std::int32_t GetVertex(std::size_t point) const { return points[point].vertex; }
    std::int32_t Find(std::uint16_t vertex, std::uint32_t groups) const {
        std::int32_t point = vertex;
        while (point >= 0 && !points[At(point)].Has(groups)) point = points[At(point)].next;
        return point;
    }

private:
    struct Point {
        std::int32_t vertex;
        std::uint32_t groups = 0;
        std::int32_t next = -1;  // of the same vertex
        bool isUsed = false;

        bool Has(std::uint32_t others) const {
            return isUsed && ((groups & others) != 0 || (groups == 0 && others == 0));
        }
    };
    static std::size_t At(std::int32_t point) { return static_cast<std::size_t>(point); }

    /// Chains stay short: a new point has a group that those before it lack, or none.
    void Use(std::uint16_t vertex, std::uint32_t groups) {
        std::int32_t point = Find(vertex, groups);
        if (point < 0) {
            point = vertex;
            if (points[At(point)].isUsed) {
                while (points[At(point)].next >= 0) point = points[At(point)].next;
                points[At(point)].next = GetCount();
                point = GetCount();
                points.push_back({.vertex = vertex});
            }
        }
        points[At(point)].groups |= groups;
        points[At(point)].isUsed = true;
    }

    Vector<Point> points;
};

/// The vertices in the object's own space, with the pivot at its origin.
Vector<FbxVec4> ConvertVertices(const Fbx3dsMeshObject& object, const Fbx3dsPoint& pivot, double scale) {
    FbxTransformMatrix toLocal;
    if (object.localMatrix) {
        for (int row = 0; row < 4; ++row) {
            const Fbx3dsPoint& axis = (*object.localMatrix)[static_cast<std::size_t>(row)];
            toLocal.SetRow(row, {axis.x, axis.y, axis.z, row == 3 ? 1.0 : 0.0});
        }
        toLocal = toLocal.Inverted();
    }
    // Nodes don't mirror. Objects that were mirrored do it in their own space.
    const double side = toLocal.HasNonNegativeDeterminant() ? 1 : -1;
    Vector<FbxVec4> vertices;
    vertices.reserve(object.vertices.size());
    for (const Fbx3dsPoint& vertex : object.vertices) {
        const FbxVec4 local = toLocal.TransformPoint({vertex.x, vertex.y, vertex.z, 1});
        vertices.emplace_back((side * local.x - pivot.x) * scale, (local.z - pivot.z) * scale,
                              (pivot.y - local.y) * scale, 1);
    }
    return vertices;
}

/// Answers the vertex of each corner.
Vector<std::int32_t> ConvertPoints(const Fbx3dsMeshObject& object, bool withSmoothingGroups,
                                   std::span<const FbxVec4> vertices, FbxMesh& mesh) {
    Vector<std::int32_t> vertexIndices;
    vertexIndices.reserve(object.faces.size() * 3);
    for (const Face& face : object.faces)
        vertexIndices.insert(vertexIndices.end(), std::begin(face.vertices), std::end(face.vertices));

    if (!withSmoothingGroups || object.smoothingGroups.empty()) {
        mesh.GetControlPointArray().Assign(vertices);
        mesh.SetUniformPolygons(Vector<std::int32_t>(vertexIndices), 3);
        return vertexIndices;
    }
    const SmoothVertices smooth(object);
    mesh.InitControlPoints(smooth.GetCount());
    const std::span<FbxVec4> points = mesh.GetControlPoints();
    for (std::size_t i = 0; i < points.size(); ++i)
        points[i] = vertices[static_cast<std::size_t>(smooth.GetVertex(i))];
    Vector<std::int32_t> corners;
    corners.reserve(vertexIndices.size());
    for (std::size_t f = 0; f < object.faces.size(); ++f) {
        for (const std::uint16_t vertex : object.faces[f].vertices)
            corners.push_back(smooth.Find(vertex, object.smoothingGroups[f]));
    }
    mesh.SetUniformPolygons(std::move(corners), 3);
    return vertexIndices;
}

// Elements

template <class Element>
Element& MakeElement(FbxMesh& mesh, int layer, int kind, FbxMappingMode mapping,
                     std::span<const std::int32_t> indices) {
    auto& element = mesh.RequireLayer(layer).RequireElement<Element>(kind);
    element.mappingMode = mapping;
    element.referenceMode = FbxReferenceMode::kIndexToDirect;
    element.indexArray.Assign(indices);
    return element;
}

void AddUVs(const Fbx3dsMeshObject& object, std::span<const std::int32_t> vertexIndices, int layer,
            FbxMesh& mesh) {
    auto& uvs = MakeElement<FbxLayerElementUV>(mesh, layer, FbxLayerElement::kUV,
                                               FbxMappingMode::kByPolygonVertex, vertexIndices)
                    .RequireDirectArray();
    uvs.Resize(static_cast<std::int64_t>(object.vertices.size()));
    for (std::size_t i = 0; i < object.texVerts.size(); ++i)
        uvs[i] = {object.texVerts[i].u, object.texVerts[i].v};
}

/// The materials of a mesh and their textures, by the indices that its polygons have.
struct Surfaces {
    Surfaces(const Fbx3dsMeshObject& object, const Fbx3dsSceneMaterials& sceneMaterials)
        : ofFaces(object.faces.size()) {
        for (const Fbx3dsMaterialGroup& group : object.materialGroups) {
            const auto found = sceneMaterials.find(group.materialName);
            if (found == sceneMaterials.end()) continue;
            const Fbx3dsSceneMaterial& source = found->second;
            const std::int32_t index = materials.Add(source.material);
            if (index == std::ssize(textureIndices[0])) {
                const bool hasUVs = !object.texVerts.empty();
                for (std::size_t map = 0; map < textureIndices.size(); ++map)
                    textureIndices[map].push_back(hasUVs ? AddTexture(source.textures[map]) : -1);
            }
            for (const std::uint16_t face : group.faces) {
                if (face < ofFaces.size()) ofFaces[face] = index;
            }
        }
    }

    bool HasSecondMap() const {
        return std::ranges::any_of(textureIndices[1], [](std::int32_t index) { return index >= 0; });
    }
    /// Where a material has two maps, the second one is in the lower layer.
    Vector<std::int32_t> GetTexturesOfFaces(int layer) const {
        Vector<std::int32_t> result;
        result.reserve(ofFaces.size());
        for (const std::int32_t surface : ofFaces) {
            const std::int32_t first = textureIndices[0][static_cast<std::size_t>(surface)];
            const std::int32_t second = textureIndices[1][static_cast<std::size_t>(surface)];
            const std::int32_t lower = second >= 0 ? second : first;
            result.push_back(layer == 0 ? lower : second >= 0 ? first : -1);
        }
        return result;
    }

    Vector<std::int32_t> ofFaces;
    FbxNumbering<FbxSurfaceMaterial*> materials;
    Vector<FbxObject*> textures;

private:
    std::int32_t AddTexture(FbxFileTexture* texture) {
        if (!texture) return -1;
        textures.push_back(texture);
        return static_cast<std::int32_t>(textures.size()) - 1;
    }

    std::array<Vector<std::int32_t>, 2> textureIndices;  // of each material's maps
};

void AddTextures(const Surfaces& surfaces, int layer, FbxMesh& mesh) {
    auto& element =
        MakeElement<FbxLayerElementTexture>(mesh, layer, FbxLayerElement::kDiffuse,
                                            FbxMappingMode::kByPolygon, surfaces.GetTexturesOfFaces(layer));
    element.RequireDirectArray().Assign(surfaces.textures);
    if (layer != 0) element.blendMode = FbxBlendMode::kAdd;
}

}  // namespace

Vector<FbxSurfaceMaterial*> Fbx3dsMeshConverter::ConvertMesh(const Fbx3dsMeshObject& object,
                                                             const Fbx3dsPoint& pivot, FbxMesh& mesh) const {
    if (object.faces.empty()) return {};
    const Vector<std::int32_t> vertexIndices =
        ConvertPoints(object, withSmoothingGroups, ConvertVertices(object, pivot, scale), mesh);
    mesh.GenerateNormals(true, true);

    const Surfaces surfaces(object, materials);
    for (FbxObject* texture : surfaces.textures) mesh.ConnectSrcObject(texture);
    const int layerCount = surfaces.HasSecondMap() ? 2 : 1;
    for (int layer = 0; layer < layerCount; ++layer) {
        MakeElement<FbxLayerElementMaterial>(mesh, layer, FbxLayerElement::kMaterial,
                                             FbxMappingMode::kByPolygon, surfaces.ofFaces);
        AddUVs(object, vertexIndices, layer, mesh);
        if (!surfaces.textures.empty()) AddTextures(surfaces, layer, mesh);
    }
    return surfaces.materials.GetValues();
}

}  // namespace fbxkit
