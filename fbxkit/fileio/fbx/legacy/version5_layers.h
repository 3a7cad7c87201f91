#pragma once

namespace fbxkit {

class FbxGeometry;
class FbxLegacyReadEngine;

/// Reads what the block of a geometry has up to version 5.7 in fields of its own: normals, texture
/// coordinates and what else later became layer elements, and the materials and textures themselves. The
/// points and polygons must be there. Does nothing for blocks without such fields.
void ReadFbx5Layers(FbxLegacyReadEngine& engine, FbxGeometry& geometry);

}  // namespace fbxkit
