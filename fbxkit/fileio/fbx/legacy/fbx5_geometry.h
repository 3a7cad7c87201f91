/// Geometry of FBX 5 files. It reads like that of FBX 6, but up to version 5.7 its block also has, in fields
/// of their own, what later became layer elements, and the materials and textures themselves.
#pragma once

namespace fbxkit {

class FbxFileTexture;
class FbxGeometry;
class FbxLegacyReadEngine;
class FbxSurfacePhong;

/// For geometry whose other fields have been read. Does nothing in later files.
void ReadFbx5Layers(FbxLegacyReadEngine& engine, FbxGeometry& geometry);

// The materials and textures in the block of a geometry. The current field is theirs.

void ReadFbx5InnerMaterial(FbxLegacyReadEngine& engine, FbxSurfacePhong& material);
void ReadFbx5InnerTexture(FbxLegacyReadEngine& engine, FbxFileTexture& texture);

}  // namespace fbxkit
