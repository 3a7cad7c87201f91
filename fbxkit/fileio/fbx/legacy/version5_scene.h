/// Sections of FBX 5 that stand beside the models.
#pragma once

namespace fbxkit {

class FbxLegacyReadEngine;
class FbxScene;

/// Reads the "Media" sections of a file up to version 5.7: writes embedded files into the media folder, and
/// gives textures, cameras and lights the paths of their files.
void ReadFbx5Media(FbxLegacyReadEngine& engine);
/// Reads gobos, the images that lights cast, and gives them to their lights.
void ReadFbx5Gobos(FbxLegacyReadEngine& engine);
/// Reads the "SceneGenericPersistence" section: poses, and what the file says of the whole document.
void ReadFbx5Poses(FbxLegacyReadEngine& engine);

/// Connects cameras with the textures that they name as their background.
void ConnectFbx5Backgrounds(const FbxScene& scene);

}  // namespace fbxkit
