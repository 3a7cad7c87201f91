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
    FbxDynArray<FbxVec2> textureCoordinates;
    FbxDynArray<FbxVec4> normals;
};

/// Positions in these lists; -1 for none. A corner always has a position.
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
    /// The position of the look that faces without material have.
    static constexpr std::int32_t kNoLook = 0;

    /// Without libraries there are no materials to choose from.
    FbxObjMeshBuilder(FbxKitManager& manager, const FbxObjVertices& vertices, const Vector<FbxObjLook>& looks,
                      bool hasLibraries);

    /// Gives the group's materials to the node and sorts the faces, of which there must be one, by smoothing
    /// group.
    FbxMesh* BuildMesh(FbxObjGroup& group, FbxNode& node);

private:
    void BuildPolygons(const FbxObjGroup& group, FbxMesh& mesh);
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
