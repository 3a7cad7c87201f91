#pragma once

#include <span>

#include "fbxkit/mathematics/vectors.h"
#include "fbxkit/triangulation/topology_mesh.h"

namespace fbxkit {

/// Cuts a face of very many corners into triangles that are hardly ever worse than those of a Delaunay
/// triangulation.
///
/// Each corner has to see some part of the face's first edge, as in the holes that long sides leave in a
/// triangulation. The time grows little faster than the number of corners.
void FbxCutLongCavity(FbxTopoMesh& mesh, int face, std::span<const FbxVec2> points);

}  // namespace fbxkit
