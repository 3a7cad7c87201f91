// Converts scenes to another unit of length. No vertex changes: the conversion scales the uppermost nodes,
// and with them everything below. Every global transform then is the old one followed by the scaling.
#pragma once

namespace fbxkit {

class FbxNode;
class FbxScene;
struct FbxUnitScale;

/// What follows the new unit besides the uppermost nodes.
struct FbxUnitConversionOptions {
    bool scaleRrsDescendants = true;  // nodes that don't inherit the scaling of their parents
    bool scaleLimits = true;          // of translations and scalings, where these change
    bool scaleSkinClusters = true;
    bool scaleLightIntensity = true;  // the animation of lights that get weaker with the distance
    bool scalePhotometricProperties = true;
    bool scaleCameraClipPlanes = true;
};

/// Converts a scene from the unit in its settings, which afterwards state the target as the unit and the old
/// one as the original unit. Does nothing for null, and for a scene without a root node.
void FbxConvertSceneUnit(FbxScene* scene, const FbxUnitScale& target,
                         const FbxUnitConversionOptions& options = {});

/// Converts a scene by scaling one node that has all others below it (FbxIsFbxRootNode). Does nothing for
/// other nodes, and leaves the original unit in the settings as it was.
void FbxConvertSceneUnitUnderRoot(FbxScene* scene, FbxNode* fbxRoot, const FbxUnitScale& target,
                                  const FbxUnitConversionOptions& options = {});

/// Converts only the nodes below one. Poses and settings stay.
void FbxConvertChildrenUnit(FbxNode& root, const FbxUnitScale& source, const FbxUnitScale& target,
                            const FbxUnitConversionOptions& options = {});

}  // namespace fbxkit
