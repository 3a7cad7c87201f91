#include "fbxkit/documents/collection_exclusive.h"

namespace fbxkit {

bool FbxCollectionExclusive::ConnectSourceMember(FbxObject* object) {
    if (!object || object->RootProperty().CountDstObjects(GetClassId()) > 0) return false;
    return ConnectSrcObject(object);
}

}  // namespace fbxkit
