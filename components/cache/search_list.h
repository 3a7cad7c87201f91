#pragma once

#include <optional>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// Folders in which files with relative names are looked for, one after the other.
class awSearchList {
public:
    /// Adds the folders of a text, which stand between blanks, tabs or semicolons. False when a part of the
    /// text is too long to be a path; it is left out.
    bool AddFolders(std::string_view text);
    const Vector<FbxUtf8String>& GetFolders() const { return folders; }

    /// Finds the folder that has a file which can be read, and with `toWrite` also changed. The folder ends
    /// in "/". It is empty for a name that stands for itself: an absolute one, or any when the list is empty.
    std::optional<FbxUtf8String> FindFolder(std::string_view name, bool toWrite = false) const;

private:
    Vector<FbxUtf8String> folders;
};

/// The folders of the user's work, as the environment variables "GRAPH" and "PROJ" name them when they are
/// first asked for; "." for one that isn't set.
struct awWorkFolders {
    FbxUtf8String graph;
    FbxUtf8String project;
};
awWorkFolders awGetWorkFolders();
/// Sets the folders of the user's work for this process. The environment stays as it is.
void awSetWorkFolders(const awWorkFolders& folders);

}  // namespace fbxkit
