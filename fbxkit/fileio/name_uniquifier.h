#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// Tells objects apart that a file gives the same name: the first one keeps it, the next ones get 1, 2, ...
/// behind it. A name made so can still meet the same one from the file.
class FbxNameUniquifier {
public:
    static constexpr std::ptrdiff_t kLongestName = 1000;  // thousands of objects can have the same one

    /// The name, with a number if it was there before. The end of a very long one is cut off.
    FbxUtf8String MakeUnique(std::string_view name);
    void Clear() { counts.clear(); }

private:
    HashMap<FbxUtf8String, std::int32_t> counts;
};

}  // namespace fbxkit
