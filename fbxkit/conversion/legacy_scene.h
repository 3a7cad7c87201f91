// What scenes of old files need before they mean the same as others. Readers call these once, at their end.
// Materials are a matter of shading/material_converter.h.
#pragma once

namespace fbxkit {

class FbxScene;

/// In old files the first joint of a skeleton was scaled by the node above it, whatever it says. Only legacy
/// models change.
void FbxFixSkeletonInheritTypes(const FbxScene& scene);

/// Texture elements of geometry name their textures by positions among those of the node. Gives the elements
/// these textures, so that they mean the same without the node.
void FbxConvertTextureElements(const FbxScene& scene);

/// Constraints of old files are sources of the objects that they constrain. Makes these objects the sources.
void FbxTurnConstraintLinks(const FbxScene& scene);

}  // namespace fbxkit
