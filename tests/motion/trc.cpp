#include "fbxkit/scene/global_settings.h"
#include "tests/motion/marker_scene.h"
#include "tests/support/spent_load.h"

namespace fbxkit {
namespace {

using test::MarkerScene;
using Names = std::vector<std::string>;
using Values = std::vector<float>;

/// Two markers, in metres, from the second 1 on.
const std::string kHeader =
    "PathFileType\t4\t(X/Y/Z)\twalk.trc\r\n"
    "DataRate\tCameraRate\tNumFrames\tNumMarkers\tUnits\tOrigDataRate\tOrigDataStartFrame\tOrigNumFrames\r\n"
    "50\t50\t3\t2\tM\t50\t51\t3\r\n"
    "Frame#\tTime\tLeft Knee\t\t\tUnnamed\t\t\r\n"
    "\t\tX1\tY1\tZ1\tX2\tY2\tZ2\r\n"
    "\r\n";

std::string Replaced(std::string text, const std::string& old, const std::string& with) {
    return text.replace(text.find(old), old.size(), with);
}

TEST(Trc, MovesEachMarkerAsTheFileSays) {
    const MarkerScene loaded("walk.trc", kHeader +
                                             "1\t0\t1\t2\t3\t4\t5\t6\n"
                                             "2\t0.02\t1.5\t2\t3\t\t\t\r\n"
                                             "3\t0.04\t 2\t-2\t 3e0\tNaN\tnan\tNAN\t\n");
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    EXPECT_STREQ(loaded.scene->GetRootNode()->GetChildNodeAt(0)->GetName(), "TRC:optical");
    EXPECT_EQ(loaded.Names(), (Names{"Left_Knee", "*Unnamed_2"}));
    EXPECT_EQ(loaded.Keys("Left_Knee", 0), (Values{100, 150, 200}));
    EXPECT_EQ(loaded.Keys("Left_Knee", 1), (Values{200, 200, -200}));
    EXPECT_EQ(loaded.Occlusion("Left_Knee"), (Values{0, 0, 0}));
    // Not seen: it stays where it was.
    EXPECT_EQ(loaded.Keys("*Unnamed_2", 2), (Values{600, 600, 600}));
    EXPECT_EQ(loaded.Occlusion("*Unnamed_2"), (Values{0, 1, 1}));

    const FbxAnimStack& stack = *loaded.scene->GetCurrentAnimStack();
    EXPECT_STREQ(stack.GetName(), "walk");
    EXPECT_EQ(stack.LocalStop().Get(), FbxTimeValue::FromSeconds(0.04));
    test::ExpectNear(loaded.PositionAt("Left_Knee", 0.02), {150, 200, 300});
    test::ExpectNear(loaded.Node("Left_Knee")->LclTranslation().Get(), {100, 200, 300});
}

TEST(Trc, TakesWhatIsInALine) {
    struct Case {
        std::string line;
        Names names;
        Values x, occlusion;  // of the second marker
    };
    const Names names = {"Left_Knee", "*Unnamed_2"};
    const Names more = {"Left_Knee", "*Unnamed_2", "*Unnamed_3"};
    for (const Case& each : std::vector<Case>{
             {"2\t0\t1\t2\t3\t7\t8\t9", names, {400, 700}, {0, 0}},
             {"2\t0\t1\t2\t3\t7\t8", names, {400, 0}, {0, 1}},
             {"2\t0\t1\t2\t3", names, {400, 0}, {0, 1}},
             {"2\t0", names, {400, 0}, {0, 1}},
             {"2\t0\t1\t2\t3\t7\t8\t", names, {400, 400}, {0, 1}},
             {"2\t0\t\t\t\t7\t8\t9\t1\t2\t3", more, {400, 700}, {0, 0}},
             {"2\t0\t1\t2\t3\t7\t8\t9\t\t\t\t", names, {400, 700}, {0, 0}},
         }) {
        const std::string start = Replaced(kHeader, "50\t50\t3", "50\t50\t2") + "1\t0\t1\t2\t3\t4\t5\t6\n";
        const MarkerScene loaded("a.trc", start + each.line);
        ASSERT_TRUE(loaded.isRead) << each.line;
        EXPECT_EQ(loaded.Names(), each.names) << each.line;
        EXPECT_EQ(loaded.Keys("*Unnamed_2", 0), each.x) << each.line;
        EXPECT_EQ(loaded.Occlusion("*Unnamed_2"), each.occlusion) << each.line;
    }
}

TEST(Trc, GivesMarkersOfOneNameNumbers) {
    const std::string text = Replaced(kHeader, "Unnamed", "Left Knee") + "1\t0\n2\t0\n3\t0\n";
    EXPECT_EQ(MarkerScene("a.trc", text).Names(), (Names{"Left_Knee", "Left_Knee 1"}));
    const MarkerScene refused("a.trc", text, [](FbxIOSettings& settings) {
        settings.WriteBool("Import|AdvOptGrp|FileFormat|Motion_Base|MotionRenameDuplicateNames", false);
    });
    EXPECT_FALSE(refused.isRead);
    EXPECT_EQ(refused.scene->GetRootNode()->GetChildNodeCount(), 0);
    EXPECT_EQ(refused.Find<FbxNode>("Left_Knee"), nullptr);
}

TEST(Trc, ReadsWhatTheSettingsAskFor) {
    const std::string group = "Import|AdvOptGrp|FileFormat|Motion_Base|";
    const std::string text = kHeader + "1\t0\t1\t2\t3\n2\t0\t\t\t\t\n3\t0\t1\t2\t3\n";
    const MarkerScene loaded("a.trc", text, [&](FbxIOSettings& settings) {
        settings.WriteInt(group + "MotionFrameCount", 2);
        settings.WriteTime(group + "MotionStart", FbxTimeValue::FromSeconds(3));
        settings.WriteBool(group + "MotionSetOccludedToLastValidPos", false);
        settings.WriteBool(group + "MotionAsOpticalSegments", false);
        settings.GetImportMotionInfo().SetTimeMode(FbxTimeMode::kCustom, 100);
    });
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    EXPECT_NE(loaded.Node("TRC:reference"), nullptr);
    EXPECT_EQ(loaded.Keys("Left_Knee", 0), (Values{100, 0}));
    EXPECT_EQ(loaded.scene->GetCurrentAnimStack()->LocalStart().Get(), FbxTimeValue::FromSeconds(3));
    EXPECT_EQ(loaded.scene->GetCurrentAnimStack()->LocalStop().Get(), FbxTimeValue::FromSeconds(3.01));
    EXPECT_EQ(loaded.scene->GetGlobalSettings()->GetCustomFrameRate(), 100);
}

TEST(Trc, TellsBeforehandWhatIsInTheFile) {
    MarkerScene loaded("a.trc", kHeader + "1\t0\n2\t0\n3\t0\n");
    ASSERT_TRUE(loaded.importer->PrepareImportOptions());
    const FbxIOSettings& settings = loaded.importer->GetIOSettings();
    const std::string group = "Import|AdvOptGrp|FileFormat|Motion_Base|";
    EXPECT_EQ(settings.ReadInt(group + "MotionFrameCount", 0), 3);
    EXPECT_EQ(settings.ReadDouble(group + "MotionFrameRate", 0), 50);
    EXPECT_EQ(settings.ReadTime(group + "MotionStart", {}), FbxTimeValue::FromSeconds(1));

    FbxScene* const scene = FbxScene::Create(loaded.manager.get(), "");
    ASSERT_TRUE(loaded.importer->Import(scene));
    EXPECT_EQ(scene->GetCurrentAnimStack()->LocalStart().Get(), FbxTimeValue::FromSeconds(1));
    EXPECT_EQ(scene->GetCurrentAnimStack()->LocalStop().Get(), FbxTimeValue::FromSeconds(1.04));
    EXPECT_EQ(scene->GetGlobalSettings()->GetTimeMode(), FbxTimeMode::kFps50);
}

/// The settings of an application may serve for many files.
TEST(Trc, LeavesNothingOfAFileToTheNext) {
    const std::string group = "Import|AdvOptGrp|FileFormat|Motion_Base|";
    const std::string text = kHeader + "1\t0\n2\t0\n3\t0\n";
    const std::string small = Replaced(text, "50\t50\t3", "20\t50\t1");
    MarkerScene loaded("small.trc", small,
                       [&](FbxIOSettings& settings) { settings.WriteInt(group + "MotionFrameCount", 2); });
    FbxIOSettings& settings = loaded.importer->GetIOSettings();
    EXPECT_EQ(settings.ReadInt(group + "MotionFrameCount", 0), 1);
    ASSERT_TRUE(loaded.importer->PrepareImportOptions());

    FbxScene* const scene = FbxScene::Create(loaded.manager.get(), "");
    FbxImporter* const importer = FbxImporter::Create(loaded.manager.get(), "");
    ASSERT_TRUE(importer->Initialize(loaded.Write("a.trc", text), -1, &settings) && importer->Import(scene));
    EXPECT_EQ(scene->GetCurrentAnimStack()->LocalStart().Get(), FbxTimeValue());
    EXPECT_EQ(scene->GetCurrentAnimStack()->LocalStop().Get(), FbxTimeValue::FromSeconds(0.02));
}

TEST(Trc, RefusesDamagedFiles) {
    const std::string frames = "1\t0\t1\t2\t3\n2\t0\t1\t2\t3\n3\t0\t1\t2\t3\n";
    const std::string good = kHeader + frames;
    ASSERT_TRUE(MarkerScene("a.trc", good).isRead);
    for (const std::string& text : {std::string(), kHeader, Replaced(good, "Type\t4", "Type\t5"),
                                    Replaced(good, "\tUnits", ""), Replaced(good, "M\t", "in\t"),
                                    Replaced(good, "50\t50\t", "0\t50\t"), Replaced(good, "Frame#", "Frame"),
                                    Replaced(good, "Y2", "Z2"), Replaced(good, "2\t0\t1", "b\t0\t1")}) {
        const MarkerScene loaded("a.trc", text);
        EXPECT_FALSE(loaded.isRead) << text;
        EXPECT_EQ(loaded.Message(), "File is corrupted (or invalid)") << text;
    }
}

TEST(Trc, ReadsHeadersWithBlanksAndFewerFramesThanTheyState) {
    std::string text = Replaced(kHeader, "50\t50\t3\t2\tM", "50  50\t2000000000 2\t M");
    text = Replaced(text, "Type\t4\t(X/Y/Z)\t", "Type  4 (X/Y/Z) ");
    const MarkerScene loaded("a.trc", text + "1\t0\t1\t2\t3\n2\t0\t2\t2\t3\n");
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    EXPECT_EQ(loaded.Names(), (Names{"Left_Knee", "*Unnamed_2"}));
    EXPECT_EQ(loaded.Keys("Left_Knee", 0), (Values{100, 200}));
    EXPECT_EQ(loaded.scene->GetCurrentAnimStack()->LocalStop().Get(), FbxTimeValue::FromSeconds(0.02));
}

std::string WithMarkers(int count, int frameCount) {
    std::string names = "Frame#\tTime", labels, frames;
    for (int i = 0; i < count; ++i) {
        names += "\tA";
        labels += "X\tY\tZ\t";
    }
    for (int i = 0; i < frameCount; ++i) frames += "1\t0\t1\t2\t3\n";
    return "PathFileType\t3\t(X/Y/Z)\ta\nDataRate\tCameraRate\tNumFrames\tNumMarkers\tUnits\n50\t50\t" +
           std::to_string(frameCount) + "\t" + std::to_string(count) + "\tmm\n" + names + "\n" + labels +
           "\n" + frames;
}

/// Long lines of names and short ones of frames ask for the product of both.
TEST(Trc, RefusesWhatALoadCannotAfford) {
    std::string longFrame = kHeader + "1\t0";
    for (int i = 0; i < 200; ++i) longFrame += "\t1\t2\t3";
    const struct {
        std::string text;
        bool isRead;
    } cases[] = {{WithMarkers(100, 100), true},
                 {WithMarkers(100, 1000), false},
                 {WithMarkers(200, 1), false},
                 {Replaced(kHeader, "3\t2\tM", "3\t2000000000\tM"), false},
                 {longFrame + "\n", false}};
    for (const auto& [text, isRead] : cases) {
        const MarkerScene loaded("a.trc", text, test::LeavingBudget(1'500'000));
        EXPECT_EQ(loaded.isRead, isRead) << text.size();
        EXPECT_EQ(loaded.Message(), isRead ? "" : "The scene is too large: markers are missing");
    }
    EXPECT_TRUE(MarkerScene("a.trc", WithMarkers(60, 10'000)).isRead) << "rows end with the last marker seen";
}

}  // namespace
}  // namespace fbxkit
