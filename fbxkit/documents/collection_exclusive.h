#pragma once

#include "fbxkit/object/collection.h"

namespace fbxkit {

/// A collection whose members can't be in two collections of this kind at once.
class FbxCollectionExclusive : public FbxCollection {
    FBX_OBJECT_CLASS(FbxCollectionExclusive, FbxCollection)
public:
    /// Adds a member. False for an object that is in such a collection already: this one, or another of the
    /// same class or a derived one.
    bool ConnectSourceMember(FbxObject* object) override;
};

}  // namespace fbxkit
