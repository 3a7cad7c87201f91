#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/animation/property_animation.h"
#include "tests/motion/motion_scene.h"

namespace fbxkit {
namespace {

using test::ExpectNear;

constexpr std::string_view kGroup = "Import|AdvOptGrp|FileFormat|";

/// An arm on a hip: 10 cm along X to the elbow, which turns about its own Z, then 5 cm along Y.
const std::string kSkeleton = R"(# made by hand
:version 1.10
:name Arm
:units
  mass 1.0
  length 2.54
  angle deg
:documentation
  two bones
:root
  order TX TY TZ RX RY RZ
  axis XYZ
  position 0 0 0
  orientation 0 0 0
:bonedata
  begin
    id 1
    name end-stick
    direction 0 0 1
    length 1
    axis 0 0 0 XYZ
  end
  begin
    id 2
    name upper
    direction 2 0 0
    length 10
    axis 0 0 0 XYZ
    dof ry rz
    limits (-90 inf)
           (-inf 45)
  end
  begin
    id 3
    name lower
    direction 0 1 0
    length 5
    axis 90 0 0 XYZ
    dof rz
  end
:hierarchy
  begin
    root end-stick
    end-stick upper
    upper lower
  end
)";

std::string ReplacedIn(std::string text, const std::string& old, const std::string& part) {
    return text.replace(text.find(old), old.size(), part);
}

/// Imports with common settings into one scene, as an application does it.
struct Acclaim : testing::Test {
    bool Import(const std::string& fileName, const std::string& text) {
        FbxImporter* importer = FbxImporter::Create(manager.get(), "");
        const bool isRead =
            importer->Initialize(folder.Write(fileName, text), -1, settings) && importer->Import(scene);
        message = importer->GetStatus().GetMessage().GetText();
        code = importer->GetStatus().GetCode();
        importer->Destroy();
        return isRead;
    }
    void SetOption(std::string_view name, bool on) {
        for (const char* format : {"Acclaim_ASF|", "Acclaim_AMC|"}) {
            settings->WriteBool(FbxUtf8StringConcat(kGroup, format, name), on);
        }
    }
    FbxNode* Node(std::string_view name) const { return scene->FindSrcObject<FbxNode>(name); }
    FbxVec3 PositionAt(std::string_view name, double seconds = 0) const {
        const FbxVec4 position =
            Node(name)->ComputeGlobalTransformAt(FbxTimeValue::FromSeconds(seconds)).GetTranslation();
        return {position.x, position.y, position.z};
    }

    TemporaryFolder folder;
    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    FbxIOSettings* settings = FbxIOSettings::Create(manager.get(), "");
    FbxScene* scene = FbxScene::Create(manager.get(), "");
    std::string message;
    int code = 0;
};

TEST_F(Acclaim, SkeletonStandsInItsRestPose) {
    for (const bool isApart : {true, false}) {
        SetOption("MotionBaseTInOffset", isApart);
        SetOption("MotionBaseRInPrerotation", isApart);
        scene->Clear();
        ASSERT_TRUE(Import("arm.asf", kSkeleton)) << message;
        EXPECT_EQ(Node("root")->GetParentNode(), Node("Arm:reference"));
        EXPECT_EQ(Node("lower")->GetParentNode(), Node("upper"));
        ExpectNear(PositionAt("lower"), {10, 0, 1});
        ExpectNear(PositionAt("lower_End"), {10, 5, 1});
        const FbxVec3 translation = Node("lower")->LclTranslation().Get();
        const FbxVec3 rotation = Node("lower")->LclRotation().Get();
        ExpectNear(translation, isApart ? FbxVec3{0, 0, 0} : FbxVec3{10, 0, 0});
        ExpectNear(rotation, isApart ? FbxVec3{0, 0, 0} : FbxVec3{90, 0, 0});
    }
}

TEST_F(Acclaim, LimitsGoToTheNodes) {
    ASSERT_TRUE(Import("arm.asf", kSkeleton)) << message;
    const FbxTransformLimits& limits = Node("upper")->GetRotationLimits();
    EXPECT_TRUE(limits.IsActive() && limits.GetMinEnabled(1) && limits.GetMaxEnabled(2));
    EXPECT_FALSE(limits.GetMinEnabled(0) || limits.GetMaxEnabled(1) || limits.GetMinEnabled(2));
    ExpectNear(limits.GetMin(), {0, -90, 0});
    ExpectNear(limits.GetMax(), {0, 0, 45});
}

TEST_F(Acclaim, BonesThatCannotMoveMayBeLeftOut) {
    SetOption("MotionDummyNodes", false);
    ASSERT_TRUE(Import("arm.asf", kSkeleton)) << message;
    EXPECT_EQ(Node("end-stick"), nullptr);
    EXPECT_EQ(Node("upper")->GetParentNode(), Node("root"));
    ExpectNear(PositionAt("lower_End"), {10, 5, 1});
}

/// Whatever the limits of the skeleton say.
TEST_F(Acclaim, MotionMovesTheSkeletonAsTheFileSays) {
    for (const bool isApart : {true, false}) {
        SetOption("MotionBaseTInOffset", isApart);
        SetOption("MotionBaseRInPrerotation", isApart);
        scene->Clear();
        ASSERT_TRUE(Import("arm.asf", kSkeleton)) << message;
        const int nodeCount = scene->GetNodeCount();
        ASSERT_TRUE(Import("wave.amc",
                           ":FULLY-SPECIFIED\n:DEGREES\n:SAMPLES-PER-SECOND 10\n"
                           "1\nroot 1 2 3 0 0 0\nupper 0 0\nlower 0\n"
                           "2\nroot 1 2 4 0 0 0\nupper 0 90\nlower 0\n"
                           "4\nroot 1 2 6 0 0 0\nupper 0 90\nlower 90\n"))
            << message;
        EXPECT_EQ(scene->GetNodeCount(), nodeCount) << "the nodes are there already";
        ExpectNear(PositionAt("lower_End", 0), {11, 7, 4}, "frame 1");
        ExpectNear(PositionAt("lower", 0.1), {1, 12, 5}, "frame 2");
        ExpectNear(PositionAt("lower_End", 0.1), {-4, 12, 5}, "frame 2");
        // The elbow's own Z points down the skeleton's Y before the arm is lifted.
        ExpectNear(PositionAt("lower_End", 0.3), {-4, 12, 7}, "frame 4");
        EXPECT_EQ(scene->GetCurrentAnimStack()->LocalStop().Get(), FbxTimeValue::FromSeconds(0.3));
    }
}

TEST_F(Acclaim, EachMotionGetsAStackOfItsOwn) {
    const std::string motion = "1\nupper 0 0\n3\nupper 0 20\n2\nupper 0 10\n3\nupper 0 30\n";
    ASSERT_TRUE(Import("arm.asf", kSkeleton)) << message;
    ASSERT_TRUE(Import("a.amc", motion) && Import("a.amc", motion)) << message;
    EXPECT_TRUE(scene->HasAnimStackNamed("a.amc"));
    const FbxAnimCurveNode* rotation =
        FbxGetCurveNodeInStack(Node("upper")->LclRotation(), scene->FindAnimStackByName("a.amc 1"));
    ASSERT_NE(rotation, nullptr);
    const FbxAnimCurve* z = rotation->GetCurve(2);
    EXPECT_STREQ(z->GetName(), "upper_rz");
    const auto values = z->GetKeyValues();
    EXPECT_EQ(std::vector<float>(values.begin(), values.end()), (std::vector<float>{0, 10, 30}));
}

TEST_F(Acclaim, SkeletonNeedsNoName) {
    ASSERT_TRUE(Import("arm.asf", ReplacedIn(kSkeleton, ":name Arm", ":name"))) << message;
    EXPECT_NE(Node("ASF:reference"), nullptr);
}

/// In inches and radians, with a motion that is but one pose.
TEST_F(Acclaim, UnitsHoldForTheWholeSkeleton) {
    std::string skeleton = kSkeleton;
    const std::pair<const char*, const char*> changes[] = {
        {"length 2.54", "length 1"},
        {"angle deg", "angle rad"},
        {"position 0 0 0", "position 1 0 0"},
        {"axis 90 0 0 XYZ", "axis 1.570796 1.570796 0 ZXY"},
        {"(-90 inf)", "(-1.570796 inf)"}};
    for (const auto& [old, part] : changes) skeleton = ReplacedIn(skeleton, old, part);
    ASSERT_TRUE(Import("arm.asf", skeleton)) << message;
    constexpr double kInch = 2.54;
    ExpectNear(PositionAt("lower"), {11 * kInch, 0, kInch});
    EXPECT_NEAR(Node("upper")->GetRotationLimits().GetMin().y, -90, 1e-3);

    // The elbow only twists the lower bone, about whose line it turns.
    ASSERT_TRUE(Import("pose.amc", "1\nupper 0 1.570796\nlower 1.570796\n")) << message;
    ExpectNear(PositionAt("lower_End"), {-4 * kInch, 10 * kInch, kInch});
}

TEST_F(Acclaim, OptionsLimitAMotionButEarlierFilesDoNot) {
    ASSERT_TRUE(Import("arm.asf", kSkeleton)) << message;
    ASSERT_TRUE(Import("a.bvh",
                       "HIERARCHY\nROOT Hip\n{\nOFFSET 0 0 0\nCHANNELS 1 Xrotation\n}\n"
                       "MOTION\nFrames: 1\nFrame Time: 1\n0\n"))
        << message;
    const std::string motion = ":SAMPLES-PER-SECOND 10\n1\nupper 0 0\n2\nupper 0 1\n3\nupper 0 2\n";
    const auto getStop = [&] {
        return scene->FindAnimStackByName(scene->ActiveAnimStackName().Get())->LocalStop().Get();
    };
    ASSERT_TRUE(Import("a.amc", motion)) << message;
    EXPECT_EQ(getStop(), FbxTimeValue::FromSeconds(0.2));
    settings->WriteInt(FbxUtf8StringConcat(kGroup, "Motion_Base|MotionFrameCount"), 2);
    settings->WriteDouble(FbxUtf8StringConcat(kGroup, "Motion_Base|MotionFrameRate"), 1);
    ASSERT_TRUE(Import("a.amc", motion)) << message;
    EXPECT_EQ(getStop(), FbxTimeValue::FromSeconds(1));
}

TEST_F(Acclaim, MotionBuildsMissingNodes) {
    ASSERT_TRUE(Import("arm.asf", kSkeleton)) << message;
    scene->Clear();
    ASSERT_TRUE(Import("a.amc", "1\nupper 0 0\n2\nupper 0 90\n")) << message;
    ExpectNear(PositionAt("lower", 1.0 / 30), {0, 10, 1});
}

/// A host may ask for the takes before it imports.
TEST_F(Acclaim, LookingThroughAMotionFindsItsFrames) {
    ASSERT_TRUE(Import("arm.asf", kSkeleton)) << message;
    const std::string path = folder.Write("a.amc",
                                          ":SAMPLES-PER-SECOND 120\n:FRAME-RANGE 1-2\n"
                                          "1\nupper 0 0\n2\nupper 0 1\n3\nupper 0 2\n");
    FbxImporter* importer = FbxImporter::Create(manager.get(), "");
    ASSERT_TRUE(importer->Initialize(path, -1, settings));
    importer->GetTakeRecords();
    const std::string base(std::string(kGroup) + "Motion_Base|");
    EXPECT_EQ(settings->ReadInt(base + "MotionFrameCount", 0), 2);
    EXPECT_EQ(settings->ReadDouble(base + "MotionFrameRate", 0), 120);
    EXPECT_EQ(settings->ReadTime(base + "MotionStart", {}), FbxTimeValue(kTicksPerSecond / 120));
    EXPECT_TRUE(importer->Import(scene)) << importer->GetStatus().GetMessage().GetText();
}

/// Nodes don't become longer, but the values behind that freedom are those of the next ones. So are the
/// limits, whether it has some itself or not.
TEST_F(Acclaim, StretchingBonesStillTurn) {
    for (const char* const limits : {"limits (0 1) (-90", "limits (-90"}) {
        scene->Clear();
        const std::string skeleton = ReplacedIn(kSkeleton, "dof ry rz\n", "dof l ry rz\n");
        ASSERT_TRUE(Import("arm.asf", ReplacedIn(skeleton, "limits (-90", limits))) << message;
        EXPECT_EQ(Node("upper")->GetRotationLimits().GetMin().y, -90);
        EXPECT_EQ(Node("upper")->GetRotationLimits().GetMax().z, 45);
        ASSERT_TRUE(Import("a.amc", "1\nupper 5 0 90\n")) << message;
        ExpectNear(PositionAt("lower"), {0, 10, 1});
    }
}

/// Going through all freedoms in each frame would take minutes.
TEST_F(Acclaim, StaysFastWithEndlessFreedoms) {
    std::string freedoms = "dof rz", motion;
    for (int i = 0; i < 1'000'000; ++i) freedoms += " rz";
    for (int i = 1; i <= 20'000; ++i) motion += std::to_string(i) + "\nlower 1\n";
    ASSERT_TRUE(Import("arm.asf", ReplacedIn(kSkeleton, "dof rz\n  end\n:", freedoms + "\n  end\n:")))
        << message;
    EXPECT_TRUE(Import("a.amc", motion)) << message;
}

TEST_F(Acclaim, TellsWhatIsWrongInWhichLine) {
    const FbxNotificationLog& log = FbxNotificationLog::Create(*manager);
    std::string text = ReplacedIn(kSkeleton, ":version 1.10", ":version 1.20");
    ASSERT_TRUE(Import("arm.asf", ReplacedIn(text, "dof rz", "dof rz l")));
    EXPECT_FALSE(Import("arm.asf", ReplacedIn(kSkeleton, "upper lower", "upper louver")));
    EXPECT_FALSE(Import("arm.amc", ":DEGREES\n:WIND\n1\nroot 0 0 0\ntail 5\n"));
    std::vector<std::string> notices;
    for (const FbxUtf8String& detail : log.GetEntry(FbxNotificationLog::kFileProblems)->details)
        notices.emplace_back(detail.GetText());
    EXPECT_EQ(notices, (std::vector<std::string>{
                           "ASF read warning (line 2): Bad File format version (1.20), trying 1.10",
                           "ASF read warning (line 39): Unknown degree of freedom (l)",
                           "ASF read error (line 45): Unknown child bone name (louver)",
                           "AMC read warning (line 2): Ignoring unknown keyword (:WIND)",
                           "AMC read error (line 5): Unknown bone name (tail)"}));
}

TEST_F(Acclaim, RefusesDamagedFiles) {
    EXPECT_FALSE(Import("a.amc", "1\nupper 0 0\n")) << "no skeleton yet";
    EXPECT_EQ(code, kStatusFailure);

    const auto replaced = [](const std::string& old, const std::string& part) {
        return ReplacedIn(kSkeleton, old, part);
    };
    struct Case {
        std::string text;
        int code;
    };
    for (const Case& c :
         {Case{"", kStatusInvalidFile}, Case{replaced(":root", ":toor"), kStatusInvalidFile},
          Case{replaced("length 10", "mass 10"), kStatusInvalidFile},
          Case{replaced("name lower", "name root"), kStatusInvalidFile},
          Case{replaced("(-inf 45)", ""), kStatusInvalidFile},
          Case{replaced("upper lower\n", "upper hand\n"), kStatusInvalidFile},
          Case{replaced("end-stick upper\n", "lower upper\n"), kStatusInvalidFile},
          Case{replaced(":hierarchy", "begin\nname lower\ndirection 1 0 0\nlength 1\nend\n:hierarchy"),
               kStatusFailure}}) {
        EXPECT_FALSE(Import("a.asf", c.text)) << c.text;
        EXPECT_EQ(code, c.code) << c.text;
        EXPECT_EQ(message, "File is corrupted (or invalid)");
    }

    ASSERT_TRUE(Import("arm.asf", kSkeleton)) << message;
    for (const char* motion : {"", ":DEGREES\n", ":FORMAT FIRSTFRAME-INDEXED\n1\nupper 0 0\n", "upper 0 0\n",
                               "1\nhand 0 0\n", "1\nroot 0 0 0 0 0 0\nroot 0 0 0 0 0 0\n"}) {
        EXPECT_FALSE(Import("a.amc", motion)) << motion;
        EXPECT_EQ(code, kStatusInvalidFile) << motion;
    }
}

}  // namespace
}  // namespace fbxkit
