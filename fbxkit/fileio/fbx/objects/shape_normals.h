#pragma once

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/geometry/mesh.h"

namespace fbxkit {

/// Makes the normals of the target shapes of one mesh. Older files have none for them, or only how a shape
/// changes those of the points that it moves.
class FbxShapeNormals {
public:
    explicit FbxShapeNormals(const FbxMesh& base);
    ~FbxShapeNormals();
    FbxShapeNormals(const FbxShapeNormals&) = delete;
    FbxShapeNormals& operator=(const FbxShapeNormals&) = delete;

    const FbxMesh& GetBase() const { return base; }

    /// Replaces the normals of a shape. The shape must have all points of the mesh by now, and still the
    /// normals of the file.
    void Rebuild(FbxShape& shape);
    /// Replaces the normals of a shape by those of the mesh with the changes that the file has for them.
    /// False when the mesh has no normals.
    bool AddToBase(FbxShape& shape) const;

private:
    using Normals = FbxLayerArray<FbxVec4>;

    FbxMesh* CreateBareMesh() const;
    void CopyBaseNormals();
    Normals& ResetElement(FbxShape& shape) const;
    void SetByControlPoint(const FbxShape& shape, const Normals& changes, Normals& normals);
    void SetByCorner(FbxShape& shape, const Normals& changes, Normals& normals);

    const FbxMesh& base;
    bool isByControlPoint;
    FbxMesh* reference;  // the polygons of the base with its normals, one for each point or corner
    FbxMesh* deformed;   // the same with the points of a shape
    bool hasNormals;     // false for a mesh without polygons or without points
};

}  // namespace fbxkit
