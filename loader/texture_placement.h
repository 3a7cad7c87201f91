#pragma once

namespace fbxkit {

class FbxScene;

/// Changes the texture coordinates of meshes as the diffuse textures of their materials say, which can
/// exchange, scale, turn and shift them. An image of the scene has coordinates only.
void FbxPlaceTextures(const FbxScene& scene);

}  // namespace fbxkit
