#pragma once

namespace fbxkit {

class FbxLegacyReadEngine;

/// Brings the geometry of a scene that has just been read up to date: textures go from layer elements to
/// materials, trimmed and subdivided surfaces find their parts, and target shapes become whole.
void FinishGeometry(FbxLegacyReadEngine& engine);

}  // namespace fbxkit
