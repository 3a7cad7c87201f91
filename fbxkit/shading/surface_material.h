#pragma once

#include "fbxkit/object/object.h"

namespace fbxkit {

/// How a surface looks. Objects of exactly this class have a shading model that the library doesn't know;
/// what else they say is in the properties that their file gave them.
class FbxSurfaceMaterial : public FbxObject {
    FBX_OBJECT_CLASS(FbxSurfaceMaterial, FbxObject)
public:
    enum PropertyId { kShadingModel = FbxObject::kPropertyEnd, kMultiLayer, kPropertyEnd };
    FbxPropertyT<FbxUtf8String> ShadingModel() const { return Property<FbxUtf8String>(kShadingModel); }
    FbxPropertyT<bool> MultiLayer() const { return Property<bool>(kMultiLayer); }

    /// The colour, factor or map that a texture channel stands for (FbxLayerElement::kDiffuse to
    /// kVectorDisplacement); its textures are the sources of the property. Invalid when the material has no
    /// such property.
    FbxPropertyRef FindChannelProperty(int channel) const;

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

}  // namespace fbxkit
