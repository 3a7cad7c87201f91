#pragma once

#include <string_view>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// Reads a whole file into memory, for formats whose text is looked at in place. False when the file can't be
/// opened.
bool FbxReadFileContent(std::string_view path, Vector<char>& content);

/// The text without the mark that some editors put before UTF-8.
std::string_view FbxWithoutByteOrderMark(std::string_view text);

}  // namespace fbxkit
