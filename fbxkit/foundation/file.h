#pragma once

#include <cstdint>
#include <cstdio>
#include <string_view>

#include "fbxkit/foundation/stream.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

enum FbxFileMode : int {
    kFileClosed = 0,
    kFileRead = 1,
    kFileUpdate = 2,   // read and write a file that exists
    kFileWrite = 3,    // create or replace
    kFileReplace = 4,  // create or replace, read and write
    kFileAppend = 5,
};

/// A file opened by its UTF-8 path, or a caller's stream that is used like one. On a closed file every
/// operation does nothing and answers 0, false or null. A file that is only read ends where it did when it
/// was opened: others may write to it faster than it is read, and some that the system makes up never end.
class FbxFile {
public:
    FbxFile() = default;
    FbxFile(const FbxFile&) = delete;
    FbxFile& operator=(const FbxFile&) = delete;
    virtual ~FbxFile();

    /// Opens a file; false when the system refuses, for folders, and for pipes and devices to be read.
    /// Without `binary` the system may translate line ends.
    virtual bool OpenPath(std::string_view path, FbxFileMode mode, bool binary = true);
    /// Uses a caller's stream as the file. Closing the file closes the stream, but never destroys it.
    virtual bool OpenStream(FbxStreamBase* stream, void* parameter);
    virtual bool Close();

    bool IsOpen() const { return open; }
    /// The mode in which the file was opened; `kFileClosed` for a stream.
    FbxFileMode GetMode() const { return mode; }
    const FbxUtf8String& GetPath() const { return path; }

    virtual std::int64_t Read(void* buffer, std::int64_t size);
    /// Reads a line with its ending (LF, CR or CR LF) or, with `token`, the next run of characters without
    /// white space; at most size - 1 characters. Answers the buffer, or null when nothing was left.
    virtual char* ReadToken(char* buffer, std::int64_t size, bool token = false);
    virtual std::int64_t Write(const void* data, std::int64_t size);
    /// Writes a formatted text. True when all of it was written.
    [[gnu::format(printf, 2, 3)]] bool Print(const char* format, ...);

    virtual void Seek(std::int64_t offset, FbxSeekOrigin origin = kSeekBegin);
    virtual std::int64_t GetPosition();
    /// Whether a read has met the end of the file; as in stdio, not yet true when the last byte was read.
    /// Never true for a stream.
    virtual bool IsEndOfFile();
    /// The size in bytes. Asks the system each time for a file that is written: keep the answer where it is
    /// needed often.
    virtual std::int64_t GetSize();
    virtual bool Truncate(std::int64_t size);
    virtual void Flush() {}

    int GetError() const;
    void ClearError();

protected:
    /// How much there is to read behind the position; negative once a read has met the end.
    std::int64_t GetSizeLeft();

    std::FILE* file = nullptr;
    FbxStreamBase* stream = nullptr;
    bool open = false;
    bool isStream = false;
    FbxFileMode mode = kFileClosed;
    std::int64_t openedSize = 0;
    FbxUtf8String path;
};

/// Whether there is a file or a folder at the path.
bool FbxFileExists(std::string_view path);
/// Whether two paths lead to the same file, which exists.
bool FbxFileIsSame(std::string_view path, std::string_view other);
/// The size of a file in bytes; 0 when the file is missing.
std::int64_t FbxFileGetSize(std::string_view path);
/// The time of the last modification in seconds since 1970; 0 when the file is missing.
std::int64_t FbxFileGetModifiedTime(std::string_view path);
/// Sets the times of last access and of last modification, in seconds since 1970.
bool FbxFileSetTimes(std::string_view path, std::int64_t time);
bool FbxFileRemove(std::string_view path) noexcept;
/// Renames a file. False when the new name is taken.
bool FbxFileRename(std::string_view oldPath, std::string_view newPath);
/// Copies a file, and creates or replaces the destination. True without copying when both paths are the same
/// file.
bool FbxFileCopy(std::string_view destination, std::string_view source);
/// Copies the whole content of an open file or stream to the destination.
bool FbxFileCopy(std::string_view destination, FbxFile& source);

/// `std::fopen` for a UTF-8 path.
std::FILE* FbxOpenFileUtf8(std::string_view path, const char* mode);
/// Reads a line of an open stdio file as `FbxFile::ReadToken` does.
char* FbxReadLine(char* buffer, std::int64_t size, std::FILE* file);

}  // namespace fbxkit
