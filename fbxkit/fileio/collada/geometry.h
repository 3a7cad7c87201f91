#pragma once

#include <span>
#include <string_view>

#include "fbxkit/fileio/collada/materials.h"

struct _xmlNode;

namespace fbxkit {

class FbxColladaContext;
class FbxGeometry;
class FbxMesh;
struct FbxColladaGeometryUse;

/// Imports a "geometry" element as a mesh, lines or both, the mesh first. Empty when there is no such element
/// or nothing in it.
std::span<FbxGeometry* const> FbxColladaImportGeometry(FbxColladaContext& context, std::string_view id,
                                                       const FbxColladaGeometryUse& use);

/// Gives the mesh the polygons of a "mesh" element and what their corners have. False when the mesh can't be
/// used.
bool FbxColladaImportPolygons(FbxColladaContext& context, const _xmlNode* meshElement, FbxMesh& mesh,
                              const FbxColladaMaterialSymbols& materialSymbols);

}  // namespace fbxkit
