#pragma once

#include <string_view>

#include "fbxkit/mathematics/matrix4.h"

namespace fbxkit {

class FbxCluster;
class FbxFieldFile;

/// The identity when there is no such field. What its array lacks of the sixteen values is zero.
FbxMatrix4 ReadMatrixField(FbxFieldFile& file, std::string_view name);

/// Reads everything but the points of a cluster, which files hold in two ways, from the current block.
void ReadClusterFields(FbxFieldFile& file, FbxCluster& cluster);

}  // namespace fbxkit
