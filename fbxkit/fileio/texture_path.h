#pragma once

#include <initializer_list>
#include <string_view>

#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

class FbxFileTexture;

/// Finds a file that a scene names. Relative names begin at the folders, the first of which counts most. A
/// file that isn't where its name says, but lies directly in one of the folders, is found there: absolute
/// names are often those of another machine. Names in other encodings than UTF-8 are looked for as they are
/// and in UTF-8. The absolute path; "" when there is none.
FbxUtf8String FbxFindFileOfScene(std::initializer_list<std::string_view> folders, std::string_view name);

/// The absolute path that a file belongs to that a scene names, seen from a folder.
FbxUtf8String FbxPlaceFileOfScene(std::string_view folder, std::string_view name);

/// Gives a texture the image file that a scene names: the one that is found, or else the path that it belongs
/// to, seen from the last folder.
void FbxSetTextureFile(FbxFileTexture& texture, std::initializer_list<std::string_view> folders,
                       std::string_view name);

}  // namespace fbxkit
