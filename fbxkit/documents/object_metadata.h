#pragma once

#include "fbxkit/object/object.h"

namespace fbxkit {

/// Notes that an application keeps with other objects, to which this one is connected. All its properties
/// come from the file.
class FbxObjectMetaData : public FbxObject {
    FBX_OBJECT_CLASS(FbxObjectMetaData, FbxObject)
};

}  // namespace fbxkit
