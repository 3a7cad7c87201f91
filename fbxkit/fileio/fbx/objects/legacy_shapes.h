#pragma once

namespace fbxkit {

class FbxReadEngine;

/// Files say of the targets of blend shapes only what they change. Makes each a whole shape, with all points
/// and normals of its base geometry, and gives its channel the weight that older files keep in a property of
/// the geometry or its node. The objects are connected by now.
void ConvertLegacyShapes(FbxReadEngine& engine);

}  // namespace fbxkit
