#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/property_animation.h"
#include "tests/motion/motion_scene.h"
#include "tests/support/spent_load.h"

namespace fbxkit {
namespace {

using test::ExpectNear;
using test::MotionScene;

/// An arm of two bones, 10 and 5 long.
std::string Arm(
    const std::string& motion,
    const std::string& rootChannels = "6 Xposition Yposition Zposition Zrotation Xrotation Yrotation",
    const std::string& elbowChannels = "3 Zrotation Xrotation Yrotation") {
    return "HIERARCHY\r\nROOT Shoulder\r\n{\r\n  OFFSET 0 0 0\r\n  CHANNELS " + rootChannels +
           "\r\n  JOINT Elbow\r\n  {\r\n    OFFSET 10 0 0\r\n    CHANNELS " + elbowChannels +
           "\r\n    End Site\r\n    {\r\n      OFFSET 0 5 0\r\n    }\r\n  }\r\n}\r\nMOTION\r\n" + motion;
}

TEST(Bvh, MovesTheSkeletonAsTheFileSays) {
    const MotionScene loaded("wave.bvh", Arm("Frames: 3\nFrame Time: 0.0333333\n"
                                             "1 2 3 0 0 0 0 0 0\n"
                                             "1 2 3 90 0 0 0 0 0\n"
                                             "1 2 4 90 0 90 0 90 0\n"));
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    EXPECT_EQ(loaded.Node("Shoulder")->GetParentNode(), loaded.Node("BVH:reference"));
    EXPECT_EQ(loaded.Node("Elbow_End")->GetParentNode(), loaded.Node("Elbow"));
    EXPECT_NE(loaded.Node("Elbow")->GetSkeleton(), nullptr);

    constexpr double kFrame = 1.0 / 30;
    struct Case {
        int frame;
        FbxVec3 elbow;
        FbxVec3 hand;
    };
    // In the last frame the shoulder turns about Y, then about Z, and the elbow about X before them.
    for (const Case& c : {Case{0, {11, 2, 3}, {11, 7, 3}}, Case{1, {1, 12, 3}, {-4, 12, 3}},
                          Case{2, {1, 2, -6}, {1, 7, -6}}}) {
        ExpectNear(loaded.PositionAt("Elbow", c.frame * kFrame), c.elbow, "elbow");
        ExpectNear(loaded.PositionAt("Elbow_End", c.frame * kFrame), c.hand, "hand");
    }

    const FbxAnimStack* stack = loaded.scene->GetCurrentAnimStack();
    ASSERT_NE(stack, nullptr);
    EXPECT_STREQ(stack->GetName(), "wave.bvh");
    EXPECT_EQ(stack->LocalStop().Get().GetFrameCount(FbxTimeMode::kFps30), 2);
}

/// Angles go on from frame to frame, and what never changes has no keys.
TEST(Bvh, WritesCleanCurves) {
    std::string motion = "Frames: 40\nFrame Time: 0.04\n";
    for (int frame = 0; frame < 40; ++frame) {
        const int angle = frame * 10;
        motion += "0 7 0 " + std::to_string(angle > 180 ? angle - 360 : angle) + " 0 0 0 0 0\n";
    }
    const MotionScene loaded("turn.bvh", Arm(motion));
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    const FbxAnimCurveNode* rotation = FbxGetCurveNodeInStack(loaded.Node("Shoulder")->LclRotation());
    const FbxAnimCurve* z = rotation->GetCurve(2);
    ASSERT_EQ(z->KeyGetCount(), 40);
    EXPECT_FLOAT_EQ(z->KeyGetValue(39), 390);
    EXPECT_EQ(z->KeyGetTime(25), FbxTimeValue::FromSeconds(1));
    EXPECT_EQ(rotation->GetCurve(0)->KeyGetCount(), 0);

    const FbxAnimCurveNode* translation = FbxGetCurveNodeInStack(loaded.Node("Shoulder")->LclTranslation());
    EXPECT_FALSE(translation->IsAnimated());
    EXPECT_EQ(translation->GetChannelProperty(1).Get<double>(), 7);
}

TEST(Bvh, TakesTheFrameRateFromTheFile) {
    struct Case {
        const char* frameTime;
        double seconds;
    };
    for (const Case& c : {Case{"0.0333333", 1.0 / 30}, Case{"0.008333", 1.0 / 120}, Case{"0.4", 0.4},
                          Case{"3", 3.0}, Case{"0", 1.0 / 30}, Case{"nan", 1.0 / 30}}) {
        const MotionScene loaded("a.bvh", Arm("Frames: 2\nFrame Time: " + std::string(c.frameTime) +
                                              "\n0 0 0 0 0 0 0 0 0\n0 0 0 0 0 0 0 0 0\n"));
        ASSERT_TRUE(loaded.isRead) << c.frameTime;
        EXPECT_NEAR(loaded.scene->GetCurrentAnimStack()->LocalStop().Get().GetSeconds(), c.seconds, 1e-7);
    }
}

/// Whichever joints have positions, and with any number of channels.
TEST(Bvh, ReadsAnyChannels) {
    const MotionScene loaded("a.bvh",
                             Arm("Frames: 2\nFrame Time: 1\n0 1\n90 2\n", "1 Zrotation", "1 Xposition"));
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    ExpectNear(loaded.PositionAt("Elbow", 0), {1, 0, 0});
    ExpectNear(loaded.PositionAt("Elbow", 1), {0, 2, 0});
}

TEST(Bvh, RootsWithoutPositionsStandAtTheirOffset) {
    std::string text = Arm("Frames: 1\nFrame Time: 1\n0 0\n", "1 Zrotation", "1 Zrotation");
    text.replace(text.find("OFFSET 0 0 0"), 12, "OFFSET 0 9 0");
    ExpectNear(MotionScene("a.bvh", text).PositionAt("Elbow", 0), {10, 9, 0});
}

/// Tools that solve for poses take the bones' directions from there; the motion doesn't depend on it.
TEST(Bvh, JointsAimAtTheirOnlyChild) {
    const MotionScene loaded("a.bvh", Arm("Frames: 0\nFrame Time: 1\n"));
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    const FbxNode& elbow = *loaded.Node("Elbow");
    ExpectNear(elbow.PreRotation().Get(), {0, 0, 90});
    ExpectNear(elbow.PostRotation().Get(), {0, 0, 90});
    EXPECT_EQ(elbow.RotationOrder().Get(), kSphericXYZ);
    EXPECT_TRUE(elbow.RotationActive().Get() && elbow.TranslationActive().Get());
    ExpectNear(elbow.TranslationMax().Get(), {10, 0, 0});
    ExpectNear(loaded.PositionAt("Elbow_End", 0), {10, 5, 0});
}

TEST(Bvh, ReadsLinesThatEndInCR) {
    std::string text = Arm("Frames: 1\nFrame Time: 1\n1 2 3 0 0 0 0 0 0\n");
    std::replace(text.begin(), text.end(), '\n', '\r');
    const MotionScene loaded("a.bvh", text);
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    ExpectNear(loaded.PositionAt("Elbow", 0), {11, 2, 3});
}

TEST(Bvh, NamesEachNode) {
    std::string text = "\xEF\xBB\xBFHIERARCHY\nROOT Hip\n{\nOFFSET 0 0 0\nCHANNELS 0\n";
    for (const char* name : {"Left Arm", "Left Leg \t"}) {
        text += "JOINT " + std::string(name) + "\n{\nOFFSET 1 0 0\nCHANNELS 0\n" +
                "End Site\n{\nOFFSET 1 0 0\n}\nEnd Site\n{\nOFFSET 0 1 0\n}\n}\n";
    }
    const MotionScene loaded("a.bvh", text + "}\nMOTION\nFrames: 0\nFrame Time: 1\n");
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    for (const char* name : {"Left Arm", "Left Leg", "Left Leg_End", "Left Leg_End2"}) {
        EXPECT_NE(loaded.Node(name), nullptr) << name;
    }
}

TEST(Bvh, ReferenceNodeIsAnOption) {
    const MotionScene loaded("a.bvh", Arm("Frames: 0\nFrame Time: 1\n"), [](FbxIOSettings& settings) {
        settings.WriteBool("Import|AdvOptGrp|FileFormat|Biovision_BVH|MotionCreateReferenceNode", false);
    });
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    EXPECT_EQ(loaded.Node("Shoulder")->GetParentNode(), loaded.scene->GetRootNode());
}

TEST(Bvh, RefusesDamagedFiles) {
    const std::string frame = "0 0 0 0 0 0 0 0 0\n";
    const std::string header = "Frames: 2\nFrame Time: 1\n";
    std::string twins = Arm(header + frame + frame);
    twins.replace(twins.find("Elbow"), 5, "Shoulder");
    const std::string cases[] = {
        "",
        "MOTION\n" + header,
        Arm(header + frame),
        Arm(header + frame + "0 0 0 0 0 0 0 0\n"),
        Arm(header + frame + "0 0 0 0 0 0 0 0 1e999\n"),
        Arm("Frames: 2000000000\nFrame Time: 1\n" + frame),
        Arm(header + frame + frame,
            "7 Xposition Yposition Zposition Zrotation Xrotation Yrotation Xrotation"),
        Arm(header + frame + frame, "-1"),
        twins,
    };
    for (const std::string& text : cases) {
        const MotionScene loaded("a.bvh", text);
        EXPECT_FALSE(loaded.isRead) << text;
        EXPECT_EQ(loaded.Message(), "File is corrupted (or invalid)") << text;
    }
}

TEST(Bvh, ReadsVeryDeepSkeletons) {
    constexpr int kDepth = 5'000;
    std::string text = "HIERARCHY\nROOT J\n{\nOFFSET 0 0 0\nCHANNELS 0\n";
    for (int i = 0; i < kDepth; ++i) {
        text += "JOINT " + std::to_string(i) + "\n{\nOFFSET 0 0 0\nCHANNELS 0\n";
    }
    for (int i = 0; i <= kDepth; ++i) text += "}\n";
    const MotionScene loaded("a.bvh", text + "MOTION\nFrames: 0\nFrame Time: 1\n");
    EXPECT_TRUE(loaded.isRead) << loaded.Message();
    EXPECT_EQ(loaded.scene->GetRootNode()->GetChildNodeCount(true), kDepth + 2);
}

TEST(Bvh, RefusesMoreJointsThanALoadCanAfford) {
    const MotionScene loaded("a.bvh", Arm("Frames: 0\nFrame Time: 1\n"), test::LeavingBudget(10'000));
    EXPECT_FALSE(loaded.isRead);
    EXPECT_EQ(loaded.Message(), "The scene is too large: joints are missing");
}

}  // namespace
}  // namespace fbxkit
