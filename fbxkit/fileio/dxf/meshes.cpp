#include "fbxkit/fileio/dxf/meshes.h"

#include <algorithm>
#include <functional>

#include "fbxkit/fileio/dxf/colors.h"
#include "fbxkit/foundation/numbering.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"
#include "fbxkit/shading/surface_lambert.h"

namespace fbxkit {
namespace {

FbxPolygonArray MakePolygons(const FbxDxfFaceList& faces) {
    Vector<std::int32_t> corners;
    Vector<std::int32_t> starts;
    corners.reserve(4 * faces.size());
    starts.reserve(faces.size() + 1);
    starts.push_back(0);
    for (const FbxDxfFace& face : faces) {
        const std::span<const std::int32_t> points = face.GetCorners();
        corners.insert(corners.end(), points.begin(), points.end());
        starts.push_back(static_cast<std::int32_t>(corners.size()));
    }
    FbxPolygonArray polygons;
    polygons.Assign(std::move(corners), std::move(starts));
    return polygons;
}

}  // namespace

void FbxDxfMeshBuilder::Show(const FbxDxfMesh& mesh, FbxNode& node, const FbxDxfInsertColors& colors) {
    if (!mesh.mesh) return;
    node.SetNodeAttribute(mesh.mesh);
    for (const std::int32_t color : mesh.colors) node.AddMaterial(RequireMaterial(colors.Resolve(color)));
}

FbxDxfMesh FbxDxfMeshBuilder::BuildMesh(const FbxDxfGeometry& geometry, const FbxDxfInsertColors& colors) {
    FbxDxfMesh result;
    result.mesh = FbxMesh::CreateInContainer(&scene, "");
    result.mesh->GetControlPointArray().Assign(geometry.GetPoints());
    if (geometry.GetFaces().empty()) return result;
    result.mesh->SetPolygons(MakePolygons(geometry.GetFaces()));
    if (!result.mesh->HasValidCorners()) {
        result.mesh->Destroy();
        status.SetCode(kStatusIndexOutOfRange);
        return {};
    }
    SetMaterials(geometry.GetFaces(), colors, result);
    return result;
}

void FbxDxfMeshBuilder::SetMaterials(const FbxDxfFaceList& faces, const FbxDxfInsertColors& insertColors,
                                     FbxDxfMesh& result) {
    const auto colorOf = [&](const FbxDxfFace& face) { return insertColors.Resolve(face.color); };
    if (std::ranges::all_of(faces, std::logical_not(), colorOf)) return;
    result.mesh->InitMaterialIndices(FbxMappingMode::kByPolygon);
    FbxLayerArray<std::int32_t>& indices = *result.mesh->GetMaterialIndices();
    FbxIndexNumbering colors(FbxDxfInsertColors::kOfInsert + 1);
    for (std::size_t i = 0; i < faces.size(); ++i) {
        const std::int32_t color = colorOf(faces[i]);
        indices[i] = color != 0 ? colors.Add(color) : -1;
    }
    result.colors = colors.GetIndices();
}

FbxSurfaceLambert* FbxDxfMeshBuilder::RequireMaterial(std::int32_t color) {
    FbxSurfaceLambert*& material = materials[static_cast<std::size_t>(color)];
    if (!material) {
        material =
            FbxSurfaceLambert::CreateInContainer(&scene, FbxUtf8StringConcat("Material", materialCount++));
        material->DiffuseColor().Set(FbxDxfColorIndexToRgb(color));
    }
    return material;
}

}  // namespace fbxkit
