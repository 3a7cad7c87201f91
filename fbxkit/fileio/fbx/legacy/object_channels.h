// From the "Channel" blocks of an object to the properties that they are for.
#pragma once

#include <functional>

#include "fbxkit/object/property_ref.h"

namespace fbxkit {

class FbxFieldFile;
class FbxLegacyCurveNode;
class FbxResultStatus;

/// Calls visit for each property that has a channel in the current block, with the channel as the open field.
/// The properties of a node's attribute count as the node's.
void ForEachAnimatedProperty(FbxFieldFile& file, FbxObject& object,
                             const std::function<void(FbxPropertyRef property)>& visit);

/// Gives a property the value that its channel has without keys.
void SetChannelValue(FbxPropertyRef property, const FbxLegacyCurveNode& channel);

/// Objects of FBX 5 have channels instead of properties. Takes over the values in the current block.
void ReadChannelValues(FbxFieldFile& file, FbxResultStatus& status, FbxObject& object);

}  // namespace fbxkit
