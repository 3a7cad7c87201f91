/// Models of FBX 5. As in version 6, their attribute stands in the same block. Up to version 5.7 everything
/// else that is theirs does too.
#pragma once

namespace fbxkit {

class FbxCamera;
class FbxFieldFile;
class FbxLegacyReadEngine;
class FbxNode;

bool ReadFbx5Model(FbxLegacyReadEngine& engine, FbxNode& node);

// Up to version 5.7.

/// The models in the current block, which name their children. False, with a message, when these make no
/// tree.
bool ReadFbx5ModelTree(FbxLegacyReadEngine& engine);
/// All that a camera says of itself, which later became properties.
void ReadFbx5CameraFields(FbxFieldFile& file, FbxCamera& camera);

}  // namespace fbxkit
