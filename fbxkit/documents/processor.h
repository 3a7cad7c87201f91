#pragma once

#include "fbxkit/object/object.h"

namespace fbxkit {

class FbxCollection;

/// Does a job on objects, one by one or all members of a collection.
class FbxProcessor : public FbxObject {
    FBX_OBJECT_CLASS(FbxProcessor, FbxObject)
public:
    /// Does the job on all members of a collection. False when the job can't begin.
    bool ProcessCollection(FbxCollection& collection);
    /// Does the job on one object. False when it fails.
    bool ProcessSingleObject(FbxObject* object) { return ProcessObject(object); }

protected:
    /// Prepares the job for a collection. False stops it before the first member.
    virtual bool ProcessCollectionBegin(FbxCollection&) { return true; }
    virtual bool ProcessCollectionEnd(FbxCollection&) { return true; }
    /// The job itself, for one object, which may be null. False when it fails.
    virtual bool ProcessObject(FbxObject*) { return false; }
    /// Does the job on each member in turn, and goes on when it fails for one. True unless an override says
    /// otherwise.
    virtual bool ProcessCollectionMembers(FbxCollection& collection);
};

}  // namespace fbxkit
