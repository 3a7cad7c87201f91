#pragma once

namespace fbxkit {

class FbxScene;
class FbxV7ReadEngine;

/// Reads the nodes of a character's pose, from the current block, into the scene that the pose has of its
/// own. False without such nodes.
bool ReadPoseScene(FbxV7ReadEngine& engine, FbxScene& poseScene);

}  // namespace fbxkit
