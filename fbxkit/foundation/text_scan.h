#pragma once

#include <cstdint>
#include <cstdio>

#include "fbxkit/foundation/utf8_string.h"

/// How files of either kind cut text into lines and tokens. A source has `Next`, which answers a character or
/// EOF, `Back`, which gives the last answer back, and `TakeRun`, which copies characters that it has at hand,
/// none of them a line end.
namespace fbxkit {

/// Reads a line with its ending, LF, CR or CR LF, into the buffer: at most size - 1 characters. Answers the
/// buffer, or null when the source had nothing left.
template <class Source>
char* ScanLine(Source& source, char* buffer, std::int64_t size) {
    if (!buffer || size <= 0) return nullptr;
    char* end = buffer;
    const char* const last = buffer + size - 1;
    while (end < last) {
        end += source.TakeRun(end, last - end);
        if (end == last) break;
        const int c = source.Next();
        if (c == EOF) {
            if (end == buffer) buffer = nullptr;
            break;
        }
        *end++ = static_cast<char>(c);
        if (c == '\n') break;
        if (c != '\r') continue;
        const int next = end < last ? source.Next() : EOF;
        if (next == '\n') {
            *end++ = '\n';
        } else if (next != EOF) {
            source.Back(next);
        }
        break;
    }
    *end = '\0';
    return buffer;
}

/// Reads the next run of characters without white space into the buffer: at most size - 1 characters. What
/// follows stays in the source. Null when the source had nothing left.
template <class Source>
char* ScanToken(Source& source, char* buffer, std::int64_t size) {
    if (!buffer || size <= 1) return nullptr;
    int c = source.Next();
    while (FbxIsSpace(static_cast<char>(c))) c = source.Next();
    char* end = buffer;
    const char* const last = buffer + size - 1;
    for (; end < last && c != EOF && !FbxIsSpace(static_cast<char>(c)); c = source.Next())
        *end++ = static_cast<char>(c);
    if (c != EOF) source.Back(c);
    *end = '\0';
    return end > buffer ? buffer : nullptr;
}

}  // namespace fbxkit
