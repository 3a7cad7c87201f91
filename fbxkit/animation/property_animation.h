// From a property to what animates it.
#pragma once

#include <string_view>

#include "fbxkit/foundation/time_value.h"
#include "fbxkit/object/property_ref.h"

namespace fbxkit {

class FbxAnimCurve;
class FbxAnimCurveNode;
class FbxAnimEvaluator;
class FbxAnimLayer;
class FbxAnimStack;

/// The curve node that drives the property in a layer, or null.
FbxAnimCurveNode* FbxFindCurveNode(const FbxPropertyRef& property, const FbxAnimLayer& layer);
/// The curve node that drives the property in a layer, or null. With `create` a missing one is made, if the
/// property can be animated (FbxAnimLayer::CreateCurveNode).
FbxAnimCurveNode* FbxGetCurveNode(const FbxPropertyRef& property, FbxAnimLayer* layer, bool create = false);
/// The curve node that drives the property in the first layer of a stack, made with `create`. Without a
/// stack, that of the scene's first one. A property of a layer has its curve nodes in that layer.
FbxAnimCurveNode* FbxGetCurveNodeInStack(const FbxPropertyRef& property, FbxAnimStack* stack = nullptr,
                                         bool create = false);
/// The curve node that drives the property in the first layer of the scene's current stack, made with
/// `create`.
FbxAnimCurveNode* FbxGetCurveNodeInCurrentLayer(const FbxPropertyRef& property, bool create = false);

/// The first curve of a channel of the property, such as "Y" of a translation, in a layer; the first channel
/// for an empty name. With `create` a missing curve is made.
///
/// The node name chooses a curve node below the property's own, if there is one with that name, and names a
/// new curve. Null for an empty node name.
FbxAnimCurve* FbxGetCurve(const FbxPropertyRef& property, FbxAnimLayer* layer, std::string_view nodeName,
                          std::string_view channelName = {}, bool create = false);

/// Whether the property has keys in a layer; without a layer, in the first one of the scene's current stack.
bool FbxIsAnimated(const FbxPropertyRef& property, FbxAnimLayer* layer = nullptr);

/// The evaluator for the property: that of the scene, or of the manager for objects in no scene. Null for
/// class defaults.
FbxAnimEvaluator* FbxGetEvaluator(const FbxPropertyRef& property);
/// The value of a numeric property at a time, with its animation.
double FbxEvaluateNumber(const FbxPropertyRef& property, FbxTimeValue time);

}  // namespace fbxkit
