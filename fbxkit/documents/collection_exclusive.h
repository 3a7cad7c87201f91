#pragma once

#include "fbxkit/object/collection.h"

namespace fbxkit {

/// A collection for objects that are in no other collection of its class.
class FbxCollectionExclusive : public FbxCollection {
    FBX_OBJECT_CLASS(FbxCollectionExclusive, FbxCollection)
public:
    /// False for an object that already is in a collection of this class or of one derived from it.
    bool ConnectSourceMember(FbxObject* object) override;
};

}  // namespace fbxkit
