#pragma once

#include <string_view>

#include "fbxkit/object/collection.h"

namespace fbxkit {

class FbxAnimCurveNode;

/// The curve nodes that act together. The layers of a stack are blended in
/// their order.
class FbxAnimLayer : public FbxCollection {
    FBX_OBJECT_CLASS(FbxAnimLayer, FbxCollection)
public:
    enum PropertyId { kMute = FbxCollection::kPropertyEnd, kPropertyEnd };
    /// A muted layer takes no part in the blend.
    FbxPropertyT<bool> Mute() const { return Property<bool>(kMute); }

    /// Makes the property animated in this layer. Null for a property that can't be and for a layer in no
    /// scene. FbxGetCurveNode (property_animation.h) first looks for the one that there may be.
    FbxAnimCurveNode* CreateCurveNode(FbxPropertyRef property);

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

/// What curve nodes of a property are called: "T" for "Lcl Translation".
std::string_view FbxLegacyChannelName(std::string_view propertyName);
/// And the way back.
std::string_view FbxPropertyNameOfChannel(std::string_view channelName);

}  // namespace fbxkit
