#pragma once

#include <functional>
#include <string_view>

#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/platform/folder_use.h"

namespace fbxkit {

/// A folder among the system's temporary files that only this user can enter. All threads and processes that
/// ask for the same name at the same time get the same folder, which is removed with the last of these
/// objects unless one of them has kept it.
class FbxSharedFolder {
public:
    /// Looks at a folder that is there already or was just made. When it says no, another folder serves.
    using IsFit = std::function<bool(const FbxUtf8String& path)>;

    explicit FbxSharedFolder(std::string_view name, const IsFit& isFit = {});
    ~FbxSharedFolder();
    FbxSharedFolder(const FbxSharedFolder&) = delete;
    FbxSharedFolder& operator=(const FbxSharedFolder&) = delete;

    /// Empty when there is no place for temporary files.
    const FbxUtf8String& GetPath() const { return path; }
    /// Leaves the folder, with all that is in it, to later users of the name.
    void Keep();

private:
    FbxUtf8String path;
    FbxUtf8String removedPath;  // for the time in which the folder is removed
    platform::FolderUse use;
};

}  // namespace fbxkit
