#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/deformation/pose.h"
#include "tests/motion/motion_scene.h"

namespace fbxkit {
namespace {

using test::ExpectNear;
using test::MotionScene;

/// An arm that hangs on a hip, in inches and with the hip listed last.
const std::string kArm = R"(# made by hand
[Header]
FileType htr
DataType HTRS
FileVersion 1
NumSegments 2
NumFrames 3
DataFrameRate 60
EulerRotationOrder ZYX
CalibrationUnits in
RotationUnits Degrees
GlobalAxisofGravity Y
BoneLengthAxis Y
ScaleFactor 2.54
[SegmentNames&Hierarchy]
#CHILD PARENT
Arm Hip
Hip GLOBAL
[BasePosition]
Arm 10 0 0 0 0 90 5
Hip 0 20 0 0 0 0 5
[Hip]
1 0 0 0 0 0 0 1
2 0 1 0 0 0 0 1
3 0 1 0 90 0 90 1
[Arm]
1 0 0 0 0 0 0 1
2 0 0 0 0 0 90 7
3 0 0 0 0 0 0 1
[EndOfFile]
)";

TEST(Htr, MovesTheSkeletonAsTheFileSays) {
    for (const bool isApart : {true, false}) {
        const MotionScene loaded("arm.htr", kArm, [&](FbxIOSettings& settings) {
            const std::string group = "Import|AdvOptGrp|FileFormat|MotionAnalysis_HTR|";
            settings.WriteBool(group + "MotionBaseTInOffset", isApart);
            settings.WriteBool(group + "MotionBaseRInPrerotation", isApart);
        });
        ASSERT_TRUE(loaded.isRead) << loaded.Message();
        EXPECT_EQ(loaded.Node("Hip")->GetParentNode(), loaded.Node("HTR:reference"));
        EXPECT_EQ(loaded.Node("Arm")->GetParentNode(), loaded.Node("Hip"));

        ExpectNear(loaded.PositionAt("Arm", 0), {10, 20, 0});
        ExpectNear(loaded.PositionAt("Arm_End", 0), {10, 21, 0});
        ExpectNear(loaded.PositionAt("Arm_End", 1.0 / 60), {9, 21, 0});
        // About X, then about Z.
        ExpectNear(loaded.PositionAt("Arm", 2.0 / 60), {0, 31, 0});
        ExpectNear(loaded.PositionAt("Arm_End", 2.0 / 60), {0, 31, 1});
        EXPECT_EQ(loaded.scene->GetCurrentAnimStack()->LocalStop().Get().GetFrameCount(FbxTimeMode::kFps60),
                  2);
        EXPECT_EQ(FbxGetCurveNodeInStack(loaded.Node("Arm")->LclTranslation())->IsAnimated(), false);
        const FbxAnimCurveNode* const scaling = FbxGetCurveNodeInStack(loaded.Node("Arm")->LclScaling());
        ASSERT_NE(scaling, nullptr);
        EXPECT_EQ(scaling->GetChannelProperty(0).Get<double>(), 1);
    }
}

TEST(Htr, KeepsTheBasePositionsAsARestPose) {
    const MotionScene loaded("arm.htr", kArm);
    const FbxPose* pose = loaded.Find<FbxPose>("HTR:reference_RESTPOSE");
    ASSERT_NE(pose, nullptr);
    ASSERT_EQ(pose->GetEntryCount(), 2);
    EXPECT_FALSE(pose->IsBindPose());
    EXPECT_TRUE(pose->IsEntryLocal(0));
    const FbxVec4 position = pose->GetEntryMatrix(0).ToTransform().GetTranslation();
    ExpectNear({position.x, position.y, position.z}, {10, 0, 0});
}

TEST(Htr, RefusesDamagedFiles) {
    const auto replaced = [](const std::string& old, const std::string& text) {
        std::string changed = kArm;
        changed.replace(changed.find(old), old.size(), text);
        return changed;
    };
    for (const std::string& text :
         {std::string(), replaced("[Header]", ""), replaced("NumSegments 2", "NumSegments 3"),
          replaced("NumFrames 3", "NumFrames 2000000000"), replaced("Arm Hip", "Arm GLOBAL"),
          replaced("Hip GLOBAL", "Hip Arm"), replaced("Hip 0 20", "Leg 0 20"), replaced("[Arm]", "[Leg]"),
          replaced("0 0 90 7", "0 0 90"), replaced("ScaleFactor 2.54", "ScaleFactor 0"),
          replaced("DataType HTRS", "DataType GTRS")}) {
        const MotionScene loaded("a.htr", text);
        EXPECT_FALSE(loaded.isRead) << text;
        EXPECT_EQ(loaded.Message(), "File is corrupted (or invalid)") << text;
    }
}

}  // namespace
}  // namespace fbxkit
