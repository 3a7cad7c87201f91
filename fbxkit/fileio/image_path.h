#pragma once

#include <string_view>

#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// The path of an image that a scene file names, where relative names begin at the scene's folder. An image
/// that isn't where its name says, but lies directly in the scene's folder, is found there: absolute names
/// are often those of another machine. "" for an empty name.
FbxUtf8String FbxFindImage(std::string_view sceneFolder, std::string_view name);

}  // namespace fbxkit
