#pragma once

namespace fbxkit {

class FbxScene;

/// Leaves one of each material and texture. Up to version 5.7 each geometry has copies of its own.
void MergeFbx5Copies(FbxScene& scene);

}  // namespace fbxkit
