#include "fbxkit/fileio/zip/encrypted_entry.h"

#include <minizip/unzip.h>

#include <algorithm>
#include <cstring>
#include <span>

namespace fbxkit {
namespace {

std::uint32_t AddToCheck(std::uint32_t check, std::uint8_t byte) {
    return static_cast<std::uint32_t>(get_crc_table()[(check ^ byte) & 0xff]) ^ (check >> 8);
}

}  // namespace

FbxZipEncryptedEntry::FbxZipEncryptedEntry(void* archive, bool isCompressed, std::uint32_t checkValue,
                                           std::string_view password)
    : archive(archive), isCompressed(isCompressed), checkValue(checkValue) {
    for (const char c : password) UpdateKeys(static_cast<std::uint8_t>(c));
    inflateInit2(&stream, -MAX_WBITS);
    int method, level;
    constexpr int kAsStored = 1;
    unzOpenCurrentFile2(archive, &method, &level, kAsStored);
}

FbxZipEncryptedEntry::~FbxZipEncryptedEntry() {
    inflateEnd(&stream);
}

void FbxZipEncryptedEntry::UpdateKeys(std::uint8_t byte) {
    keys[0] = AddToCheck(keys[0], byte);
    keys[1] = (keys[1] + (keys[0] & 0xff)) * 134775813 + 1;
    keys[2] = AddToCheck(keys[2], static_cast<std::uint8_t>(keys[1] >> 24));
}

/// False at the end of the entry.
bool FbxZipEncryptedEntry::FillInput() {
    const int count = unzReadCurrentFile(archive, input.data(), static_cast<unsigned>(input.size()));
    if (count <= 0) return false;
    for (std::uint8_t& byte : std::span(input).first(static_cast<std::size_t>(count))) {
        const std::uint32_t key = (keys[2] | 2) & 0xffff;
        byte ^= static_cast<std::uint8_t>(key * (key ^ 1) >> 8);
        UpdateKeys(byte);
    }
    const int salt = std::min(saltLeft, count);
    saltLeft -= salt;
    stream.next_in = input.data() + salt;
    stream.avail_in = static_cast<unsigned>(count - salt);
    return true;
}

int FbxZipEncryptedEntry::Read(char* buffer, int size) {
    stream.next_out = reinterpret_cast<Bytef*>(buffer);
    stream.avail_out = static_cast<unsigned>(size);
    while (stream.avail_out > 0 && (stream.avail_in > 0 || FillInput())) {
        if (isCompressed) {
            const int result = inflate(&stream, Z_NO_FLUSH);
            if (result == Z_STREAM_END) break;
            if (result != Z_OK && result != Z_BUF_ERROR) return kError;
        } else {
            const unsigned count = std::min(stream.avail_in, stream.avail_out);
            std::memcpy(stream.next_out, stream.next_in, count);
            stream.next_in += count;
            stream.avail_in -= count;
            stream.next_out += count;
            stream.avail_out -= count;
        }
    }
    const int count = size - static_cast<int>(stream.avail_out);
    check = static_cast<std::uint32_t>(
        crc32(check, reinterpret_cast<const Bytef*>(buffer), static_cast<unsigned>(count)));
    return count == 0 && check != checkValue ? kError : count;
}

}  // namespace fbxkit
