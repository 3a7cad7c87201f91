#pragma once

#include <string_view>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// Reads a file as a whole, for formats whose text is looked at in place. False when it can't be opened.
bool FbxReadFileContent(std::string_view path, Vector<char>& content);

/// Some editors put a mark before UTF-8 text.
std::string_view FbxWithoutByteOrderMark(std::string_view text);

}  // namespace fbxkit
