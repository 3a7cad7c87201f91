#pragma once

#include "fbxkit/documents/collection_exclusive.h"

namespace fbxkit {

/// A layer on which an application shows, hides and locks objects together. An object is on one at most.
class FbxDisplayLayer : public FbxCollectionExclusive {
    FBX_OBJECT_CLASS(FbxDisplayLayer, FbxCollectionExclusive)
public:
    enum PropertyId { kColor = FbxCollectionExclusive::kPropertyEnd, kShow, kFreeze, kLODBox, kPropertyEnd };
    FbxPropertyT<FbxVec3> Color() const { return Property<FbxVec3>(kColor); }
    FbxPropertyT<bool> Show() const { return Property<bool>(kShow); }
    FbxPropertyT<bool> Freeze() const { return Property<bool>(kFreeze); }
    /// Whether objects are shown as their boxes.
    FbxPropertyT<bool> LODBox() const { return Property<bool>(kLODBox); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

}  // namespace fbxkit
