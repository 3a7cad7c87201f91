#pragma once

#include "fbxkit/scene/node_attribute.h"

namespace fbxkit {

/// Marks the node whose children are a set of optical markers.
class FbxOpticalReference : public FbxNodeAttribute {
    FBX_OBJECT_CLASS(FbxOpticalReference, FbxNodeAttribute)
public:
    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kOpticalReference; }
    FbxStringListT GetTypeFlags() const override { return {"Marker"}; }
};

}  // namespace fbxkit
