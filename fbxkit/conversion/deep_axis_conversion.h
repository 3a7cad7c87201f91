// Writes a whole scene in other axes. FbxConvertSceneAxis turns only the uppermost nodes; here every number
// in the scene changes, down to the points of meshes, so that a tool can work on it as if it had been made in
// the new axes.
#pragma once

namespace fbxkit {

class FbxAxisRewriter;
class FbxConstraint;
class FbxNodeAttribute;
class FbxScene;
struct FbxAxisConvention;

/// Rewrites a scene from the axes in its settings, which afterwards state the target. Does nothing for null.
void FbxConvertSceneAxisDeep(FbxScene* scene, const FbxAxisConvention& target);

// Its parts.

void FbxRewriteAttributeAxes(FbxNodeAttribute& attribute, FbxAxisRewriter& rewriter);
/// Rewrites a constraint, which may be a character.
void FbxRewriteConstraintAxes(FbxConstraint& constraint, FbxAxisRewriter& rewriter);

}  // namespace fbxkit
