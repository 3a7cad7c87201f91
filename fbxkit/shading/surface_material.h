#pragma once

#include "fbxkit/object/object.h"

namespace fbxkit {

/// How a surface looks. Nodes hold materials (FbxNode::AddMaterial), and polygons refer to them by index.
///
/// Materials are mostly of the class FbxSurfaceLambert or FbxSurfacePhong, which has the colours. One of
/// exactly this class has a shading model that the library doesn't know: find its properties by the names
/// that the file gave them.
class FbxSurfaceMaterial : public FbxObject {
    FBX_OBJECT_CLASS(FbxSurfaceMaterial, FbxObject)
public:
    enum PropertyId { kShadingModel = FbxObject::kPropertyEnd, kMultiLayer, kPropertyEnd };
    /// "Lambert", "Phong" or another name that the file states.
    FbxPropertyT<FbxUtf8String> ShadingModel() const { return Property<FbxUtf8String>(kShadingModel); }
    FbxPropertyT<bool> MultiLayer() const { return Property<bool>(kMultiLayer); }

    /// The property that belongs to a texture channel (FbxLayerElement::kDiffuse to kVectorDisplacement),
    /// such as "DiffuseColor". The textures of the channel are its sources. Invalid when the material has no
    /// such property.
    FbxPropertyRef FindChannelProperty(int channel) const;

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

}  // namespace fbxkit
