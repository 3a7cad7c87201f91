/// What files before version 7 say of a whole scene, in blocks of their own.
#pragma once

namespace fbxkit {

class FbxReadEngine;

/// Reads light, time line and camera of the scene from the current block, "Version5".
void ReadSceneSettings(FbxReadEngine& engine);
/// Reads light, time settings and cameras of a scene up to version 5.7, from the top of the file.
void ReadFbx5SceneSettings(FbxReadEngine& engine);

}  // namespace fbxkit
