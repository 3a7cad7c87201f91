#pragma once

#include "fbxkit/mathematics/vectors.h"
#include "fbxkit/object/object.h"
#include "fbxkit/scene/node_attribute_type.h"

namespace fbxkit {

class FbxNode;

/// What a node can be: a mesh, a light, a camera, a joint... An attribute is a source of its node, and
/// several nodes may share one.
class FbxNodeAttribute : public FbxObject {
    FBX_OBJECT_CLASS(FbxNodeAttribute, FbxObject)
public:
    /// What the attribute is, without a cast.
    virtual FbxNodeAttributeType GetAttributeType() const { return FbxNodeAttributeType::kUnknown; }

    /// The number of nodes that use the attribute.
    int GetNodeCount() const;
    /// The nodes that use the attribute, in the order in which they were given it. Null behind the last one.
    FbxNode* GetNode(int index = 0) const;

    enum PropertyId { kColor = FbxObject::kPropertyEnd, kPropertyEnd };
    /// The colour of the attribute in a viewer; red, green and blue from 0 to 1.
    FbxPropertyT<FbxVec3> Color() const { return Property<FbxVec3>(kColor); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

}  // namespace fbxkit
