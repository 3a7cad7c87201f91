#pragma once

#include <cmath>

namespace fbxkit {

/// The number, or 0 for an infinity and for what is no number. Files can have both among their coordinates.
inline double FbxFiniteOrZero(double number) {
    return std::isfinite(number) ? number : 0;
}

}  // namespace fbxkit
