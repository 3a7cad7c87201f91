#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace fbxkit::platform {

/// Says that a folder is in use, to all threads and processes that say so in this way.
class FolderUse {
public:
    FolderUse() = default;
    ~FolderUse() { End(); }
    FolderUse(const FolderUse&) = delete;
    FolderUse& operator=(const FolderUse&) = delete;

    /// False when there is no folder of this path, or just as it is renamed.
    bool Begin(std::string_view path);
    void End();
    /// Ends the use and renames the folder, unless somebody else uses it or it has a file with the name
    /// `mark`.
    bool EndAndRename(std::string_view newPath, std::string_view mark);

private:
    static constexpr std::intptr_t kNone = -1;

    std::string folder;
    std::intptr_t handle = kNone;
};

}  // namespace fbxkit::platform
