#pragma once

#include "fbxkit/mathematics/vectors.h"
#include "fbxkit/object/object.h"
#include "fbxkit/scene/node_attribute_type.h"

namespace fbxkit {

class FbxNode;

/// What a node can be: a mesh, a light, a camera, a joint... An attribute is a
/// source of its node, and several nodes may share one.
class FbxNodeAttribute : public FbxObject {
    FBX_OBJECT_CLASS(FbxNodeAttribute, FbxObject)
public:
    virtual FbxNodeAttributeType GetAttributeType() const { return FbxNodeAttributeType::kUnknown; }

    /// The nodes that use the attribute, in the order in which they were given it.
    int GetNodeCount() const;
    FbxNode* GetNode(int index = 0) const;

    enum PropertyId { kColor = FbxObject::kPropertyEnd, kPropertyEnd };
    FbxPropertyT<FbxVec3> Color() const { return Property<FbxVec3>(kColor); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

}  // namespace fbxkit
