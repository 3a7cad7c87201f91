#pragma once

namespace fbxkit {

class FbxMesh;
class FbxOgawaArchive;
class FbxOgawaCompound;

/// Fills the mesh with the polygons, normals and texture coordinates that the geometry has at time 0. False
/// when it has no polygons. Throws FbxReadError.
bool FbxAlembicConvertMesh(FbxOgawaArchive& archive, const FbxOgawaCompound& geometry, FbxMesh& mesh);

}  // namespace fbxkit
