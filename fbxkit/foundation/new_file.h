#pragma once

#include <cstddef>
#include <cstdio>
#include <span>
#include <string_view>

#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/platform/files.h"

namespace fbxkit {

/// Writes a file that others see only once it is whole:
///
///     FbxNewFile file(folder);
///     if (file.Write(bytes) && file.MoveTo(folder + "/wood.png")) Show("wood.png");
///
/// Up to then it lies in the folder under a name of its own. It is removed with this object unless it was
/// moved.
class FbxNewFile {
public:
    /// A folder that others could replace by a link while the file is written must not be one.
    explicit FbxNewFile(std::string_view folder, bool mayBeLink = true);
    ~FbxNewFile();
    FbxNewFile(const FbxNewFile&) = delete;
    FbxNewFile& operator=(const FbxNewFile&) = delete;

    /// False once anything has failed.
    bool Write(std::span<const std::byte> bytes);
    /// Ends the writing. False when not all of it has reached the file.
    bool Close();
    /// Closes the file and gives it a path in the folder or below. Makes missing sub-folders, but follows no
    /// link. What has that path is replaced on request; otherwise it stays, and the answer is false.
    bool MoveTo(std::string_view path, bool replaces = false);

private:
    platform::OutputFolder GetOutputFolder() const { return {folder, mayBeLink}; }

    const FbxUtf8String folder;
    const bool mayBeLink;
    const FbxUtf8String ownName;
    FbxUtf8String ownPath;  // empty once the file is moved
    std::FILE* file;
    bool isWhole;
};

/// Removes from a folder what loads left that were killed while they wrote.
void FbxRemoveUnfinishedFiles(std::string_view folder);

/// Whether a file has just the content that these pieces make.
bool FbxFileHasContent(std::string_view path, std::span<const std::span<const std::byte>> pieces);

}  // namespace fbxkit
