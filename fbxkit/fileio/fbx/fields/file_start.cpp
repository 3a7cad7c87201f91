#include "fbxkit/fileio/fbx/fields/file_start.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <iterator>
#include <string_view>

#include "fbxkit/fileio/fbx/fields/stream.h"
#include "fbxkit/fileio/fbx/fields/values.h"
#include "fbxkit/foundation/file_content.h"
#include "fbxkit/foundation/fixed_texts.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {
namespace {

// Magic text with its zero byte, a byte without meaning, the byte order, the version.
bool ReadBinaryStart(FbxFieldStream& stream, FbxFileStart& start) {
    constexpr std::string_view kMagicTexts[] = {kBinaryFileMagic, "Vorarevi FBX Binary "};
    constexpr std::size_t kMagicSize = 21;
    char header[kMagicSize + 6];
    if (!stream.ReadAllAt(0, header, sizeof header)) return false;
    const std::string_view magic(header, strnlen(header, kMagicSize));
    if (std::ranges::find(kMagicTexts, magic) == std::end(kMagicTexts)) return false;

    start.isBinary = true;
    start.isBigEndian = header[kMagicSize + 1] != 0;
    start.version =
        static_cast<int>(FbxLoadNumber<std::uint32_t>(header + kMagicSize + 2, start.isBigEndian));
    start.end = sizeof header;
    return true;
}

// "; FBX 7.4.0 project file", or an older form with a version of two numbers.
bool ReadTextStart(FbxFieldStream& stream, FbxFileStart& start) {
    char text[65];
    const std::size_t size = stream.ReadAt(0, text, sizeof text - 1);
    text[size] = '\0';
    start.end = std::ssize(std::string_view(text, size)) - std::ssize(FbxWithoutByteOrderMark({text, size}));
    char* const line = text + start.end;
    line[std::strcspn(line, "\r\n")] = '\0';

    char lead, separators[2] = {'.', '.'}, product[65], words[2][65];
    int major, minor, revision = 0;
    const bool isShort =
        std::sscanf(line, "%c %64s %9d%c%9d%c%9d %64s %64s", &lead, product, &major, &separators[0], &minor,
                    &separators[1], &revision, words[0], words[1]) != 9;
    if (isShort) {
        separators[1] = '.';
        revision = 0;
        if (std::sscanf(line, "%c %64s %9d%c%9d %64s %64s", &lead, product, &major, &separators[0], &minor,
                        words[0], words[1]) != 7) {
            return false;
        }
    }
    if (lead != ';' || separators[0] != '.' || separators[1] != '.' || !FbxEqualNoCase(words[0], "project") ||
        !FbxEqualNoCase(words[1], "file")) {
        return false;
    }

    struct OldVersion {
        int major, minor, version;
    };
    constexpr OldVersion kOldVersions[] = {{1, 5, 1000}, {2, 7, 2001}, {3, 0, 3000},
                                           {4, 0, 4000}, {4, 1, 4001}, {4, 5, 4050}};
    start.version = static_cast<int>(std::int64_t{major} * 1000 + minor % 10 * 100 + revision % 100);
    if (isShort && std::string_view(product) == kOldFileProduct) {
        for (const OldVersion& old : kOldVersions) {
            if (old.major == major && old.minor == minor) start.version = old.version;
        }
    }
    return true;
}

}  // namespace

FbxFileStart FbxReadFileStart(FbxFieldStream& stream) {
    FbxFileStart start;
    start.hasHeader = ReadBinaryStart(stream, start) || ReadTextStart(stream, start);
    return start;
}

}  // namespace fbxkit
