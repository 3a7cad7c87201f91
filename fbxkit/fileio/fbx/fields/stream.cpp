#include "fbxkit/fileio/fbx/fields/stream.h"

#include <algorithm>

#include "fbxkit/foundation/buffered_file.h"

namespace fbxkit {

bool FbxFieldStream::OpenPath(std::string_view path, int cacheKibibytes) {
    Close();
    Owned<FbxFile> newFile;
    if (cacheKibibytes == 0) {
        newFile = MakeOwned<FbxFile>();
    } else {
        Owned<FbxBufferedFile> buffered = MakeOwned<FbxBufferedFile>();
        buffered->SetCacheSize(std::int64_t{cacheKibibytes} * 1024);
        newFile = std::move(buffered);
    }
    return newFile->OpenPath(path, kFileRead) && Use(std::move(newFile));
}

bool FbxFieldStream::OpenStream(FbxStreamBase* stream, void* streamData) {
    Close();
    Owned<FbxFile> newFile = MakeOwned<FbxFile>();
    return newFile->OpenStream(stream, streamData) && Use(std::move(newFile));
}

bool FbxFieldStream::OpenMemory(std::span<const std::byte> block) {
    Close();
    Owned<FbxMemoryStream> memory = MakeOwned<FbxMemoryStream>();
    return memory->Open(block) && Use(std::move(memory));
}

bool FbxFieldStream::AttachFile(FbxFile& newFile) {
    Close();
    return Start(newFile);
}

bool FbxFieldStream::Use(Owned<FbxFile> newFile) {
    ownedFile = std::move(newFile);
    return Start(*ownedFile);
}

bool FbxFieldStream::Start(FbxFile& newFile) {
    file = &newFile;
    size = newFile.GetSize();
    return newFile.IsOpen();
}

void FbxFieldStream::Close() {
    decrypted.reset();
    if (ownedFile) ownedFile->Close();
    ownedFile.reset();
    file = nullptr;
    size = 0;
}

std::size_t FbxFieldStream::ReadAt(std::int64_t offset, void* buffer, std::size_t count) {
    if (!IsOpen() || offset < 0 || offset > size) return 0;
    FbxFile& source = decrypted ? *decrypted : *file;
    source.Seek(offset);
    const std::int64_t taken = source.Read(buffer, static_cast<std::int64_t>(count));
    return static_cast<std::size_t>(std::clamp<std::int64_t>(taken, 0, static_cast<std::int64_t>(count)));
}

bool FbxFieldStream::ReplaceFrom(std::int64_t offset, std::span<const char> bytes) {
    Vector<char> former(static_cast<std::size_t>(size - offset));
    if (!ReadAllAt(offset, former.data(), former.size())) return false;
    const auto write = [&](std::span<const char> content) {
        file->Seek(offset);
        return file->Write(content.data(), std::ssize(content)) == std::ssize(content);
    };
    const std::int64_t newSize = offset + std::ssize(bytes);
    if (write(bytes) && (newSize >= size || file->Truncate(newSize))) {
        size = newSize;
        return true;
    }
    write(former);
    file->Truncate(size);
    return false;
}

void FbxFieldStream::DecryptFrom(std::int64_t offset, FbxBlockCipher::Key key) {
    decrypted.emplace(*file, offset, key);
}

}  // namespace fbxkit
