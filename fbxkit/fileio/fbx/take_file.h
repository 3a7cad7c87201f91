#pragma once

#include <string_view>

namespace fbxkit {

class FbxFieldFile;

/// Old applications kept each take in a file of its own, beside the scene's. False when it isn't there or
/// can't be read; the scene's file may have the take nevertheless.
bool OpenTakeFile(const FbxFieldFile& sceneFile, std::string_view name, FbxFieldFile& takeFile);

}  // namespace fbxkit
