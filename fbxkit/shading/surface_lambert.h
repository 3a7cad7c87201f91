#pragma once

#include "fbxkit/shading/surface_material.h"

namespace fbxkit {

/// A matt surface.
///
///     FbxVec3 colour = material->DiffuseColor().Get();
///     FbxTexture* texture = material->DiffuseColor().GetSrcObject<FbxTexture>();
///
/// Colours are red, green and blue from 0 to 1, and each factor scales the colour before it. Textures are
/// sources of the property that they take the place of.
class FbxSurfaceLambert : public FbxSurfaceMaterial {
    FBX_OBJECT_CLASS(FbxSurfaceLambert, FbxSurfaceMaterial)
public:
    enum PropertyId {
        kEmissiveColor = FbxSurfaceMaterial::kPropertyEnd,
        kEmissiveFactor,
        kAmbientColor,
        kAmbientFactor,
        kDiffuseColor,
        kDiffuseFactor,
        kNormalMap,
        kBump,
        kTransparentColor,
        kTransparencyFactor,
        kDisplacementColor,
        kVectorDisplacementColor,
        kPropertyEnd
    };
    FbxPropertyT<FbxVec3> EmissiveColor() const { return Property<FbxVec3>(kEmissiveColor); }
    FbxPropertyT<double> EmissiveFactor() const { return Property<double>(kEmissiveFactor); }
    FbxPropertyT<FbxVec3> AmbientColor() const { return Property<FbxVec3>(kAmbientColor); }
    FbxPropertyT<double> AmbientFactor() const { return Property<double>(kAmbientFactor); }
    FbxPropertyT<FbxVec3> DiffuseColor() const { return Property<FbxVec3>(kDiffuseColor); }
    FbxPropertyT<double> DiffuseFactor() const { return Property<double>(kDiffuseFactor); }
    /// A texture of normals, as the source of this property. The value itself means nothing.
    FbxPropertyT<FbxVec3> NormalMap() const { return Property<FbxVec3>(kNormalMap); }
    /// A texture of heights, as the source of this property. The value itself means nothing.
    FbxPropertyT<FbxVec3> Bump() const { return Property<FbxVec3>(kBump); }
    /// The light that passes through the surface, once TransparencyFactor scales it: black is opaque. Files
    /// often give opaque materials a white one; their factor is 0, which is also the default.
    FbxPropertyT<FbxVec3> TransparentColor() const { return Property<FbxVec3>(kTransparentColor); }
    FbxPropertyT<double> TransparencyFactor() const { return Property<double>(kTransparencyFactor); }
    FbxPropertyT<FbxVec3> DisplacementColor() const { return Property<FbxVec3>(kDisplacementColor); }
    FbxPropertyT<FbxVec3> VectorDisplacementColor() const {
        return Property<FbxVec3>(kVectorDisplacementColor);
    }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

}  // namespace fbxkit
