#pragma once

namespace fbxkit {

class FbxScene;

/// Leaves one of each material and texture. Up to version 5.7 each geometry has copies of its own. Takes know
/// these by their names, and can still give equal ones of different names other values.
void MergeFbx5Copies(FbxScene& scene, bool onlyOfOneName);

}  // namespace fbxkit
