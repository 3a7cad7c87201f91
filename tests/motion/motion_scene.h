#pragma once

#include <gtest/gtest.h>

#include "fbxkit/animation/anim_stack.h"
#include "tests/support/loaded_scene.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit::test {

/// A small file and the scene that it makes.
struct MotionScene : TemporaryFolder, LoadedScene {
    explicit MotionScene(const std::string& fileName, const std::string& text, const Settings& settings = {})
        : LoadedScene(Write(fileName, text), settings) {}

    FbxNode* Node(std::string_view name) const { return Find<FbxNode>(name); }
    /// Where the node is in the scene so many seconds after the start.
    FbxVec3 PositionAt(std::string_view name, double seconds) const {
        const FbxVec4 position =
            Node(name)->ComputeGlobalTransformAt(FbxTimeValue::FromSeconds(seconds)).GetTranslation();
        return {position.x, position.y, position.z};
    }
};

inline void ExpectNear(const FbxVec3& actual, const FbxVec3& expected, const std::string& what = "") {
    EXPECT_NEAR(actual.x, expected.x, 1e-4) << what;
    EXPECT_NEAR(actual.y, expected.y, 1e-4) << what;
    EXPECT_NEAR(actual.z, expected.z, 1e-4) << what;
}

}  // namespace fbxkit::test
