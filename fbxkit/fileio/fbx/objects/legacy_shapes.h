#pragma once

namespace fbxkit {

class FbxReadEngine;

/// Completes the targets of blend shapes, of which files of all versions only store what they change. Each
/// gets all points and normals of its base geometry. Its channel gets the weight that older files keep in a
/// property of the geometry or its node. Call this once the objects are connected.
void ConvertLegacyShapes(FbxReadEngine& engine);

}  // namespace fbxkit
