#pragma once

#include <string_view>

#include "fbxkit/object/collection.h"

namespace fbxkit {

class FbxAnimCurveNode;

/// A part of an animation: the curve nodes that act together, as its sources. The evaluator blends the layers
/// of a stack in their order, the first one at the bottom.
class FbxAnimLayer : public FbxCollection {
    FBX_OBJECT_CLASS(FbxAnimLayer, FbxCollection)
public:
    enum PropertyId { kMute = FbxCollection::kPropertyEnd, kPropertyEnd };
    /// A muted layer takes no part in the blend.
    FbxPropertyT<bool> Mute() const { return Property<bool>(kMute); }

    /// Makes the property animated in this layer, with a channel for each of its numbers and no keys yet.
    /// Null for a property that can't be animated and for a layer in no scene. To use a curve node that may
    /// be there already, call FbxGetCurveNode (property_animation.h).
    FbxAnimCurveNode* CreateCurveNode(FbxPropertyRef property);

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

/// The name that curve nodes of a property have: "T" for "Lcl Translation". Most properties give their own.
std::string_view FbxLegacyChannelName(std::string_view propertyName);
/// The name of the property for which a curve node is called so: "Lcl Translation" for "T".
std::string_view FbxPropertyNameOfChannel(std::string_view channelName);

}  // namespace fbxkit
