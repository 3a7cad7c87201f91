#pragma once

#include <string_view>

#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// What bytes that are no UTF-8 have instead of a code point.
constexpr char32_t kFbxNoCodePoint = 0xFFFFFFFF;

/// Takes one code point off a NUL-terminated UTF-8 text. Answers kFbxNoCodePoint for a broken sequence, of
/// which it takes as much as could have begun a valid one.
inline char32_t FbxTakeCodePoint(const char*& text) {
    const auto lead = static_cast<unsigned char>(*text++);
    if (lead < 0x80) return lead;
    if (lead < 0xC2 || lead > 0xF4) return kFbxNoCodePoint;

    const int following = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : 1;
    // The second byte's range keeps out overlong forms, surrogates and what lies above U+10FFFF.
    unsigned char low = lead == 0xE0 ? 0xA0 : lead == 0xF0 ? 0x90 : 0x80;
    unsigned char high = lead == 0xED ? 0x9F : lead == 0xF4 ? 0x8F : 0xBF;
    char32_t code = lead & (0x3F >> following);
    for (int i = 0; i < following; ++i) {
        const auto next = static_cast<unsigned char>(*text);
        if (next < low || next > high) return kFbxNoCodePoint;
        code = code << 6 | (next & 0x3F);
        ++text;
        low = 0x80;
        high = 0xBF;
    }
    return code;
}

/// Takes one code point off a NUL-terminated text in an encoding that nobody knows. A byte that is no UTF-8
/// counts as Latin-1, which older programs write.
inline char32_t FbxGuessCodePoint(const char*& text) {
    const char* const begin = text;
    const char32_t code = FbxTakeCodePoint(text);
    if (code != kFbxNoCodePoint) return code;
    text = begin + 1;
    return static_cast<unsigned char>(*begin);
}

/// Writes the one to four bytes that a code point has in UTF-8, and answers the place behind them.
inline char* FbxPutCodePoint(char* out, char32_t code) {
    if (code < 0x80) {
        *out++ = static_cast<char>(code);
        return out;
    }
    const int following = code >= 0x10000 ? 3 : code >= 0x800 ? 2 : 1;
    *out++ = static_cast<char>(0xFF00 >> (following + 1) | code >> 6 * following);
    for (int i = following - 1; i >= 0; --i) *out++ = static_cast<char>(0x80 | (code >> 6 * i & 0x3F));
    return out;
}

/// A text that may be in another encoding as valid UTF-8 (see FbxGuessCodePoint).
inline FbxUtf8String FbxMakeUtf8(const FbxUtf8String& text) {
    FbxUtf8String utf8;
    for (const char* next = text.GetText(); next < text.GetText() + text.GetLength();) {
        char bytes[4];
        utf8.Append(std::string_view(bytes, FbxPutCodePoint(bytes, FbxGuessCodePoint(next))));
    }
    return utf8;
}

}  // namespace fbxkit
