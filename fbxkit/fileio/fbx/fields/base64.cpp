#include "fbxkit/fileio/fbx/fields/base64.h"

#include <algorithm>
#include <array>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

namespace {

constexpr char kAlphabet[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

constexpr auto kDigits = [] {
    std::array<std::int8_t, 256> digits;
    digits.fill(-1);
    for (int i = 0; i < 64; ++i)
        digits[static_cast<unsigned char>(kAlphabet[i])] = static_cast<std::int8_t>(i);
    return digits;
}();

}  // namespace

std::int64_t FbxBase64Decode(std::string_view text, std::span<std::byte> output) {
    if (text.size() % 4 != 0 || output.size() < FbxBase64DecodedSize(text.size())) return -1;
    std::size_t written = 0;
    std::uint32_t bits = 0;
    int bitCount = 0;
    for (const char c : text) {
        if (c == '=') break;
        const int digit = kDigits[static_cast<unsigned char>(c)];
        if (digit < 0) return -1;
        bits = bits << 6 | static_cast<std::uint32_t>(digit);
        bitCount += 6;
        if (bitCount >= 8) {
            bitCount -= 8;
            output[written++] = static_cast<std::byte>(bits >> bitCount & 0xFF);
        }
    }
    return static_cast<std::int64_t>(written);
}

std::int64_t FbxBase64Encode(std::span<const std::byte> bytes, std::span<char> output) {
    const std::size_t length = (bytes.size() + 2) / 3 * 4;
    if (output.size() < length) return -1;
    char* out = output.data();
    for (std::size_t at = 0; at < bytes.size(); at += 3) {
        const std::size_t count = std::min<std::size_t>(bytes.size() - at, 3);
        std::uint32_t bits = 0;
        for (std::size_t i = 0; i < 3; ++i) {
            bits = bits << 8 | (i < count ? std::to_integer<std::uint32_t>(bytes[at + i]) : 0);
        }
        for (std::size_t i = 0; i < 4; ++i) *out++ = i <= count ? kAlphabet[bits >> (18 - 6 * i) & 63] : '=';
    }
    return static_cast<std::int64_t>(length);
}

std::int64_t FbxBase64EncodeToString(std::span<const std::byte> bytes, FbxUtf8String& output) {
    Vector<char> text((bytes.size() + 2) / 3 * 4);
    const std::int64_t length = FbxBase64Encode(bytes, text);
    output = std::string_view(text.data(), text.size());
    return length;
}

}  // namespace fbxkit
