#include "fbxkit/scene/transform_limits.h"

namespace fbxkit {

void FbxTransformLimits::SetMinEnabled(bool x, bool y, bool z) {
    SetMinEnabled(0, x);
    SetMinEnabled(1, y);
    SetMinEnabled(2, z);
}

void FbxTransformLimits::SetMaxEnabled(bool x, bool y, bool z) {
    SetMaxEnabled(0, x);
    SetMaxEnabled(1, y);
    SetMaxEnabled(2, z);
}

bool FbxTransformLimits::HasNoValues() const {
    const auto isZero = [](const FbxVec3& v) { return v.x == 0 && v.y == 0 && v.z == 0; };
    return !HasEnabledAxis() && isZero(minimum) && isZero(maximum);
}

void FbxTransformLimits::Apply(FbxVec4& values) const {
    if (!HasEnabledAxis()) return;
    const double lowest[] = {minimum.x, minimum.y, minimum.z};
    const double highest[] = {maximum.x, maximum.y, maximum.z};
    for (int axis = 0; axis < 3; ++axis) {
        if (GetMinEnabled(axis) && lowest[axis] > values[axis]) values[axis] = lowest[axis];
        if (GetMaxEnabled(axis) && highest[axis] < values[axis]) values[axis] = highest[axis];
    }
}

}  // namespace fbxkit
