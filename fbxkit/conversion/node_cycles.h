#pragma once

namespace fbxkit {

class FbxScene;

/// Whether the scene's root leads to a node that is below itself. Files can connect nodes like that; a node
/// with several parents is no cycle.
bool FbxHasNodeCycle(const FbxScene& scene);

}  // namespace fbxkit
