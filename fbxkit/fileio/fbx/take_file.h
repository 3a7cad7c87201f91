#pragma once

#include <string_view>

namespace fbxkit {

class FbxFieldFile;
class FbxLoadBudget;

/// Opens the file of one take: old applications kept each take in a file of its own, beside that of the
/// scene. False when there is no such file, when it can't be read and when the load can't afford it; the
/// scene's file may have the take nevertheless.
bool OpenTakeFile(const FbxFieldFile& sceneFile, std::string_view name, FbxLoadBudget& budget,
                  FbxFieldFile& takeFile);

}  // namespace fbxkit
