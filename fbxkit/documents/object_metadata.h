#pragma once

#include "fbxkit/object/object.h"

namespace fbxkit {

/// What applications keep with the objects that it is connected to. All its
/// properties come from the file.
class FbxObjectMetaData : public FbxObject {
    FBX_OBJECT_CLASS(FbxObjectMetaData, FbxObject)
};

}  // namespace fbxkit
