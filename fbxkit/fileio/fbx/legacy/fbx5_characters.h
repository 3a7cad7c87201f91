#pragma once

namespace fbxkit {

class FbxLegacyReadEngine;

/// Reads the characters that files before version 5.8 have beside their models, which the engine must know by
/// their full names already. Each control rig becomes a plug of the scene.
void ReadFbx5Characters(FbxLegacyReadEngine& engine);

}  // namespace fbxkit
