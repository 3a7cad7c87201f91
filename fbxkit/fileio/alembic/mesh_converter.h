#pragma once

#include <cstdint>
#include <span>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/mathematics/transform_matrix.h"

namespace fbxkit {

class FbxMesh;
class FbxOgawaArchive;
class FbxOgawaCompound;

/// Fills the mesh with the polygons, normals and texture coordinates that the geometry has at a time, in
/// seconds. The place moves all points. False when the geometry has no polygons. Throws FbxReadError.
bool FbxAlembicConvertMesh(FbxOgawaArchive& archive, const FbxOgawaCompound& geometry, FbxMesh& mesh,
                           double time = 0, const FbxTransformMatrix& place = {});

/// Tells where the data of a mesh at a time lies in the archive and how it is read: meshes with equal answers
/// are equal. Throws FbxReadError.
Vector<std::uint64_t> FbxAlembicFindMeshData(FbxOgawaArchive& archive, const FbxOgawaCompound& geometry,
                                             double time);

/// Moves points, three coordinates each.
void FbxAlembicMovePoints(std::span<float> points, const FbxTransformMatrix& matrix);
/// Turns normals, three coordinates each, as the matrix turns the surface below them. They get length 1.
void FbxAlembicTurnNormals(std::span<float> normals, const FbxTransformMatrix& matrix);

}  // namespace fbxkit
