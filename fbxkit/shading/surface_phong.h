#pragma once

#include "fbxkit/shading/surface_lambert.h"

namespace fbxkit {

/// A glossy surface: highlights and reflections on top of a matt surface. Colours are red, green and blue
/// from 0 to 1, and each factor scales its colour.
class FbxSurfacePhong : public FbxSurfaceLambert {
    FBX_OBJECT_CLASS(FbxSurfacePhong, FbxSurfaceLambert)
public:
    enum PropertyId {
        kSpecularColor = FbxSurfaceLambert::kPropertyEnd,
        kSpecularFactor,
        kShininessExponent,
        kReflectionColor,
        kReflectionFactor,
        kPropertyEnd
    };
    FbxPropertyT<FbxVec3> SpecularColor() const { return Property<FbxVec3>(kSpecularColor); }
    FbxPropertyT<double> SpecularFactor() const { return Property<double>(kSpecularFactor); }
    /// The exponent of the highlight: the larger, the smaller and sharper it is.
    FbxPropertyT<double> ShininessExponent() const { return Property<double>(kShininessExponent); }
    FbxPropertyT<FbxVec3> ReflectionColor() const { return Property<FbxVec3>(kReflectionColor); }
    FbxPropertyT<double> ReflectionFactor() const { return Property<double>(kReflectionFactor); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

}  // namespace fbxkit
