#pragma once

#include <array>

#include "fbxkit/fileio/dxf/geometry.h"

namespace fbxkit {

class FbxMesh;
class FbxNode;
class FbxResultStatus;
class FbxScene;
class FbxSurfaceLambert;

/// A mesh and the colours of the materials that its polygons have by index. Any number of nodes can share it,
/// each with materials of its own for the colours of an INSERT.
struct FbxDxfMesh {
    FbxMesh* mesh = nullptr;
    Vector<std::int32_t> colors;
};

/// Makes meshes with a material for each colour; all meshes of a file share the materials. Faces that nothing
/// gives a colour have none.
class FbxDxfMeshBuilder {
public:
    FbxDxfMeshBuilder(FbxScene& scene, FbxResultStatus& status) : scene(scene), status(status) {}

    /// Makes a mesh of the faces. Those of a block can take some of the colours of its INSERT. When a face
    /// has a corner without a point, the result has no mesh and the status tells.
    FbxDxfMesh BuildMesh(const FbxDxfGeometry& geometry, const FbxDxfInsertColors& colors = {});
    /// Makes a node show the mesh, if there is one, in the colours of an INSERT.
    void Show(const FbxDxfMesh& mesh, FbxNode& node, const FbxDxfInsertColors& colors = {});

private:
    FbxSurfaceLambert* RequireMaterial(std::int32_t color);
    void SetMaterials(const FbxDxfFaceList& faces, const FbxDxfInsertColors& insertColors,
                      FbxDxfMesh& result);

    FbxScene& scene;
    FbxResultStatus& status;
    std::array<FbxSurfaceLambert*, 256> materials = {};  // by colour number
    std::int32_t materialCount = 0;
};

}  // namespace fbxkit
