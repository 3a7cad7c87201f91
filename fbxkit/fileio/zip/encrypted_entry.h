#pragma once

#include <zlib.h>

#include <array>
#include <cstdint>
#include <string_view>

namespace fbxkit {

/// Reads an entry that was encrypted with a password, in the way that every zip program knows. The minizip of
/// many systems can't.
class FbxZipEncryptedEntry {
public:
    /// Opens the current entry of an archive that minizip has open. The check value is the CRC-32 of the
    /// content, as the header of the entry has it.
    FbxZipEncryptedEntry(void* archive, bool isCompressed, std::uint32_t checkValue,
                         std::string_view password);
    ~FbxZipEncryptedEntry();
    FbxZipEncryptedEntry(const FbxZipEncryptedEntry&) = delete;
    FbxZipEncryptedEntry& operator=(const FbxZipEncryptedEntry&) = delete;

    /// Answers how many bytes were read: 0 at the end, and a negative number for a wrong password and for
    /// damaged content.
    int Read(char* buffer, int size);

private:
    static constexpr int kError = -1;

    bool FillInput();
    void UpdateKeys(std::uint8_t byte);

    void* archive;
    const bool isCompressed;
    const std::uint32_t checkValue;
    std::uint32_t check = 0;  // of what was read so far
    std::uint32_t keys[3] = {0x12345678, 0x23456789, 0x34567890};
    int saltLeft = 12;  // random bytes before the content
    std::array<std::uint8_t, 4096> input;
    z_stream stream = {};
};

}  // namespace fbxkit
