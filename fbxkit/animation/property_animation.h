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
/// With `create` a missing one is made, if the property can be animated (FbxAnimLayer::CreateCurveNode).
FbxAnimCurveNode* FbxGetCurveNode(const FbxPropertyRef& property, FbxAnimLayer* layer, bool create = false);
/// In the stack's first layer. Null stands for the first stack of the scene. A property of a layer has its
/// curve nodes in that layer.
FbxAnimCurveNode* FbxGetCurveNodeInStack(const FbxPropertyRef& property, FbxAnimStack* stack = nullptr,
                                         bool create = false);
/// In the first layer of the scene's current stack.
FbxAnimCurveNode* FbxGetCurveNodeInCurrentLayer(const FbxPropertyRef& property, bool create = false);

/// A curve of the curve node: the first one of the channel, or of the first channel for an empty name. The
/// node name chooses a curve node below it, if there is one, and names a new curve; it can't be empty.
FbxAnimCurve* FbxGetCurve(const FbxPropertyRef& property, FbxAnimLayer* layer, std::string_view nodeName,
                          std::string_view channelName = {}, bool create = false);

/// Whether the property has keys in the layer. Null stands for the current one.
bool FbxIsAnimated(const FbxPropertyRef& property, FbxAnimLayer* layer = nullptr);

/// The scene's; the manager's for objects in no scene; null for class defaults.
FbxAnimEvaluator* FbxGetEvaluator(const FbxPropertyRef& property);
/// The value of a number at a time.
double FbxEvaluateNumber(const FbxPropertyRef& property, FbxTimeValue time);

}  // namespace fbxkit
