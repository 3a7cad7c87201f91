#pragma once

#include <algorithm>
#include <cstddef>
#include <string_view>

#include "fbxkit/fileio/fbx/fields/file.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// The position of a word in a list, which often is the number that the word stands for; -1 for a word that
/// isn't in the list. Letters match in either case.
template <std::size_t count>
int FindKeyword(const std::string_view (&keywords)[count], std::string_view word) {
    for (std::size_t i = 0; i < count; ++i) {
        if (FbxEqualNoCase(word, keywords[i])) return static_cast<int>(i);
    }
    return -1;
}

/// Reads the word in the named field and answers its position in the list; 0 for a word that isn't in the
/// list.
template <class Number, std::size_t count>
Number ReadKeyword(FbxFieldFile& file, std::string_view field, const std::string_view (&keywords)[count]) {
    return static_cast<Number>(std::max(FindKeyword(keywords, file.ReadStringField(field)), 0));
}

}  // namespace fbxkit
