#pragma once

#include <cstddef>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

bool FbxFolderExists(std::string_view path);
/// Creates a folder and the parents that are missing. True when the folder exists afterwards.
bool FbxFolderCreate(std::string_view path);
/// Creates an empty folder among the system's temporary files, for this user alone. Answers its path, whose
/// name begins with the prefix; "" on failure.
FbxUtf8String FbxFolderCreateTemporary(std::string_view prefix);
/// Creates a folder for this user alone. False when the name is taken.
bool FbxFolderCreatePrivate(std::string_view path);
/// Whether there is a folder, and no link to one, that belongs to this user alone.
bool FbxFolderIsPrivate(std::string_view path);
/// Removes an empty folder. False, and nothing removed, when something is in it.
bool FbxFolderRemoveEmpty(std::string_view path);
/// Removes a folder with all that is in it. Links are removed, what they point to stays.
bool FbxFolderRemove(std::string_view path);

/// Lists a folder by name, "." and ".." first:
///
///     for (bool isThere = iterator.Open(path); isThere; isThere = iterator.Next()) Use(iterator.GetName());
class FbxFolderIterator {
public:
    /// Begins with the first entry of a folder; false when there is none. The last element of the path may be
    /// a pattern with '*' and '?'.
    bool Open(std::string_view path);
    bool Next();
    void Close();
    bool IsOpen() const { return !entries.empty(); }

    bool IsFolder() const { return entries[current].isFolder; }
    const char* GetName() const { return entries[current].name.GetText(); }
    /// The extension of the entry without its dot; "" when there is none.
    const char* GetExtension() const;

private:
    struct Entry {
        FbxUtf8String name;
        bool isFolder;
    };

    Vector<Entry> entries;
    std::size_t current = 0;
};

}  // namespace fbxkit
