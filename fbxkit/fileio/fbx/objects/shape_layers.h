#pragma once

namespace fbxkit {

class FbxGeometryBase;
class FbxShape;

/// Gives the target of a blend shape whole arrays of normals, colours and texture coordinates, laid out like
/// those of its base geometry. Before, it has values only where it changes those of the base, and by how
/// much.
void ExpandShapeLayers(const FbxGeometryBase& base, FbxShape& shape);

}  // namespace fbxkit
