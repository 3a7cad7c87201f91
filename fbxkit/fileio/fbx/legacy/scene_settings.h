/// What files before version 7 say of a whole scene, in blocks of their own.
#pragma once

namespace fbxkit {

class FbxReadEngine;

/// Light, time line and camera of the scene, from the "Version5" block that is open.
void ReadSceneSettings(FbxReadEngine& engine);
/// The same up to version 5.7, from the top of the file. Other fields there have been read.
void ReadFbx5SceneSettings(FbxReadEngine& engine);

}  // namespace fbxkit
