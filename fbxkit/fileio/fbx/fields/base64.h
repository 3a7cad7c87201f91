#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// How many bytes a text of this length can hold.
constexpr std::size_t FbxBase64DecodedSize(std::size_t length) {
    return length / 4 * 3;
}

/// Answers the number of bytes, or -1 for a text that isn't base64 or doesn't fit.
std::int64_t FbxBase64Decode(std::string_view text, std::span<std::byte> output);

/// Answers the number of characters, or -1 when they don't fit. Writes no terminator.
std::int64_t FbxBase64Encode(std::span<const std::byte> bytes, std::span<char> output);
std::int64_t FbxBase64EncodeToString(std::span<const std::byte> bytes, FbxUtf8String& output);

}  // namespace fbxkit
