#pragma once

#include <string_view>

namespace fbxkit {

class FbxFieldFile;

/// Opens the file of one take: old applications kept each take in a file of its own, beside that of the
/// scene. False when there is no such file or it can't be read; the scene's file may have the take
/// nevertheless.
bool OpenTakeFile(const FbxFieldFile& sceneFile, std::string_view name, FbxFieldFile& takeFile);

}  // namespace fbxkit
