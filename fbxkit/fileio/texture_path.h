#pragma once

#include <initializer_list>
#include <string_view>

#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// Finds a file that a scene names. Relative names begin at the folders, the first of which counts most. A
/// file that isn't where its name says, but lies directly in one of the folders, is found there: absolute
/// names are often those of another machine. "" when there is none.
FbxUtf8String FbxFindFileOfScene(std::initializer_list<std::string_view> folders, std::string_view name);

/// The path of the image file of a texture, found in the same way. One that is missing belongs where its name
/// says, seen from the last folder. "" for an empty name.
FbxUtf8String FbxFindTexture(std::initializer_list<std::string_view> folders, std::string_view name);

}  // namespace fbxkit
