#pragma once

#include "fbxkit/foundation/time_value.h"
#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

class FbxNode;
class FbxScene;

/// Computes the box in scene space around the meshes of all nodes whose property "Show" is on; with
/// `selectedOnly`, only around those that are selected (FbxObject::GetTagFlag).
///
/// False when there are no such meshes. The minimum is then above the maximum, or all three vectors are
/// untouched when there are no such nodes either.
bool FbxComputeSceneBox(const FbxScene& scene, FbxVec4& minimum, FbxVec4& maximum, FbxVec4& centre,
                        bool selectedOnly = false, FbxTimeValue time = FbxTimeInfinite);

/// The control point of the node's geometry that lies farthest from the geometry's origin. (0, 0, 0) when the
/// node has no control points.
FbxVec4 FbxGeometryFarthestControlPoint(const FbxNode& node);

}  // namespace fbxkit
