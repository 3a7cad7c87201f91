#pragma once

#include "fbxkit/object/object.h"

namespace fbxkit {

/// A member of a scene that has properties and no place in space.
class FbxGenericNode : public FbxObject {
    FBX_OBJECT_CLASS(FbxGenericNode, FbxObject)
public:
    FbxStringListT GetTypeFlags() const override { return {"GenericNode"}; }
};

}  // namespace fbxkit
