#pragma once

#include "fbxkit/fileio/studio3ds/material_converter.h"

namespace fbxkit {

class FbxMesh;
class FbxSurfaceMaterial;

/// Makes meshes of mesh objects, each in the space of its own node.
struct Fbx3dsMeshConverter {
    const Fbx3dsSceneMaterials& materials;
    bool withSmoothingGroups;
    double scale;  // of lengths

    /// Fills a new mesh with the object. Answers the materials that each node of the mesh needs, in the order
    /// of their indices.
    Vector<FbxSurfaceMaterial*> ConvertMesh(const Fbx3dsMeshObject& object, const Fbx3dsPoint& pivot,
                                            FbxMesh& mesh) const;
};

}  // namespace fbxkit
