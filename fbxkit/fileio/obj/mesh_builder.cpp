#include "fbxkit/fileio/obj/mesh_builder.h"

#include <algorithm>
#include <numeric>

#include "fbxkit/geometry/mesh.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/surface_lambert.h"

namespace fbxkit {
namespace {

using enum FbxMappingMode;

void SortBySmoothingGroup(FbxObjGroup& group) {
    if (std::ranges::is_sorted(group.faces, {}, &FbxObjFace::smoothingGroup)) return;
    std::ranges::stable_sort(group.faces, {}, &FbxObjFace::smoothingGroup);
    FbxDynArray<FbxObjCorner> corners;
    corners.Reserve(group.corners.ItemCount());
    for (FbxObjFace& face : group.faces) {
        const std::span<const FbxObjCorner> own(&group.corners[face.firstCorner], face.cornerCount);
        face.firstCorner = corners.ItemCount();
        corners.Append(own);
    }
    group.corners = std::move(corners);
}

void BuildSmoothing(const FbxObjGroup& group, FbxMesh& mesh) {
    const auto isSmooth = [](const FbxObjFace& face) { return face.smoothingGroup != 0; };
    if (std::ranges::none_of(group.faces, isSmooth)) return;
    auto& element =
        mesh.RequireLayer(0).RequireElement<FbxLayerElementSmoothing>(FbxLayerElement::kSmoothing);
    element.mappingMode = kByPolygon;
    element.referenceMode = FbxReferenceMode::kDirect;
    FbxLayerArray<std::int32_t>& values = element.RequireDirectArray();
    values.Resize(group.faces.ItemCount());
    std::ranges::transform(group.faces, values.begin(), &FbxObjFace::smoothingGroup);
}

}  // namespace

FbxObjMeshBuilder::FbxObjMeshBuilder(FbxKitManager& manager, const FbxObjVertices& vertices,
                                     const Vector<FbxObjLook>& looks, bool hasLibraries)
    : manager(manager),
      vertices(vertices),
      looks(looks),
      hasLibraries(hasLibraries),
      controlPoints(vertices.positions.size()),
      materials(looks.size()) {}

FbxMesh* FbxObjMeshBuilder::BuildMesh(FbxObjGroup& group, FbxNode& node) {
    SortBySmoothingGroup(group);
    FbxMesh* const mesh = FbxMesh::Create(&manager, "");
    BuildPolygons(group, *mesh);
    BuildColors(*mesh);
    BuildMaterials(group, *mesh, node);
    BuildTextureCoordinates(group, *mesh);
    BuildNormals(group, *mesh);
    BuildSmoothing(group, *mesh);
    return mesh;
}

void FbxObjMeshBuilder::BuildPolygons(const FbxObjGroup& group, FbxMesh& mesh) {
    controlPoints.Clear();
    Vector<std::int32_t> corners(group.corners.size());
    std::ranges::transform(group.corners, corners.begin(),
                           [&](const FbxObjCorner& corner) { return controlPoints.Add(corner.position); });
    Vector<std::int32_t> starts(group.faces.size() + 1);
    std::ranges::transform(group.faces, starts.begin(), &FbxObjFace::firstCorner);
    starts.back() = group.corners.ItemCount();
    FbxPolygonArray polygons;
    polygons.Assign(std::move(corners), std::move(starts));
    mesh.SetPolygons(std::move(polygons));

    const Vector<std::int32_t>& positions = controlPoints.GetIndices();
    mesh.InitControlPoints(static_cast<int>(positions.size()));
    std::ranges::transform(positions, mesh.GetControlPoints().begin(),
                           [&](std::int32_t position) { return vertices.positions[position]; });
}

void FbxObjMeshBuilder::BuildColors(FbxMesh& mesh) const {
    if (vertices.colors.empty()) return;
    auto& element =
        mesh.RequireLayer(0).RequireElement<FbxLayerElementVertexColor>(FbxLayerElement::kVertexColor);
    element.mappingMode = kByControlPoint;
    element.referenceMode = FbxReferenceMode::kDirect;
    FbxLayerArray<FbxVec4>& values = element.RequireDirectArray();
    values.Resize(mesh.GetControlPointsCount());
    std::ranges::transform(controlPoints.GetIndices(), values.begin(), [&](std::int32_t position) {
        return position < std::ssize(vertices.colors) ? vertices.colors[position] : FbxVec4(1, 1, 1, 1);
    });
}

/// A corner without texture coordinate gets that of the corner before it.
void FbxObjMeshBuilder::BuildTextureCoordinates(const FbxObjGroup& group, FbxMesh& mesh) const {
    if (vertices.textureCoordinates.IsEmpty()) return;
    mesh.InitTextureUV(kByPolygonVertex, FbxLayerElement::kDiffuse);
    FbxLayerElementUV& element = *mesh.GetLayer(0)->GetChannelUVs(FbxLayerElement::kDiffuse);
    element.indexArray.Resize(group.corners.ItemCount());
    std::iota(element.indexArray.begin(), element.indexArray.end(), 0);
    FbxLayerArray<FbxVec2>& values = element.RequireDirectArray();
    values.Resize(group.corners.ItemCount());
    FbxVec2 current;
    std::ranges::transform(group.corners, values.begin(), [&](const FbxObjCorner& corner) {
        if (corner.textureCoordinate >= 0) current = vertices.textureCoordinates[corner.textureCoordinate];
        return current;
    });
}

/// Only when every corner has one.
void FbxObjMeshBuilder::BuildNormals(const FbxObjGroup& group, FbxMesh& mesh) const {
    const auto lacksNormal = [](const FbxObjCorner& corner) { return corner.normal < 0; };
    if (std::ranges::any_of(group.corners, lacksNormal)) return;
    mesh.InitNormals(group.corners.ItemCount());
    mesh.GetNormalElement()->mappingMode = kByPolygonVertex;
    std::ranges::transform(group.corners, mesh.GetNormalsDirectArray()->begin(),
                           [&](const FbxObjCorner& corner) { return vertices.normals[corner.normal]; });
}

void FbxObjMeshBuilder::BuildMaterials(const FbxObjGroup& group, FbxMesh& mesh, FbxNode& node) {
    mesh.InitMaterialIndices(hasLibraries ? kByPolygon : kAllSame);
    if (!hasLibraries) return;
    materials.Clear();
    std::ranges::transform(group.faces, mesh.GetMaterialIndices()->begin(), [&](const FbxObjFace& face) {
        return face.look == kNoLook ? -1 : materials.Add(face.look);
    });
    for (const std::int32_t look : materials.GetIndices()) node.ConnectSrcObject(LookAt(look).material);
    BuildTextures(group, mesh);
}

void FbxObjMeshBuilder::BuildTextures(const FbxObjGroup& group, FbxMesh& mesh) const {
    const auto hasTexture = [&](const FbxObjFace& face) { return LookAt(face.look).texture != nullptr; };
    const auto texturedFaces = std::ranges::count_if(group.faces, hasTexture);
    if (texturedFaces == 0) return;

    Vector<FbxObject*> textures;
    if (texturedFaces < group.faces.ItemCount()) {
        FbxTexture* const noTexture = FbxTexture::Create(&manager, "_empty_");
        noTexture->SetDefaultAlpha(0);
        textures.push_back(noTexture);
    }
    Vector<std::int32_t> positions;  // in that list, by material
    for (const std::int32_t look : materials.GetIndices()) {
        FbxFileTexture* const texture = LookAt(look).texture;
        positions.push_back(texture ? static_cast<std::int32_t>(textures.size()) : 0);
        if (texture) textures.push_back(texture);
    }

    mesh.InitTextureIndices(kByPolygon, FbxLayerElement::kDiffuse);
    FbxLayerElementTexture& element = *mesh.GetLayer(0)->GetChannelTextures(FbxLayerElement::kDiffuse);
    element.RequireDirectArray().Assign(textures);
    for (FbxObject* texture : textures) mesh.ConnectSrcObject(texture);
    std::ranges::transform(group.faces, *mesh.GetMaterialIndices(), element.indexArray.begin(),
                           [&](const FbxObjFace& face, std::int32_t material) {
                               return face.look == kNoLook ? 0
                                                           : positions[static_cast<std::size_t>(material)];
                           });
}

}  // namespace fbxkit
