#pragma once

#include <string_view>

#include "fbxkit/mathematics/matrix4.h"

namespace fbxkit {

class FbxCluster;
class FbxFieldFile;

/// Reads the sixteen numbers of a matrix from the named field of the current block. Numbers that the field
/// lacks are 0. The identity when there is no such field.
FbxMatrix4 ReadMatrixField(FbxFieldFile& file, std::string_view name);

/// Reads the mode, the user data and the matrices of a cluster from the current block. The points and their
/// weights are up to the caller, since files hold them in two ways.
void ReadClusterFields(FbxFieldFile& file, FbxCluster& cluster);

}  // namespace fbxkit
