#pragma once

#include <cstdint>

#include "fbxkit/fileio/obj/material_libraries.h"
#include "fbxkit/foundation/dyn_array.h"
#include "fbxkit/foundation/numbering.h"
#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

class FbxMesh;
class FbxNode;

/// The lists of a file that its faces choose from.
struct FbxObjVertices {
    FbxDynArray<FbxVec4> positions;
    Vector<FbxVec4> colors;  // of the positions, as far as they have any; white for the rest
    FbxDynArray<FbxVec2> textureCoordinates;
    FbxDynArray<FbxVec4> normals;
};

/// The corner of a face: its positions in the lists of FbxObjVertices, -1 for what it lacks. Every corner has
/// a position.
struct FbxObjCorner {
    std::int32_t position;
    std::int32_t textureCoordinate;
    std::int32_t normal;
};

struct FbxObjFace {
    std::int32_t firstCorner;
    std::int32_t cornerCount;
    std::int32_t smoothingGroup;
    std::int32_t look;
};

/// The faces that become one mesh.
struct FbxObjGroup {
    FbxDynArray<FbxObjCorner> corners;
    FbxDynArray<FbxObjFace> faces;
};

class FbxObjMeshBuilder {
public:
    /// The index of the look that faces without a material have.
    static constexpr std::int32_t kNoLook = 0;

    /// A file without material libraries gives its meshes no materials.
    FbxObjMeshBuilder(FbxKitManager& manager, const FbxObjVertices& vertices, const Vector<FbxObjLook>& looks,
                      bool hasLibraries);

    /// Makes the mesh of a group, which must have a face, and adds the materials of its faces to the node.
    /// Sorts the faces of the group by smoothing group.
    FbxMesh* BuildMesh(FbxObjGroup& group, FbxNode& node);

private:
    void BuildPolygons(const FbxObjGroup& group, FbxMesh& mesh);
    void BuildColors(FbxMesh& mesh) const;
    void BuildTextureCoordinates(const FbxObjGroup& group, FbxMesh& mesh) const;
    void BuildNormals(const FbxObjGroup& group, FbxMesh& mesh) const;
    void BuildMaterials(const FbxObjGroup& group, FbxMesh& mesh, FbxNode& node);
    void BuildTextures(const FbxObjGroup& group, FbxMesh& mesh) const;
    const FbxObjLook& LookAt(std::int32_t look) const { return looks[static_cast<std::size_t>(look)]; }

    FbxKitManager& manager;
    const FbxObjVertices& vertices;
    const Vector<FbxObjLook>& looks;
    const bool hasLibraries;
    FbxIndexNumbering controlPoints;  // of positions
    FbxIndexNumbering materials;      // of looks
};

}  // namespace fbxkit
