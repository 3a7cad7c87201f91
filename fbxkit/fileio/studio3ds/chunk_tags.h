#pragma once

#include <cstdint>

namespace fbxkit {

/// What a chunk of a 3DS file says, by the names under which the format is known.
enum class Fbx3dsTag : std::uint16_t {
#define FBX_3DS_TAG(name, tag) name = tag,
#define FBX_3DS_TAG_BLANK(name, tag) name = tag,
#include "fbxkit/fileio/studio3ds/chunk_tag_list.h"
#undef FBX_3DS_TAG
#undef FBX_3DS_TAG_BLANK
};

}  // namespace fbxkit
