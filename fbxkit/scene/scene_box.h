#pragma once

#include "fbxkit/foundation/time_value.h"
#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

class FbxNode;
class FbxScene;

/// The box around the meshes of all nodes that are shown, or of those of them that are selected.
///
/// False when there is none: then the box has its minimum above its maximum, or is left alone for want of
/// nodes.
bool FbxComputeSceneBox(const FbxScene& scene, FbxVec4& minimum, FbxVec4& maximum, FbxVec4& centre,
                        bool selectedOnly = false, FbxTimeValue time = FbxTimeInfinite);

/// Of the node's geometry, the one that lies farthest from its origin. The origin without one.
FbxVec4 FbxGeometryFarthestControlPoint(const FbxNode& node);

}  // namespace fbxkit
