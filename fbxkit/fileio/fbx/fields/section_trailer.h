/// How the sections of a binary file end. Behind the last field stand a code, zeros up to the next multiple
/// of 16 and a trailer, which tells how far back the section begins.
#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

struct FbxFieldSource;

/// Where a section begins in its file, and its version.
struct FbxFieldSection {
    std::int64_t begin;
    int version;
};

/// The sections of an open file, in file order, when the first one is this. Text files have no others. The
/// trailer of the first section can correct its version.
Vector<FbxFieldSection> FbxFindSections(FbxFieldSource& source, FbxFieldSection first);

/// The trailer that ends at this offset, or nothing. The first section has its begin as 0.
std::optional<FbxFieldSection> FbxReadSectionTrailer(FbxFieldSource& source, std::int64_t end);

/// The identity that a section carries twice: in its "FileId" field and, mixed with the creation time, as the
/// code behind its last field.
using FbxFieldFileId = std::array<std::uint8_t, 16>;

/// The identity that writers give a section made at this time ("1970-01-01 10:00:00:000").
FbxFieldFileId FbxMakeFileId(const char* creationTime);
/// The code behind a section with this identity, made at this time.
FbxFieldFileId FbxMakeSectionCode(const FbxFieldFileId& fileId, const char* creationTime);

/// The last bytes of every trailer.
inline constexpr FbxFieldFileId kFbxFooterId = {0xF8, 0x5A, 0x8C, 0x6A, 0xDE, 0xF5, 0xD9, 0x7E,
                                                0xEC, 0xE9, 0x0C, 0xE3, 0x75, 0x8F, 0x29, 0x0B};

}  // namespace fbxkit
