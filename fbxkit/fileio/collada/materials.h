#pragma once

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

struct _xmlNode;

namespace fbxkit {

class FbxColladaContext;
class FbxFileTexture;
class FbxNode;
class FbxSurfaceMaterial;

/// Gives the node the materials of an "instance_geometry" or "instance_controller". Answers the symbols by
/// which the polygons of the geometry refer to them: position i is the node's material i.
Vector<FbxUtf8String> FbxColladaBindMaterials(FbxColladaContext& context, FbxNode& node,
                                              const _xmlNode* instance);

// For FbxColladaContext::FindLibraryObject, which keeps the result. Null when there is none.

FbxSurfaceMaterial* FbxColladaImportMaterial(FbxColladaContext& context, const _xmlNode* material);
FbxSurfaceMaterial* FbxColladaImportEffect(FbxColladaContext& context, const _xmlNode* effect);
FbxFileTexture* FbxColladaImportImage(FbxColladaContext& context, const _xmlNode* image);

}  // namespace fbxkit
