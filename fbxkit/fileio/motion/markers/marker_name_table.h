#pragma once

#include <cstdint>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// Gives each marker of a file a name of its own.
class FbxMarkerNameTable {
public:
    /// Answers the name, without the blanks around it, or with the next free number: "Head 1" behind "Head",
    /// "Arm8" behind "Arm7".
    FbxUtf8String AddUnique(std::string_view name);

private:
    /// For each name that is taken, the number with which to go on.
    HashMap<FbxUtf8String, std::int64_t> nextNumbers;
};

}  // namespace fbxkit
