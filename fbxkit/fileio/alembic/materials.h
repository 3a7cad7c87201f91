#pragma once

#include "fbxkit/fileio/alembic/ogawa_archive.h"

namespace fbxkit {

class FbxScene;
class FbxSurfaceMaterial;

/// Makes the material of a material object: a network of nodes, of which shaders become materials and image
/// files their textures. Null when the network has no shader that is known. Throws FbxReadError.
FbxSurfaceMaterial* FbxAlembicConvertMaterial(FbxOgawaArchive& archive, const FbxOgawaObject& object,
                                              FbxScene& scene, double time = 0);

}  // namespace fbxkit
