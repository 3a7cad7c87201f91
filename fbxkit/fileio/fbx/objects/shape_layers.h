#pragma once

namespace fbxkit {

class FbxGeometryBase;
class FbxShape;

/// The target of a blend shape has normals, colours and texture coordinates only where it changes those of
/// its base geometry, and by how much. Gives it whole arrays, laid out like those of the base.
void ExpandShapeLayers(const FbxGeometryBase& base, FbxShape& shape);

}  // namespace fbxkit
