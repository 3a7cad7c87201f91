// One node above all others, called "Fbx_Root", that gives a scene other axes and another unit: everything
// below it stays as it was made.
#pragma once

#include "fbxkit/conversion/scene_unit_conversion.h"

namespace fbxkit {

struct FbxAxisConvention;

/// Puts an "Fbx_Root" node into the scene, in the place of those that are there. A scene that has these axes
/// and this unit gets none. False for null, and for a scene without a root node.
bool FbxWrapSceneUnderFbxRoot(FbxScene* scene, const FbxAxisConvention& axes, const FbxUnitScale& unit,
                              const FbxUnitConversionOptions& options = {});

/// Removes "Fbx_Root" nodes and hands what they do to the nodes right below them. Nodes that do more than to
/// turn and scale the scene stay. False for null, and for a scene without a root node.
bool FbxRemoveFbxRootNodes(FbxScene* scene);

}  // namespace fbxkit
