#pragma once

#include <cstddef>
#include <string_view>
#include <vector>

#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

bool FbxFolderExists(std::string_view path);
/// Creates missing parents too. True when the folder exists afterwards.
bool FbxFolderCreate(std::string_view path);
/// A new, empty folder among the system's temporary files, for this user alone; "" when there can't be one.
/// Its name begins with the prefix.
FbxUtf8String FbxFolderCreateTemporary(std::string_view prefix);
/// False, and nothing removed, when something is in it.
bool FbxFolderRemoveEmpty(std::string_view path);
/// Removes the folder with all that is in it. A link goes, what it points to stays.
bool FbxFolderRemove(std::string_view path);

/// Lists a folder by name, "." and ".." first. After a successful `Open` the first
/// entry is current.
class FbxFolderIterator {
public:
    /// The last element may be a pattern with '*' and '?'.
    bool Open(std::string_view path);
    bool Next();
    void Close();
    bool IsOpen() const { return !entries.empty(); }

    bool IsFolder() const { return entries[current].isFolder; }
    const char* GetName() const { return entries[current].name.GetText(); }
    /// Without the dot; "" when there is none.
    const char* GetExtension() const;

private:
    struct Entry {
        FbxUtf8String name;
        bool isFolder;
    };

    std::vector<Entry> entries;
    std::size_t current = 0;
};

}  // namespace fbxkit
