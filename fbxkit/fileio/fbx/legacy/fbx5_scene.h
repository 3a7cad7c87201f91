/// Sections of FBX 5 that stand beside the models.
#pragma once

namespace fbxkit {

class FbxLegacyReadEngine;
class FbxScene;

/// Writes out the media that the file has inside, and gives textures, cameras and lights the names of the
/// files.
void ReadFbx5Media(FbxLegacyReadEngine& engine);
/// Images that lights cast.
void ReadFbx5Gobos(FbxLegacyReadEngine& engine);
/// Also what the file says of the whole scene.
void ReadFbx5Poses(FbxLegacyReadEngine& engine);

/// Up to version 5.7 each geometry has copies of its materials and textures. Leaves one of each.
void MergeFbx5Copies(FbxScene& scene);
/// Connects the textures that cameras name as their background.
void ConnectFbx5Backgrounds(const FbxScene& scene);

}  // namespace fbxkit
