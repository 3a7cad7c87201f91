#pragma once

#include "fbxkit/object/object.h"

namespace fbxkit {

class FbxCollection;

/// Does a job on objects, one by one or all members of a collection.
class FbxProcessor : public FbxObject {
    FBX_OBJECT_CLASS(FbxProcessor, FbxObject)
public:
    /// False when the job can't begin, and what visiting the members answers otherwise.
    bool ProcessCollection(FbxCollection& collection);
    bool ProcessSingleObject(FbxObject* object) { return ProcessObject(object); }

protected:
    /// False leaves the members alone.
    virtual bool ProcessCollectionBegin(FbxCollection&) { return true; }
    virtual bool ProcessCollectionEnd(FbxCollection&) { return true; }
    /// The job. The object may be null.
    virtual bool ProcessObject(FbxObject*) { return false; }
    /// Visits all members, whatever becomes of each.
    virtual bool ProcessCollectionMembers(FbxCollection& collection);
};

}  // namespace fbxkit
