#pragma once

#include <array>
#include <string_view>

#include "fbxkit/fileio/studio3ds/object_records.h"

namespace fbxkit {

class FbxFileTexture;
class FbxScene;
class FbxSurfacePhong;

/// A material of the file in the scene. Its textures aren't connected to it: meshes name them.
struct Fbx3dsSceneMaterial {
    FbxSurfacePhong* material;
    std::array<FbxFileTexture*, 2> textures;  // null for those it lacks
};
using Fbx3dsSceneMaterials = HashMap<std::string_view, Fbx3dsSceneMaterial>;

/// Creates the materials, by their names. Images are looked for in the folder.
Fbx3dsSceneMaterials Fbx3dsConvertMaterials(std::span<const Fbx3dsMaterial> materials,
                                            std::string_view imageFolder, bool withTextures, FbxScene& scene);

}  // namespace fbxkit
