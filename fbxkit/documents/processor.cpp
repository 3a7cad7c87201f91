#include "fbxkit/documents/processor.h"

#include "fbxkit/object/collection.h"

namespace fbxkit {

bool FbxProcessor::ProcessCollection(FbxCollection& collection) {
    if (!ProcessCollectionBegin(collection)) return false;
    const bool isDone = ProcessCollectionMembers(collection);
    ProcessCollectionEnd(collection);
    return isDone;
}

/// Members that the job adds aren't visited. When it destroys some, there are fewer than counted at first.
bool FbxProcessor::ProcessCollectionMembers(FbxCollection& collection) {
    const int count = collection.GetSrcObjectCount();
    for (int i = 0; i < count; ++i) {
        FbxObject* const member = collection.GetSrcObject(i);
        if (!member) break;
        ProcessObject(member);
    }
    return true;
}

}  // namespace fbxkit
