#include "fbxkit/foundation/file.h"

#include <algorithm>
#include <cstdarg>
#include <limits>
#include <new>
#include <string>
#include <vector>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/text_scan.h"
#include "fbxkit/platform/files.h"
#include "fbxkit/platform/native_path.h"

namespace fbxkit {

namespace {

/// The next characters of a stdio file, at most as many as the limit says. Locked while it lives.
class FileSource {
public:
    explicit FileSource(std::FILE* source, std::int64_t limit = std::numeric_limits<std::int64_t>::max())
        : file(source), left(limit) {
        platform::LockFile(file);
    }
    ~FileSource() { platform::UnlockFile(file); }
    FileSource(const FileSource&) = delete;
    FileSource& operator=(const FileSource&) = delete;

    int Next() {
        const int c = platform::ReadCharacter(file);
        return left-- > 0 ? c : EOF;
    }
    void Back(int c) {
        std::ungetc(c, file);
        ++left;
    }
    std::int64_t TakeRun(char*, std::int64_t) { return 0; }

private:
    std::FILE* file;
    std::int64_t left;
};

}  // namespace

FbxFile::~FbxFile() {
    FbxFile::Close();
}

bool FbxFile::OpenPath(std::string_view newPath, FbxFileMode newMode, bool binary) {
    static constexpr const char* kModes[][2] = {
        {"rt", "rb"}, {"r+t", "r+b"}, {"wt", "wb"}, {"w+t", "w+b"}, {"at", "ab"}};
    const FbxUtf8String wanted = newPath;  // it may be the path that closing forgets
    Close();
    if (newMode < kFileRead || newMode > kFileAppend) return false;
    // To open a pipe would wait for its other end, to read a device may never end.
    const platform::FileStatus status = platform::GetFileStatus(wanted);
    const bool needsContent = newMode == kFileRead || newMode == kFileUpdate;
    if (needsContent ? !status.isFile : status.isFolder) return false;
    file = platform::OpenFile(wanted, kModes[newMode - 1][binary]);
    if (!file) return false;
    open = true;
    isStream = false;
    mode = newMode;
    openedSize = platform::GetFileLength(file);
    path = wanted;
    return true;
}

bool FbxFile::OpenStream(FbxStreamBase* newStream, void* parameter) {
    if (!newStream) return false;
    Close();
    stream = newStream;
    isStream = true;
    open = stream->Open(parameter);
    return open;
}

bool FbxFile::Close() {
    if (!open) return true;
    open = false;
    if (isStream) return stream->Close();
    const bool closed = std::fclose(file) == 0;
    file = nullptr;
    mode = kFileClosed;
    path.Clear();
    return closed;
}

std::int64_t FbxFile::GetSizeLeft() {
    if (mode != kFileRead) return std::numeric_limits<std::int64_t>::max();
    return openedSize - platform::TellFile(file);
}

std::int64_t FbxFile::Read(void* buffer, std::int64_t size) {
    if (!open || size <= 0) return 0;
    if (isStream) return stream->Read(buffer, size);
    const auto count = static_cast<std::int64_t>(std::fread(buffer, 1, size, file));
    return std::max<std::int64_t>(count + std::min<std::int64_t>(GetSizeLeft(), 0), 0);
}

char* FbxFile::ReadToken(char* buffer, std::int64_t size, bool token) {
    if (!open) return nullptr;
    if (isStream) return stream->ReadString(buffer, size, token);
    FileSource source(file, GetSizeLeft());
    return token ? ScanToken(source, buffer, size) : ScanLine(source, buffer, size);
}

std::int64_t FbxFile::Write(const void* data, std::int64_t size) {
    if (!open || size <= 0) return 0;
    return isStream ? stream->Write(data, size) : std::fwrite(data, 1, size, file);
}

bool FbxFile::Print(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    va_list again;
    va_copy(again, arguments);
    const int length = std::vsnprintf(nullptr, 0, format, arguments);
    va_end(arguments);
    std::vector<char> text(length < 0 ? 1 : length + 1);
    std::vsnprintf(text.data(), text.size(), format, again);
    va_end(again);
    return open && length >= 0 && Write(text.data(), length) == length;
}

void FbxFile::Seek(std::int64_t offset, FbxSeekOrigin origin) {
    if (!open) return;
    if (isStream) {
        stream->Seek(offset, origin);
    } else {
        platform::SeekFile(file, offset, origin);
    }
}

std::int64_t FbxFile::GetPosition() {
    if (!open) return 0;
    return isStream ? stream->GetPosition() : platform::TellFile(file);
}

bool FbxFile::IsEndOfFile() {
    return open && !isStream && (std::feof(file) != 0 || GetSizeLeft() < 0);
}

std::int64_t FbxFile::GetSize() {
    if (!open) return 0;
    if (mode == kFileRead) return openedSize;
    const std::int64_t position = GetPosition();
    Seek(0, kSeekEnd);
    const std::int64_t size = GetPosition();
    Seek(position);
    return size;
}

bool FbxFile::Truncate(std::int64_t size) {
    return open && !isStream && platform::SetFileLength(file, size);
}

int FbxFile::GetError() const {
    if (!open) return 0;
    return isStream ? stream->GetError() : std::ferror(file);
}

void FbxFile::ClearError() {
    if (!open) return;
    if (isStream) {
        stream->ClearError();
    } else {
        std::clearerr(file);
    }
}

bool FbxFileExists(std::string_view path) {
    return platform::GetFileStatus(path).exists;
}
bool FbxFileIsSame(std::string_view path, std::string_view other) {
    std::error_code error;
    return std::filesystem::equivalent(platform::NativePath(path), platform::NativePath(other), error);
}
std::int64_t FbxFileGetSize(std::string_view path) {
    return platform::GetFileStatus(path).size;
}
std::int64_t FbxFileGetModifiedTime(std::string_view path) {
    return platform::GetFileStatus(path).modified;
}
bool FbxFileSetTimes(std::string_view path, std::int64_t time) {
    return platform::SetFileTimes(path, time);
}
bool FbxFileRemove(std::string_view path) noexcept {
    try {
        return platform::RemoveFile(path);
    } catch (const std::bad_alloc&) {
        return false;
    }
}

bool FbxFileRename(std::string_view oldPath, std::string_view newPath) {
    if (FbxFileExists(newPath)) return false;
    std::error_code error;
    std::filesystem::rename(platform::NativePath(oldPath), platform::NativePath(newPath), error);
    return !error;
}

bool FbxFileCopy(std::string_view destination, std::string_view source) {
    if (FbxFileIsSame(destination, source)) return true;
    FbxFile from;
    return from.OpenPath(source, kFileRead) && FbxFileCopy(destination, from) && from.GetError() == 0;
}

bool FbxFileCopy(std::string_view destination, FbxFile& source) {
    FbxFile copy;
    if (!copy.OpenPath(destination, kFileWrite)) return false;
    Vector<char> block(1024 * 1024);
    source.Seek(0);
    while (const std::int64_t size = source.Read(block.data(), std::ssize(block))) {
        if (size < 0 || copy.Write(block.data(), size) != size) return false;
    }
    return copy.Close();
}

std::FILE* FbxOpenFileUtf8(std::string_view path, const char* mode) {
    return platform::OpenFile(path, mode);
}

char* FbxReadLine(char* buffer, std::int64_t size, std::FILE* file) {
    FileSource source(file);
    return ScanLine(source, buffer, size);
}

}  // namespace fbxkit
