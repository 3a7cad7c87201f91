#pragma once

#include <cstdint>

#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

/// The red, green and blue of an AutoCAD colour number, from 0 to 1. Numbers outside 1 to 255 are black.
FbxVec3 FbxDxfColorIndexToRgb(std::int32_t color);

}  // namespace fbxkit
