#pragma once

#include <string_view>

#include "fbxkit/object/object.h"

namespace fbxkit {

class FbxFieldFile;
class FbxResultStatus;

/// Reads the "Properties70" blocks of a file. There is one for almost every object.
class FbxPropertyBlockReader {
public:
    FbxPropertyBlockReader(FbxFieldFile& file, FbxResultStatus& status) : file(file), status(status) {}

    /// Gives the object the properties in the current block, if there are any. Properties that the object
    /// doesn't have are made.
    void Read(FbxObject& object);

private:
    void ReadProperty(FbxObject& object);
    void ReadValue(FbxPropertyRef property);
    void ReadBlob(FbxPropertyRef property);
    void ReadDescription(FbxPropertyRef property);
    void ReadEnumNames(FbxPropertyRef property);

    FbxFieldFile& file;
    FbxResultStatus& status;
};

}  // namespace fbxkit
