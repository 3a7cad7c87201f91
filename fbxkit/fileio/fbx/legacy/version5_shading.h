#pragma once

namespace fbxkit {

class FbxFileTexture;
class FbxLegacyReadEngine;
class FbxSurfacePhong;

/// Reads a material that stands in the block of a geometry, as files up to version 5.7 have it. The
/// material's field must be open.
void ReadFbx5InnerMaterial(FbxLegacyReadEngine& engine, FbxSurfacePhong& material);

/// Reads a texture that stands in the block of a geometry, as files up to version 5.7 have it. The texture's
/// field must be open.
void ReadFbx5InnerTexture(FbxLegacyReadEngine& engine, FbxFileTexture& texture);

}  // namespace fbxkit
