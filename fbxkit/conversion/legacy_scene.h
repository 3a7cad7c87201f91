// What scenes of old files need before they mean the same as others. Readers call these once, at their end.
// Materials are a matter of shading/material_converter.h.
#pragma once

namespace fbxkit {

class FbxScene;

/// Lets the first joint of each skeleton inherit the scaling of the node above it, as old files mean it
/// whatever they say. Only legacy models change.
void FbxFixSkeletonInheritTypes(const FbxScene& scene);

/// Gives the texture elements of geometry their textures. Old files name these by positions among the
/// textures of the node; afterwards the elements mean the same without the node.
void FbxConvertTextureElements(const FbxScene& scene);

/// Makes constrained objects the sources of their constraints. In old files they are connected the other way
/// round.
void FbxTurnConstraintLinks(const FbxScene& scene);

}  // namespace fbxkit
