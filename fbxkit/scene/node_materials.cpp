// The materials that a node gives its geometry.
#include "fbxkit/scene/node.h"
#include "fbxkit/shading/surface_material.h"

namespace fbxkit {

int FbxNode::AddMaterial(FbxSurfaceMaterial* material) {
    ConnectSrcObject(material);
    return GetMaterialCount() - 1;
}

bool FbxNode::RemoveMaterial(FbxSurfaceMaterial* material) {
    return DisconnectSrcObject(material);
}

void FbxNode::RemoveAllMaterials() {
    RootProperty().DisconnectAllSrcObjects<FbxSurfaceMaterial>();
}

int FbxNode::GetMaterialCount() const {
    return GetSrcObjectCount<FbxSurfaceMaterial>();
}

FbxSurfaceMaterial* FbxNode::GetMaterial(int index) const {
    return GetSrcObject<FbxSurfaceMaterial>(index);
}

int FbxNode::GetMaterialIndexByName(std::string_view name) const {
    for (int i = 0; const FbxSurfaceMaterial* material = GetMaterial(i); ++i) {
        if (name == material->GetName()) return i;
    }
    return -1;
}

}  // namespace fbxkit
