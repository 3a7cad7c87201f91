#pragma once

#include <cstdint>
#include <cstdio>
#include <string>
#include <string_view>

/// Files beyond what the standard library offers everywhere: UTF-8 paths, 64-bit
/// positions, times in seconds since 1970.
namespace fbxkit::platform {

std::FILE* OpenFile(std::string_view path, const char* mode);
bool SeekFile(std::FILE* file, std::int64_t offset, int origin);
std::int64_t TellFile(std::FILE* file);
std::int64_t GetFileLength(std::FILE* file);
bool SetFileLength(std::FILE* file, std::int64_t length);

/// Between `LockFile` and `UnlockFile`, `ReadCharacter` is a `std::getc` without a lock of its own.
void LockFile(std::FILE* file);
void UnlockFile(std::FILE* file);
int ReadCharacter(std::FILE* file);

struct FileStatus {
    bool exists = false;
    bool isFolder = false;
    std::int64_t size = 0;
    std::int64_t modified = 0;
};
FileStatus GetFileStatus(std::string_view path);
bool SetFileTimes(std::string_view path, std::int64_t time);
bool RemoveFile(std::string_view path);

/// "" when the user has none.
std::string GetDocumentsFolder();
/// Creates an empty file under a name of its own and answers its path; "" on failure.
std::string CreateTemporaryFile(std::string_view folder, std::string_view prefix);

}  // namespace fbxkit::platform
