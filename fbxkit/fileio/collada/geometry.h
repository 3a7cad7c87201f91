#pragma once

#include <string_view>

#include "fbxkit/fileio/collada/materials.h"

struct _xmlNode;

namespace fbxkit {

class FbxColladaContext;
class FbxGeometry;
class FbxMesh;

/// Imports a "geometry" element as a mesh or, without polygons, as lines. Null when there is no such element
/// or nothing in it. FbxColladaItem::geometries has all that was made of it. The symbols are those of the
/// materials of the first node that uses the geometry.
FbxGeometry* FbxColladaImportGeometry(FbxColladaContext& context, std::string_view id,
                                      const FbxColladaMaterialSymbols& materialSymbols);

/// Gives the mesh the polygons of a "mesh" element and what their corners have. False when the mesh can't be
/// used.
bool FbxColladaImportPolygons(FbxColladaContext& context, const _xmlNode* meshElement, FbxMesh& mesh,
                              const FbxColladaMaterialSymbols& materialSymbols);

}  // namespace fbxkit
