#pragma once

#include <cstdint>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// Gives each marker of a file a name of its own.
class FbxMarkerNameTable {
public:
    /// Answers the name without the blanks around it. When another marker has that name, the next free number
    /// is added: a second "Head" becomes "Head 1", a second "Arm7" becomes "Arm8".
    FbxUtf8String AddUnique(std::string_view name);

private:
    /// For each name that is taken, the number with which to go on.
    HashMap<FbxUtf8String, std::int64_t> nextNumbers;
};

}  // namespace fbxkit
