#pragma once

namespace fbxkit {

class FbxCamera;
class FbxFieldFile;

/// Reads all that a camera says of itself up to version 5.7, from the current block. Later these fields
/// became properties.
void ReadFbx5CameraFields(FbxFieldFile& file, FbxCamera& camera);

}  // namespace fbxkit
