#include "fbxkit/object/collection.h"

namespace fbxkit {

void FbxCollection::SetTagFlagOfMembers(bool on) {
    for (FbxObject* member : GetSrcObjects()) member->SetTagFlag(on);
}

}  // namespace fbxkit
