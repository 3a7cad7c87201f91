#pragma once

#include <string_view>

#include "fbxkit/object/object.h"

namespace fbxkit {

class FbxFieldFile;
class FbxResultStatus;

/// The property that files before version 7 mean by a name: of the object or, for a node, of its attribute.
/// Some have other names now.
FbxPropertyRef FbxFindLegacyProperty(const FbxObject& object, std::string_view name);

/// Reads the lists of properties in a file, "Properties70" or "Properties60". There is one for almost every
/// object.
class FbxPropertyBlockReader {
public:
    FbxPropertyBlockReader(FbxFieldFile& file, FbxResultStatus& status) : file(file), status(status) {}

    /// Gives the object the properties in the current block. Properties that the object doesn't have are
    /// made. False when there is no list.
    ///
    /// Version 6 also lists the properties of a node's attribute with the node. `hasAttribute` tells whether
    /// those that are marked as such are wanted.
    bool Read(FbxObject& object, bool hasAttribute = true);

private:
    bool ReadFields(FbxObject& object);
    void ReadProperty(FbxObject& object);
    void ReadLegacyProperty(FbxObject& object, bool hasAttribute, bool hasDataType);
    void ReadContent(FbxPropertyRef property, FbxValueType type, std::uint32_t flags);
    void ReadValue(FbxPropertyRef property);
    void ReadBlob(FbxPropertyRef property);
    void ReadDescription(FbxPropertyRef property);
    void ReadEnumNames(FbxPropertyRef property);

    FbxFieldFile& file;
    FbxResultStatus& status;
};

}  // namespace fbxkit
