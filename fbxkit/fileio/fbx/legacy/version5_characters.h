#pragma once

namespace fbxkit {

class FbxLegacyReadEngine;

/// Reads the characters that files up to version 5.7 have beside their models. Each control rig becomes a
/// plug of the scene. The engine must know the models by their full names already.
void ReadFbx5Characters(FbxLegacyReadEngine& engine);

}  // namespace fbxkit
