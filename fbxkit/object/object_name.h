#pragma once

#include <vector>

#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// The names of an object: the one it has, the one it came with, and the name space that it belongs to. Code
/// that renames objects works on this record.
class FbxObjectName {
public:
    FbxObjectName() = default;
    explicit FbxObjectName(std::string_view name) : currentName(name) {}

    const char* GetName() const { return currentName.GetText(); }
    const FbxUtf8String& GetNameAsString() const { return currentName; }
    void SetName(std::string_view name);

    const char* GetInitialName() const { return (wasRenamed ? initialName : currentName).GetText(); }
    /// Sets the initial name and the current one.
    void SetInitialName(std::string_view name);

    const FbxUtf8String& GetNameSpace() const { return nameSpace; }
    void SetNameSpace(std::string_view text) { nameSpace = text; }
    FbxUtf8String GetNameWithoutNameSpace() const;
    /// The parts of the name space between the separators, the last one first.
    std::vector<FbxUtf8String> GetNameSpaceParts(char separator) const;

private:
    FbxUtf8String currentName;
    FbxUtf8String initialName;  // only when it differs, which is rare
    FbxUtf8String nameSpace;
    bool wasRenamed = false;
};

}  // namespace fbxkit
