#include <gtest/gtest.h>

#include "fbxkit/scene/transform_limits.h"

namespace fbxkit {
namespace {

void ExpectVector(const FbxVec4& value, double x, double y, double z) {
    EXPECT_TRUE(value.IsEqual3({x, y, z, 0})) << value.x << ", " << value.y << ", " << value.z;
}

TEST(TransformLimits, ClampEnabledAxesOnly) {
    FbxTransformLimits limits;
    limits.SetActive(true);
    limits.SetMin({10, 10, 10});
    limits.SetMax({5, 5, 5});
    const auto clamped = [&](const FbxVec4& values) {
        FbxVec4 result = values;
        limits.Apply(result);
        return result;
    };
    ExpectVector(clamped({7, 7, 7, 1}), 7, 7, 7);
    EXPECT_FALSE(limits.HasEnabledAxis());
    limits.SetMinEnabled(true, false, true);
    limits.SetMaxEnabled(true, true, false);
    ExpectVector(clamped({7, 12, 7, 1}), 5, 5, 10);
    ExpectVector(clamped({12, 3, 12, 1}), 5, 3, 12);
    EXPECT_TRUE(std::isnan(clamped({std::nan(""), 0, 0, 1}).x));
}

}  // namespace
}  // namespace fbxkit
