#include "loader/texture_placement.h"

#include <algorithm>

#include "fbxkit/geometry/mesh.h"
#include "fbxkit/mathematics/transform_matrix.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/surface_material.h"
#include "fbxkit/shading/texture.h"

namespace fbxkit {
namespace {

/// From the coordinates of the mesh to those in the texture. The identity for null.
FbxTransformMatrix GetPlacement(const FbxTexture* texture) {
    if (!texture) return {};
    const FbxVec3 shift = texture->Translation().Get();
    const FbxVec3 scaling = texture->Scaling().Get();
    const FbxTransformMatrix placement({shift.x, shift.y, 0, 0}, {0, 0, texture->Rotation().Get().z, 0},
                                       {scaling.x, scaling.y, 1, 0});
    constexpr FbxTransformMatrix kExchange({0, 1, 0, 0}, {1, 0, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1});
    return texture->UVSwap().Get() ? placement.Product(kExchange) : placement;
}

bool IsPlaced(const FbxTransformMatrix& placement) {
    return !placement.IsIdentity(0);
}

/// One for each material of the node.
std::vector<FbxTransformMatrix> GetPlacements(const FbxNode& node) {
    std::vector<FbxTransformMatrix> placements;
    for (const FbxSurfaceMaterial* material : node.GetSrcObjects<FbxSurfaceMaterial>())
        placements.push_back(GetPlacement(material->FindProperty("DiffuseColor").GetSrcObject<FbxTexture>()));
    return placements;
}

/// Gives each corner a coordinate of its own: polygons can have materials whose textures differ.
void PlaceCoordinates(const FbxMesh& mesh, std::span<const FbxTransformMatrix> placements,
                      FbxLayerElementUV& element) {
    const FbxLayerElementMaterial* const materials = mesh.GetMaterialElement();
    const bool isAllSame = materials && materials->mappingMode == FbxMappingMode::kAllSame;
    const FbxCornerValues coordinates(&element);
    const std::span<const std::int32_t> points = mesh.GetPolygonVertices();
    const std::span<const std::int32_t> starts = mesh.GetPolygonStarts();
    Vector<FbxVec2> placed(points.size());
    for (int polygon = 0; polygon < mesh.CountPolygons(); ++polygon) {
        const std::int32_t material = materials ? materials->indexArray.Get(isAllSame ? 0 : polygon) : 0;
        const bool isKnown = material >= 0 && material < std::ssize(placements);
        const FbxTransformMatrix placement = isKnown ? placements[material] : FbxTransformMatrix();
        for (std::int32_t corner = starts[polygon]; corner < starts[polygon + 1]; ++corner) {
            const FbxVec2* const found = coordinates.Find(points[corner], corner, polygon);
            if (!found) continue;
            const FbxVec4 place = placement.TransformPoint({found->x, found->y, 0, 1});
            placed[corner] = {place.x, place.y};
        }
    }
    element.mappingMode = FbxMappingMode::kByPolygonVertex;
    element.referenceMode = FbxReferenceMode::kDirect;
    element.RequireDirectArray().Assign(placed);
}

}  // namespace

/// Where several nodes show a mesh, the first whose textures are placed decides.
void FbxPlaceTextures(const FbxScene& scene) {
    const auto isPlaced = [](const FbxTexture* texture) { return IsPlaced(GetPlacement(texture)); };
    if (std::ranges::none_of(scene.GetSrcObjects<FbxTexture>(), isPlaced)) return;
    HashSet<const FbxMesh*> done;
    for (const FbxNode* node : scene.GetSrcObjects<FbxNode>()) {
        const FbxMesh* const mesh = node->GetMesh();
        FbxLayerElementUV* const element = mesh ? mesh->GetUVSetElement() : nullptr;
        if (!element || done.contains(mesh)) continue;
        const std::vector<FbxTransformMatrix> placements = GetPlacements(*node);
        if (std::ranges::none_of(placements, IsPlaced)) continue;
        done.insert(mesh);
        PlaceCoordinates(*mesh, placements, *element);
    }
}

}  // namespace fbxkit
