#pragma once

#include <array>
#include <string_view>

#include "fbxkit/fileio/studio3ds/object_records.h"

namespace fbxkit {

class FbxFileTexture;
class FbxScene;
class FbxSurfacePhong;

/// A material in the scene, with the textures that meshes name for it. The textures are not connected to the
/// material.
struct Fbx3dsSceneMaterial {
    FbxSurfacePhong* material;
    std::array<FbxFileTexture*, 2> textures;  // null for those it lacks
};
using Fbx3dsSceneMaterials = HashMap<std::string_view, Fbx3dsSceneMaterial>;

/// Creates the materials in the scene and answers them by name. Textures are looked for in the image folder.
Fbx3dsSceneMaterials Fbx3dsConvertMaterials(std::span<const Fbx3dsMaterial> materials,
                                            std::string_view imageFolder, bool withTextures, FbxScene& scene);

}  // namespace fbxkit
