#include "fbxkit/fileio/fbx/fields/section_trailer.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "fbxkit/fileio/fbx/fields/scope.h"

namespace fbxkit {

// --- Identity --------------------------------------------------------------------

namespace {

constexpr FbxFieldFileId kIdentitySource = {0x58, 0xAB, 0xA9, 0xF0, 0x6C, 0xA2, 0xD8, 0x3F,
                                            0x4D, 0x47, 0x49, 0xA3, 0xB4, 0xB2, 0xE7, 0x3D};
constexpr FbxFieldFileId kCodeTable = {0xE2, 0x4F, 0x7B, 0x5F, 0xCD, 0xE4, 0xC8, 0x6D,
                                       0xDB, 0xD8, 0xFB, 0xD7, 0x40, 0x58, 0xC6, 0x78};

FbxFieldFileId Mix(FbxFieldFileId id, const FbxFieldFileId& key) {
    std::uint8_t previous = 64;
    for (std::size_t i = 0; i < id.size(); ++i) {
        id[i] = static_cast<std::uint8_t>(id[i] ^ previous ^ key[i]);
        previous = id[i];
    }
    return id;
}

// The digits of the creation time in another order.
FbxFieldFileId MakeTimeKey(const char* creationTime) {
    int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0, millisecond = 0;
    std::sscanf(creationTime, "%9d-%9d-%9d %9d:%9d:%9d:%9d", &year, &month, &day, &hour, &minute, &second,
                &millisecond);
    const auto capped = [](int value, int least, int most) {
        return std::clamp(std::abs(value), least, most);
    };
    char text[17];
    std::snprintf(text, sizeof text, "%02d%02d%02d%02d%02d%04d%02d", capped(second, 0, 59),
                  capped(month, 1, 12), capped(hour, 0, 23), capped(day, 1, 31),
                  capped(millisecond / 10, 0, 99), capped(year, 0, 9999), capped(minute, 0, 59));
    FbxFieldFileId key;
    std::memcpy(key.data(), text, key.size());
    return key;
}

}  // namespace

FbxFieldFileId FbxMakeFileId(const char* creationTime) {
    return Mix(kIdentitySource, MakeTimeKey(creationTime));
}

FbxFieldFileId FbxMakeSectionCode(const FbxFieldFileId& fileId, const char* creationTime) {
    return Mix(Mix(fileId, kCodeTable), MakeTimeKey(creationTime));
}

// --- Trailers --------------------------------------------------------------------

std::optional<FbxFieldSection> FbxReadSectionTrailer(FbxFieldSource& source, std::int64_t end) {
    constexpr std::int64_t kBlockSize = 128;
    char trailer[kBlockSize + sizeof kFbxFooterId];
    const std::int64_t begin = end - end % 16 - std::ssize(trailer);
    if (!source.stream.ReadAllAt(begin, trailer, sizeof trailer)) return {};
    if (std::memcmp(trailer + kBlockSize, kFbxFooterId.data(), sizeof kFbxFooterId) != 0) return {};

    const std::int64_t distance = FbxLoadNumber<std::uint32_t>(trailer, source.isBigEndian);
    const auto version = FbxLoadNumber<std::uint32_t>(trailer + 4, source.isBigEndian);
    return FbxFieldSection{distance == 0 ? 0 : begin - distance, static_cast<int>(version)};
}

// From the last section to the first.
Vector<FbxFieldSection> FbxFindSections(FbxFieldSource& source, FbxFieldSection first) {
    constexpr int kVersionWithoutNumber = 4000;
    Vector<FbxFieldSection> sections;
    std::int64_t end = source.stream.GetSize();
    while (end > first.begin && source.isBinary) {
        const std::optional<FbxFieldSection> trailer = FbxReadSectionTrailer(source, end);
        if (!trailer) break;
        if (trailer->begin == 0) {
            if (trailer->version != 0) first.version = trailer->version;
            break;
        }
        end = trailer->begin;
        if (end <= first.begin) break;
        sections.push_back({end, trailer->version != 0 ? trailer->version : kVersionWithoutNumber});
    }
    sections.push_back(first);
    std::reverse(sections.begin(), sections.end());
    return sections;
}

}  // namespace fbxkit
