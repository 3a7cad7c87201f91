// Converts scenes to other axes. The conversion turns the uppermost nodes, together with what states places
// in the scene by itself: skins, poses and cameras. Every global transform then is the old one followed by
// FbxAxisConvention::GetConversionMatrix.
#pragma once

namespace fbxkit {

class FbxNode;
class FbxScene;
struct FbxAxisConvention;

/// Converts a scene from the axes in its settings, which afterwards state the target. Does nothing for
/// null, and for a scene without a root node.
void FbxConvertSceneAxis(FbxScene* scene, const FbxAxisConvention& target);

/// Converts a scene by turning one node that has all others below it (FbxIsFbxRootNode). Does nothing for
/// other nodes.
void FbxConvertSceneAxisUnderRoot(FbxScene* scene, FbxNode* fbxRoot, const FbxAxisConvention& target);

/// Converts only the nodes below one. Poses and settings stay.
void FbxConvertChildrenAxis(FbxNode& root, const FbxAxisConvention& source, const FbxAxisConvention& target);

}  // namespace fbxkit
