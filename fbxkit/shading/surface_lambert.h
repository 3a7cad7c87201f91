#pragma once

#include "fbxkit/shading/surface_material.h"

namespace fbxkit {

/// A matt surface. Each factor scales the colour before it.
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
    FbxPropertyT<FbxVec3> NormalMap() const { return Property<FbxVec3>(kNormalMap); }
    FbxPropertyT<FbxVec3> Bump() const { return Property<FbxVec3>(kBump); }
    /// Files often give opaque materials a white one, so the factor is 0 unless somebody sets it.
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
