#pragma once

#include <cstdint>

#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

/// Red, green and blue, up to 1, of an AutoCAD colour number. Black outside 1 to 255.
FbxVec3 FbxDxfColorIndexToRgb(std::int32_t color);

}  // namespace fbxkit
