#pragma once

#include <cstddef>
#include <string_view>

#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// The position of a word in a list, which often is the number that the word stands for. Letters match in
/// either case. -1 for a word that isn't there.
template <std::size_t count>
int FindKeyword(const std::string_view (&keywords)[count], std::string_view word) {
    for (std::size_t i = 0; i < count; ++i) {
        if (FbxEqualNoCase(word, keywords[i])) return static_cast<int>(i);
    }
    return -1;
}

}  // namespace fbxkit
