#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/rigging/constraint_parent.h"
#include "tests/fbx6/text_scene.h"

namespace fbxkit {
namespace {

using test::Numbers;
using testing::ElementsAre;

TEST(Fbx6Constraints, HaveTheFirstOffsetInAFieldForAWhile) {
    for (const int version : {100, 101}) {
        const auto loaded = test::LoadObjects(R"(
        Constraint: "Constraint::Grip", "Parent-Child" {
            Properties60: {
                Property: "A.Offset T", "Translation", "AU",0,0,0
                Property: "A.Offset R", "Rotation", "AU",0,0,0
                Property: "B.Offset R", "Rotation", "AU",5,5,5
            }
            Offset: 10,20,30,1,2,3
            Version: )" + std::to_string(version) +
                                              "\n        }");
        const auto* grip = loaded->Find<FbxConstraintParent>("Grip");
        ASSERT_NE(grip, nullptr);
        const double isMoved = version == 101 ? 1 : 0;
        EXPECT_THAT(Numbers(grip->FindProperty("A.Offset R").Get<FbxVec3>()),
                    ElementsAre(10 * isMoved, 20 * isMoved, 30 * isMoved));
        EXPECT_THAT(Numbers(grip->FindProperty("A.Offset T").Get<FbxVec3>()),
                    ElementsAre(isMoved, 2 * isMoved, 3 * isMoved));
        EXPECT_THAT(Numbers(grip->FindProperty("B.Offset R").Get<FbxVec3>()), ElementsAre(5, 5, 5));
    }
}

}  // namespace
}  // namespace fbxkit
