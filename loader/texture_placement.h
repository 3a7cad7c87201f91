#pragma once

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/mathematics/transform_matrix.h"

namespace fbxkit {

class FbxNode;
class FbxSurfaceMaterial;

/// How textures lie on surfaces: they can exchange, scale, turn and shift the texture coordinates of a mesh.
/// An image of the scene has no other place for this than the coordinates.
class FbxTexturePlacements {
public:
    /// What the diffuse textures of a node's materials do to texture coordinates, for one material after the
    /// other. Materials behind the last entry change nothing.
    Vector<FbxTransformMatrix> GetForNode(const FbxNode& node);

private:
    HashMap<const FbxSurfaceMaterial*, FbxTransformMatrix> placements;
};

}  // namespace fbxkit
