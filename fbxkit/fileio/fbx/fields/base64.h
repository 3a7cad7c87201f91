#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// The most bytes that a base64 text of this length can stand for.
constexpr std::size_t FbxBase64DecodedSize(std::size_t length) {
    return length / 4 * 3;
}

/// Decodes a text. Answers the number of bytes, or -1 for a text that isn't base64 or whose bytes don't fit.
std::int64_t FbxBase64Decode(std::string_view text, std::span<std::byte> output);

/// Writes bytes as base64 text, without a terminator. Answers the number of characters, or -1 when they don't
/// fit.
std::int64_t FbxBase64Encode(std::span<const std::byte> bytes, std::span<char> output);
/// Replaces the output by the bytes as base64 text. Answers the number of characters.
std::int64_t FbxBase64EncodeToString(std::span<const std::byte> bytes, FbxUtf8String& output);

}  // namespace fbxkit
