#pragma once

#include <cstdint>
#include <cstdio>
#include <string>
#include <string_view>

/// Files beyond what the standard library offers everywhere: UTF-8 paths, 64-bit positions, times in seconds
/// since 1970.
namespace fbxkit::platform {

std::FILE* OpenFile(std::string_view path, const char* mode);
/// Moves to `offset` bytes from the origin (SEEK_SET, SEEK_CUR or SEEK_END).
bool SeekFile(std::FILE* file, std::int64_t offset, int origin);
std::int64_t TellFile(std::FILE* file);
std::int64_t GetFileLength(std::FILE* file);
bool SetFileLength(std::FILE* file, std::int64_t length);

/// Locks a file for this thread. Up to `UnlockFile`, `ReadCharacter` reads from it without a lock of its own,
/// and so faster than `std::getc`.
void LockFile(std::FILE* file);
void UnlockFile(std::FILE* file);
int ReadCharacter(std::FILE* file);

struct FileStatus {
    bool exists = false;
    bool isFolder = false;
    bool isFile = false;  // with content of its own, unlike folders, pipes and devices
    std::int64_t size = 0;
    std::int64_t modified = 0;
};
FileStatus GetFileStatus(std::string_view path);
/// What this process may do with a file or folder, and when it was made.
struct FileAccess {
    bool isReadable = false;
    bool isWritable = false;
    std::int64_t created = 0;  // where the system doesn't know, the last change of any kind
};
FileAccess GetFileAccess(std::string_view path);
/// The names of the accounts that a file or folder belongs to; "" where the system has no name.
struct FileOwners {
    std::string user;
    std::string group;
};
FileOwners GetFileOwners(std::string_view path);
/// Creates a folder, on request for this user alone. False when there is anything of that name.
bool CreateFolder(std::string_view path, bool isPrivate = false);
/// A folder to write into. While that goes on, others may put links in the place of it and its sub-folders;
/// none is followed unless the folder itself may be one.
struct OutputFolder {
    std::string_view path;
    bool mayBeLink = true;
};
/// Creates a file and opens it to write to. Null when there is anything of that name, links included.
std::FILE* CreateNewFile(const OutputFolder& folder, std::string_view name);
/// Moves a file to a path in the same folder or below in one step, so that others see the old or the new one.
/// Makes missing sub-folders. What has the path is replaced, even if it is a link; or else the file stays
/// where it is, and the answer is false.
bool MoveFileInside(const OutputFolder& folder, std::string_view name, std::string_view newPath,
                    bool replaces);
/// Sets the times of last access and of last modification, in seconds since 1970.
bool SetFileTimes(std::string_view path, std::int64_t time);
bool RemoveFile(std::string_view path);

/// The folder of the user's documents; "" when the user has none.
std::string GetDocumentsFolder();
/// Whether the registry of the system has a key below HKEY_LOCAL_MACHINE. False where there is no registry.
bool RegistryKeyExists(std::string_view key);
/// Creates an empty file with a new name that begins with the prefix. Answers its path; "" on failure.
std::string CreateTemporaryFile(std::string_view folder, std::string_view prefix);

}  // namespace fbxkit::platform
