#include "fbxkit/fileio/fbx/fields/cipher_stream.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace fbxkit {

FbxCipherStream::FbxCipherStream(FbxFile& file, std::int64_t baseOffset, FbxBlockCipher::Key key)
    : file(file), cipher(key), baseOffset(baseOffset), position(baseOffset) {
    open = file.IsOpen();
    mode = file.GetMode();
}

bool FbxCipherStream::Close() {
    open = false;
    mode = kFileClosed;
    return true;
}

// Whole blocks from the offset on, as many as there are; a cut one is filled up with zeros.
std::int64_t FbxCipherStream::ReadBlocks(std::int64_t offset, std::span<std::byte> blocks) {
    file.Seek(offset);
    const std::int64_t count = std::max<std::int64_t>(file.Read(blocks.data(), std::ssize(blocks)), 0);
    const std::int64_t whole = (count + kBlockSize - 1) / kBlockSize * kBlockSize;
    std::memset(blocks.data() + count, 0, static_cast<std::size_t>(whole - count));
    cipher.Decrypt(blocks.first(static_cast<std::size_t>(whole)));
    return whole;
}

bool FbxCipherStream::WriteBlocks(std::int64_t offset, std::span<std::byte> blocks) {
    cipher.Encrypt(blocks);
    file.Seek(offset);
    return file.Write(blocks.data(), std::ssize(blocks)) == std::ssize(blocks);
}

std::int64_t FbxCipherStream::Read(void* buffer, std::int64_t count) {
    if (!open || buffer == nullptr || position < baseOffset) return 0;
    std::byte* const bytes = static_cast<std::byte*>(buffer);
    std::int64_t done = 0;
    while (done < count) {
        const std::int64_t wanted = count - done;
        const std::int64_t skipped = BytesIntoBlock();
        std::int64_t taken;
        if (skipped == 0 && wanted >= kBlockSize) {
            const std::int64_t whole = wanted / kBlockSize * kBlockSize;
            taken = ReadBlocks(position, {bytes + done, static_cast<std::size_t>(whole)});
        } else {
            std::byte block[kBlockSize];
            if (ReadBlocks(position - skipped, block) == 0) break;
            taken = std::min(wanted, kBlockSize - skipped);
            std::memcpy(bytes + done, block + skipped, static_cast<std::size_t>(taken));
        }
        if (taken == 0) break;
        done += taken;
        position += taken;
    }
    return done;
}

char* FbxCipherStream::ReadToken(char* buffer, std::int64_t capacity, bool) {
    if (buffer == nullptr || capacity <= 0) return nullptr;
    const std::int64_t start = position;
    const std::int64_t count = Read(buffer, capacity - 1);
    if (count == 0 && capacity > 1) return nullptr;
    const char* const lineEnd = std::find(buffer, buffer + count, '\n');
    const std::int64_t length = std::min(lineEnd - buffer + 1, count);
    buffer[length] = '\0';
    position = start + length;
    return buffer;
}

std::int64_t FbxCipherStream::Write(const void* data, std::int64_t count) {
    if (!open || data == nullptr || position < baseOffset) return 0;
    const std::byte* const bytes = static_cast<const std::byte*>(data);
    std::int64_t done = 0;
    while (done < count) {
        // What the written bytes don't cover of a block keeps its plain value.
        std::array<std::byte, 4096> blocks = {};
        const std::int64_t skipped = BytesIntoBlock();
        const std::int64_t taken = std::min(count - done, std::ssize(blocks) - skipped);
        const std::int64_t end = skipped + taken;
        const std::int64_t whole = (end + kBlockSize - 1) / kBlockSize * kBlockSize;
        const std::int64_t start = position - skipped;
        if (skipped != 0) ReadBlocks(start, std::span(blocks).first(kBlockSize));
        if (end != whole) {
            const std::int64_t last = whole - kBlockSize;
            ReadBlocks(start + last, std::span(blocks).subspan(static_cast<std::size_t>(last), kBlockSize));
        }
        std::memcpy(&blocks[static_cast<std::size_t>(skipped)], bytes + done,
                    static_cast<std::size_t>(taken));
        if (!WriteBlocks(start, std::span(blocks).first(static_cast<std::size_t>(whole)))) break;
        done += taken;
        position += taken;
    }
    return done;
}

void FbxCipherStream::Seek(std::int64_t offset, FbxSeekOrigin origin) {
    const std::int64_t start = origin == kSeekBegin ? 0 : origin == kSeekCurrent ? position : GetSize();
    if (open) position = start + offset;
}

namespace {

constexpr std::array<std::uint32_t, 256> MakeChecksumTable() {
    std::array<std::uint32_t, 256> table{};
    for (std::uint32_t i = 0; i < 256; ++i) {
        std::uint32_t value = i << 24;
        for (int bit = 0; bit < 8; ++bit) value = value << 1 ^ (value >> 31 ? 0x04C11DB7U : 0);
        table[i] = value;
    }
    return table;
}
constexpr auto kChecksumTable = MakeChecksumTable();

// What remains when the check value of all bytes follows them.
constexpr std::uint32_t kChecksumResidue = 0xC704DD7B;

std::uint32_t ComputeChecksum(FbxFile& file) {
    const std::int64_t position = file.GetPosition();
    file.Seek(0);
    std::uint32_t checksum = ~0U;
    std::array<std::uint8_t, 65536> buffer;
    for (std::int64_t count; (count = file.Read(buffer.data(), std::ssize(buffer))) > 0;) {
        for (std::int64_t i = 0; i < count; ++i) {
            checksum = checksum << 8 ^ kChecksumTable[checksum >> 24 ^ buffer[static_cast<std::size_t>(i)]];
        }
    }
    file.Seek(position);
    return checksum;
}

}  // namespace

bool FbxVerifyFileChecksum(FbxFile& file) {
    return ComputeChecksum(file) == kChecksumResidue && file.GetSize() >= 4;
}

bool FbxAppendFileChecksum(FbxFile& file) {
    const std::uint32_t value = ~ComputeChecksum(file);
    std::array<std::uint8_t, 4> bytes;
    for (int i = 0; i < 4; ++i) bytes[i] = static_cast<std::uint8_t>(value >> (24 - 8 * i));
    file.Seek(0, kSeekEnd);
    return file.Write(bytes.data(), std::ssize(bytes)) == std::ssize(bytes);
}

}  // namespace fbxkit
