#pragma once

#include <cstdint>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

struct _xmlNode;

namespace fbxkit {

class FbxColladaContext;
class FbxFileTexture;
class FbxNode;
class FbxSurfaceMaterial;

/// What polygons call the materials of a node, and the position of each among the node's materials.
using FbxColladaMaterialSymbols = HashMap<FbxUtf8String, std::int32_t>;

/// The materials that an "instance_geometry" or "instance_controller" gives its node.
struct FbxColladaMaterialBinding {
    const FbxColladaMaterialSymbols* symbols = nullptr;
    Vector<FbxSurfaceMaterial*> materials = {};
};

/// Gives the node the materials of an "instance_geometry" or "instance_controller".
const FbxColladaMaterialSymbols& FbxColladaBindMaterials(FbxColladaContext& context, FbxNode& node,
                                                         const _xmlNode* instance);

// For FbxColladaContext::FindLibraryObject, which keeps the result. Null when there is none.

FbxSurfaceMaterial* FbxColladaImportMaterial(FbxColladaContext& context, const _xmlNode* material);
FbxSurfaceMaterial* FbxColladaImportEffect(FbxColladaContext& context, const _xmlNode* effect);
FbxFileTexture* FbxColladaImportImage(FbxColladaContext& context, const _xmlNode* image);

}  // namespace fbxkit
