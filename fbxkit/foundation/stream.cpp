#include "fbxkit/foundation/stream.h"

#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/platform/files.h"

namespace fbxkit {

char* FbxStreamBase::ReadString(char* buffer, std::int64_t size, bool token) {
    if (!buffer || size <= 0) return nullptr;
    char* end = buffer;
    bool atEnd = false;
    // A stream can't take a character back, so CR LF makes two lines here.
    for (char c = 0; end < buffer + size - 1 && c != '\n' && c != '\r';) {
        atEnd = Read(&c, 1) != 1;
        if (atEnd || (token && FbxIsSpace(c))) break;
        *end++ = c;
    }
    *end = '\0';
    return atEnd && end == buffer ? nullptr : buffer;
}

FbxStdioStream::~FbxStdioStream() {
    FbxStdioStream::Flush();
}

FbxStreamBase::State FbxStdioStream::GetState() {
    if (file) return kOpen;
    return emptied ? kEmptied : kClosed;
}

bool FbxStdioStream::Open(void*) {
    if (file) return true;
    const FbxUtf8String folder = FbxGetTempFolder();
    if (folder.IsEmpty()) return false;
    if (!path.IsEmpty()) FbxFileRemove(path);
    path = FbxPathTempFileName(folder, "tolp");
    if (!path.IsEmpty()) file = platform::OpenFile(path, "wb+");
    return file != nullptr;
}

bool FbxStdioStream::Close() {
    if (file) std::fclose(file);
    file = nullptr;
    return true;
}

bool FbxStdioStream::Flush() {
    Close();
    if (!path.IsEmpty()) FbxFileRemove(path);
    path.Clear();
    emptied = true;
    return true;
}

std::int64_t FbxStdioStream::Write(const void* data, std::int64_t size) {
    return file && size > 0 ? std::fwrite(data, 1, size, file) : 0;
}

std::int64_t FbxStdioStream::Read(void* buffer, std::int64_t size) {
    return file && size > 0 ? std::fread(buffer, 1, size, file) : 0;
}

void FbxStdioStream::Seek(std::int64_t offset, FbxSeekOrigin origin) {
    if (file) platform::SeekFile(file, offset, origin);
}

std::int64_t FbxStdioStream::GetPosition() const {
    return file ? platform::TellFile(file) : 0;
}

}  // namespace fbxkit
