#include "fbxkit/mathematics/vectors.h"

#include <cstring>

namespace fbxkit {

int CompareDoublesWithin(std::span<const double> a, std::span<const double> b, double tolerance) {
    if (tolerance == 0) return std::memcmp(a.data(), b.data(), a.size_bytes());
    for (size_t i = 0; i < a.size(); ++i) {
        if (std::fabs(a[i] - b[i]) > tolerance) return 1;
    }
    return 0;
}

int FbxVec3CompareWithin(const FbxVec3& a, const FbxVec3& b, double tolerance) {
    const double left[] = {a.x, a.y, a.z}, right[] = {b.x, b.y, b.z};
    return CompareDoublesWithin(left, right, tolerance);
}

}  // namespace fbxkit
