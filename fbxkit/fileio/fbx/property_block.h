#pragma once

#include <string_view>

#include "fbxkit/object/object.h"

namespace fbxkit {

class FbxFieldFile;
class FbxResultStatus;

/// The property that files before version 7 mean by a name: one of the object or, for a node, of its
/// attribute. Some properties had other names then.
FbxPropertyRef FbxFindLegacyProperty(const FbxObject& object, std::string_view name);

/// Reads the lists of properties ("Properties70", "Properties60") that a file has for almost every object.
class FbxPropertyBlockReader {
public:
    FbxPropertyBlockReader(FbxFieldFile& file, FbxResultStatus& status) : file(file), status(status) {}

    /// Gives the object the properties in the current block, also those that its class doesn't have. False
    /// when the block has no list of properties.
    ///
    /// Version 6 also lists the properties of a node's attribute with the node, marked as such.
    /// `hasAttribute` tells whether the node wants them.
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
