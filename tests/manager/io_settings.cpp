#include "fbxkit/manager/io_settings.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "fbxkit/manager/io_settings_defaults.h"
#include "fbxkit/manager/manager.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit {
namespace {

constexpr FbxClassRow kClasses[] = {
    {"FbxObject", "", "Object", "", "", FbxImplementedBy<FbxObject>()},
    {"FbxIOSettings", "FbxObject", "", "", "", FbxImplementedBy<FbxIOSettings>()},
};

constexpr FbxIOOption kFormatOptions[] = {
    FbxIOGroup(0, "Motion_Base", "Motion"),
    {1, "MotionStart", kTimeType, "Start"},
    {1, "MotionFrameRate", kNumberType, "Rate", 0.0},
    {1, "MotionASFSceneOwned", kBoolType, "Owned", true},
};

class IOSettings : public testing::Test {
protected:
    static const FbxKitRegistration& Registration() {
        static const FbxClassRegistry classes(kClasses);
        static const FbxKitRegistration registration{
            .classes = classes,
            .ownership = {},
            .fillIOSettings = [](FbxKitManager&, FbxIOSettings& settings) {
                FbxFillSharedIOSettings(settings);
                settings.AddOptions("Import|AdvOptGrp|FileFormat", kFormatOptions);
            }};
        return registration;
    }
    FbxIOSettings& MakeSettings() { return *FbxIOSettings::Create(manager.get(), "IOSRoot"); }

    std::unique_ptr<FbxKitManager> manager = FbxKitManager::Create(Registration());
    FbxIOSettings& settings = MakeSettings();
};

std::vector<std::string> ChildNames(const FbxPropertyRef& parent) {
    std::vector<std::string> names;
    for (FbxPropertyRef child = parent.GetFirstChild(); child.IsValid(); child = child.GetNextSibling()) {
        names.push_back(child.GetName());
    }
    return names;
}

/// Label, flags, limits and items of every option, by path.
std::map<std::string, std::string> Describe(const FbxIOSettings& settings) {
    std::map<std::string, std::string> all;
    const FbxPropertyRef root = settings.RootProperty();
    for (FbxPropertyRef o = root.GetFirstDescendent(); o.IsValid(); o = root.GetNextDescendent(o)) {
        std::string text = o.GetLabel().GetText();
        text += ", " + std::to_string(o.GetFlags()) + ", " + std::to_string(o.GetMaxLimit());
        for (int i = 0; i < o.GetEnumCount(); ++i) text += std::string(", ") + o.GetEnumValue(i);
        all[o.GetHierarchicalName().GetText()] = text;
    }
    return all;
}

TEST_F(IOSettings, HaveTheirDefaults) {
    EXPECT_EQ(settings.ReadInt("Import|AdvOptGrp|Cache|CacheSize", 1), 8);
    EXPECT_EQ(settings.ReadEnum("Import|IncludeGrp|Animation|ExtraGrp|Take", 1), -1);
    EXPECT_EQ(settings.ReadDouble("Import|IncludeGrp|Animation|SamplingPanel|CurveFilterSamplingRate", 1),
              30);
    EXPECT_EQ(settings.ReadString("Import|FirstTimeRunNotice|FirstTimeRunNotice", ""), "*** Welcome! ***");
    EXPECT_EQ(settings.ReadEnumText("Import|IncludeGrp|MergeMode", ""), "Add and update animation");
    EXPECT_EQ(settings.ReadEnumText("Import|AdvOptGrp|UnitsGrp|UnitsSelector", ""), "Millimeters");
    EXPECT_FALSE(settings.ReadBool("Export|IncludeGrp|EmbedTextureGrp|EmbedTexture", true));
    const FbxPropertyRef precision = settings.FindProperty(
        "Export|IncludeGrp|Animation|CurveFilter|CurveFilterApplyCstKeyRed|CurveFilterCstKeyRedTPrec");
    EXPECT_EQ(precision.Get<double>(), 0.00009);
    EXPECT_EQ(precision.GetMaxLimit(), 1);
    EXPECT_EQ(settings.FindProperty("Import|AdvOptGrp|FileFormat").GetFlags(),
              FbxIOOption::kGroup | FbxIOOption::kHidden | FbxIOOption::kNotSaved);

    using Names = std::vector<std::string>;
    EXPECT_EQ(ChildNames(settings.RootProperty()), (Names{"Import", "Export"}));
    EXPECT_EQ(ChildNames(settings.FindProperty("Import|IncludeGrp|Animation")),
              (Names{"ExtraGrp", "Deformation", "SamplingPanel", "CurveFilter"}));
}

TEST_F(IOSettings, AreFoundByPath) {
    const std::pair<const char*, const char*> cases[] = {
        {"IOSRoot", "IOSRoot"},
        {"IOSRoot|Import", "Import"},
        {"Import", "Import"},
        {"import", ""},
        {"IOSRoot|", ""},
        {"Import|", ""},
        {"", ""},
        {"IOSRootImport", ""},
    };
    for (const auto& [path, name] : cases) EXPECT_STREQ(settings.FindProperty(path).GetName(), name) << path;

    const char* missing = "Import|IncludeGrp|Animation|CurveFilter|CurveFilterApplyCstKeyRed";
    settings.WriteBool(missing, false);
    EXPECT_TRUE(settings.ReadBool(missing, true));
    EXPECT_EQ(settings.ReadInt(missing, 7), 7);
    EXPECT_EQ(settings.ReadDouble(missing, 0.5), 0.5);
    EXPECT_EQ(settings.ReadTime(missing, FbxTimeValue(3)), FbxTimeValue(3));
    EXPECT_EQ(settings.ReadString(missing, "fallback"), "fallback");
    EXPECT_EQ(settings.ReadEnumText(missing, "fallback"), "fallback");
    EXPECT_FALSE(settings.SetFlagsAt(missing, FbxIOOption::kHidden, true));
}

TEST_F(IOSettings, OneObjectLeavesTheOthersAlone) {
    const char* path = "Import|IncludeGrp|MergeMode";
    FbxIOSettings& other = MakeSettings();
    other.SetLanguageLabel(other.FindProperty(path), "Content");
    other.SetLanguageLabel(other.FindProperty(path), "Inhalt", 1);
    other.ClearEnum(path);
    other.WriteInt("Import|AdvOptGrp|Cache|CacheSize", 99);
    other.SetLanguage(1);
    EXPECT_EQ(other.GetLanguageLabel(other.FindProperty(path)), "Inhalt");
    other.SetLanguage(2);
    EXPECT_EQ(other.GetLanguageLabel(other.FindProperty(path)), "Content") << "there is no French";
    other.Destroy();

    settings.SetLanguage(1);
    EXPECT_EQ(settings.GetLanguageLabel(settings.FindProperty(path)), "File content");
    EXPECT_EQ(settings.ReadEnumText(path, ""), "Add and update animation");
    EXPECT_EQ(settings.ReadInt("Import|AdvOptGrp|Cache|CacheSize", 0), 8);
}

TEST_F(IOSettings, CanBeCloned) {
    settings.WriteInt("Import|PlugInGrp|PlugInUIWidth", 7);
    for (const FbxObject::CloneKind kind : {FbxObject::kDeepClone, FbxObject::kReferenceClone}) {
        const auto* clone = settings.Clone(kind, nullptr)->As<FbxIOSettings>();
        EXPECT_TRUE(clone->CompareTo(settings));
        EXPECT_EQ(clone->ReadInt("Import|PlugInGrp|PlugInUIWidth", 0), 7);
    }
}

TEST_F(IOSettings, ChooseItemsByTheirText) {
    const char* path = "Import|IncludeGrp|MergeMode";
    EXPECT_EQ(settings.IndexOfEnumText(path, "Update animation"), 2);
    EXPECT_EQ(settings.IndexOfEnumText(path, "update animation"), -1);
    settings.SelectEnumText(path, "UPDATE animation");
    EXPECT_EQ(settings.ReadEnum(path, 0), 2);
    settings.SelectEnumText(path, "other");
    settings.RemoveEnumText(path, "add");
    EXPECT_EQ(settings.ReadEnumText(path, ""), "Update animation")
        << "the choice stays when another item goes";
    settings.RemoveEnumText(path, "Update Animation");
    EXPECT_EQ(settings.ReadEnum(path, 5), 0);

    EXPECT_EQ(settings.ReadEnumText("Export|AdvOptGrp|UnitsGrp|UnitsSelector", "none"), "none") << "no items";
    settings.WriteEnum(path, 100);
    EXPECT_EQ(settings.ReadEnumText(path, "none"), "none");
}

TEST_F(IOSettings, TakeNewOptions) {
    const FbxPropertyRef group = settings.FindProperty("Import|IncludeGrp");
    constexpr const char* kItems[] = {"One", "one", "Two"};
    const FbxPropertyRef added =
        FbxIOSettings::AddOption(group, {0, "Mine", kEnumType, "My option", 1, FbxIOOption::kHidden, kItems});
    EXPECT_EQ(settings.ReadEnumText("Import|IncludeGrp|Mine", ""), "Two");
    EXPECT_EQ(FbxIOSettings::AddOption(group, {0, "Mine", kEnumType, nullptr, 0}), added);
    EXPECT_EQ(settings.ReadEnum("Import|IncludeGrp|Mine", 5), 0);
    EXPECT_FALSE(added.HasFlag(FbxIOOption::kHidden));

    settings.WriteDouble("Import|AdvOptGrp|FileFormat|Motion_Base|MotionFrameRate", 5);
    settings.AddOptions("Import|AdvOptGrp|FileFormat", kFormatOptions);
    EXPECT_EQ(settings.ReadDouble("Import|AdvOptGrp|FileFormat|Motion_Base|MotionFrameRate", 0), 5);
    settings.AddOptions("Import|Missing", kFormatOptions);
    EXPECT_FALSE(settings.FindProperty("Import|Missing").IsValid());
}

// Settings files

TEST_F(IOSettings, FilesBringEverythingBack) {
    const TemporaryFolder folder;
    const std::string path = folder.Path("settings.xml");
    settings.SetFlagsAt("Import|AdvOptGrp|FileFormat", FbxIOOption::kNotSaved, false);
    settings.SetName("not an element's name");
    settings.WriteInt("Import|PlugInGrp|PlugInUIWidth", -3);
    settings.WriteDouble("Import|AdvOptGrp|FileFormat|Motion_Base|MotionFrameRate", 1.0 / 3);
    settings.WriteTime("Import|AdvOptGrp|FileFormat|Motion_Base|MotionStart", FbxTimeValue(123'456'789));
    settings.WriteString("Import|PlugInGrp|PresetSelected", "<\"ä\"\n & more>");
    settings.SelectEnumText("Import|PlugInGrp|UILIndex", "JPN");
    settings.SetLanguageLabel(settings.FindProperty("Import|IncludeGrp"), "What to read");
    settings.SetFlagsAt("Import|StatisticsGrp", FbxIOOption::kHidden, true);
    ASSERT_TRUE(settings.WriteXmlFile(path));

    FbxIOSettings& other = MakeSettings();
    other.SetFlagsAt("Import|AdvOptGrp|FileFormat", FbxIOOption::kNotSaved, false);
    ASSERT_TRUE(other.ReadXmlFile(path));
    EXPECT_TRUE(other.CompareTo(settings));
    const auto expected = Describe(settings);
    for (const auto& [option, description] : Describe(other)) EXPECT_EQ(description, expected.at(option));
}

TEST_F(IOSettings, FilesCanLieAmongTheUsersDocuments) {
    const TemporaryFolder home;
    home.Write("Documents/presets/empty", "");
    const std::string previous = std::getenv("HOME") ? std::getenv("HOME") : "";
    setenv("HOME", home.Path().c_str(), 1);
    settings.WriteInt("Import|PlugInGrp|PlugInUIWidth", 7);
    EXPECT_TRUE(settings.WriteXmlSubtreeToPersonalFolder("presets", "mine.xml", "Import"));
    FbxIOSettings& other = MakeSettings();
    EXPECT_TRUE(other.ReadXmlFromPersonalFolder("/presets", "mine.xml"));
    setenv("HOME", previous.c_str(), 1);
    EXPECT_TRUE(home.Has("Documents/presets/mine.xml"));
    EXPECT_EQ(other.ReadInt("Import|PlugInGrp|PlugInUIWidth", 0), 7);
}

/// "Export" has a group of the same name.
TEST_F(IOSettings, FilesCanHoldADeeperGroup) {
    const TemporaryFolder folder;
    settings.WriteBool("Import|IncludeGrp|Animation", false);
    settings.WriteBool("Export|IncludeGrp|Animation", false);
    ASSERT_TRUE(settings.WriteXmlSubtree(folder.Path("group.xml"), "Import|IncludeGrp"));
    FbxIOSettings& other = MakeSettings();
    ASSERT_TRUE(other.ReadXmlFile(folder.Path("group.xml")));
    EXPECT_FALSE(other.ReadBool("Import|IncludeGrp|Animation", true));
    EXPECT_TRUE(other.ReadBool("Export|IncludeGrp|Animation", true));
}

TEST_F(IOSettings, FilesLeaveOutWhatIsNotSaved) {
    const TemporaryFolder folder;
    ASSERT_TRUE(settings.WriteXmlSubtree(folder.Path("import.xml"), "Import"));
    const std::string text = folder.Read("import.xml");
    for (const char* name : {"FirstTimeRunNotice", "EmbedTexture", "AxisConvGrp", "Cache", "SamplingPanel",
                             "FileFormat", "MergeModeDescription", "OneClickMerge", "ScaleConversion"}) {
        EXPECT_EQ(text.find(std::string("<") + name + " "), text.npos) << name;
    }
    EXPECT_NE(text.find(R"(<Camera UIH="0" UID="0" UIG="0" UIBG="0" lbENU="Cameras" dt="Bool" v="1"/>)"),
              text.npos);
    EXPECT_FALSE(settings.WriteXmlSubtree(folder.Path("none.xml"), "Import|Missing"));
    EXPECT_FALSE(folder.Has("none.xml"));
}

TEST_F(IOSettings, FilesSurviveNamesThatXmlCantHold) {
    const TemporaryFolder folder;
    const FbxPropertyRef group = settings.FindProperty("Import|PlugInGrp");
    for (const char* name : {"Two words", "<", "1st", ""}) FbxIOSettings::AddOption(group, {.name = name});
    settings.WriteInt("Import|PlugInGrp|PlugInUIWidth", 7);
    ASSERT_TRUE(settings.WriteXmlFile(folder.Path("settings.xml")));
    FbxIOSettings& other = MakeSettings();
    EXPECT_TRUE(other.ReadXmlFile(folder.Path("settings.xml")));
    EXPECT_EQ(other.ReadInt("Import|PlugInGrp|PlugInUIWidth", 0), 7);
}

TEST_F(IOSettings, FilesChangeOnlyWhatTheyName) {
    const TemporaryFolder folder;
    const auto read = [&](const char* content) {
        return settings.ReadXmlFile(folder.Write("file.xml", content));
    };
    EXPECT_TRUE(read(R"(<Import>
        <Unknown v="1"><IncludeGrp UIH="1"/></Unknown>
        <IncludeGrp><MergeMode dt="Enum" v="70" enumSelected="gone" enumItem_0="ADD" enumItem_1="New" enumItem_3="x"/></IncludeGrp>
        <PlugInGrp><PlugInUIWidth dt="Integer" v="wide"/><PlugInUIHeight v="12"/></PlugInGrp>
        <AdvOptGrp><FileFormat><Motion_Base><MotionStart dt="Time" v="000:00:01:15*"/></Motion_Base></FileFormat></AdvOptGrp>
    </Import>)"));
    const FbxPropertyRef mode = settings.FindProperty("Import|IncludeGrp|MergeMode");
    EXPECT_EQ(mode.GetEnumCount(), 4);
    EXPECT_STREQ(mode.GetEnumValue(3), "New");
    EXPECT_EQ(mode.Get<int>(), 70);
    EXPECT_EQ(settings.ReadEnumText("Import|IncludeGrp|MergeMode", "none"), "none");
    EXPECT_FALSE(settings.FindProperty("Import|IncludeGrp").HasFlag(FbxIOOption::kHidden));
    EXPECT_EQ(settings.ReadInt("Import|PlugInGrp|PlugInUIWidth", 1), 0);
    EXPECT_EQ(settings.ReadInt("Import|PlugInGrp|PlugInUIHeight", 1), 12);
    EXPECT_EQ(settings.ReadTime("Import|AdvOptGrp|FileFormat|Motion_Base|MotionStart", {}),
              FbxTimeValue::FromSeconds(1.5));

    EXPECT_TRUE(read("<Elsewhere/>"));
    EXPECT_FALSE(read("<Import>"));
    EXPECT_FALSE(settings.ReadXmlFile(folder.Path("missing.xml")));
}

// Motion capture

TEST_F(IOSettings, MotionInfoFollowsTheFrameRate) {
    FbxIOMotionInfo& motion = settings.GetImportMotionInfo();
    const FbxTimeValue second = FbxTimeValue::FromSeconds(1);
    struct Case {
        FbxTimeMode mode;
        double rate;
        FbxTimeMode expectedMode;
        double expectedRate;
        FbxTimeValue period;
    };
    const Case cases[] = {
        {FbxTimeMode::kDefault, 0, FbxTimeMode::kFps30, 30, FbxTimeValue(second.GetTicks() / 30)},
        {FbxTimeMode::kDefault, 120, FbxTimeMode::kFps120, 120, FbxTimeValue(second.GetTicks() / 120)},
        {FbxTimeMode::kDefault, 40, FbxTimeMode::kDefault, 40, FbxTimeValue(second.GetTicks() / 40)},
        {FbxTimeMode::kFps24, 99, FbxTimeMode::kFps24, 24, FbxTimeValue(second.GetTicks() / 24)},
        {FbxTimeMode::kCustom, 10, FbxTimeMode::kCustom, 10, FbxTimeValue(second.GetTicks() / 10)},
        {FbxTimeMode::kCustom, 0, FbxTimeMode::kCustom, 0, FbxTimeValue(second.GetTicks() / 30)},
        {FbxTimeMode::kCustom, -5, FbxTimeMode::kCustom, -5, FbxTimeValue(second.GetTicks() / 30)},
    };
    for (const Case& c : cases) {
        motion.SetTimeMode(c.mode, c.rate);
        EXPECT_EQ(motion.GetTimeMode(), c.expectedMode) << c.rate;
        EXPECT_EQ(settings.ReadDouble("Import|AdvOptGrp|FileFormat|Motion_Base|MotionFrameRate", -1),
                  c.expectedRate);
        EXPECT_EQ(motion.GetFramePeriod(), c.period) << c.rate;
    }
}

TEST_F(IOSettings, MotionInfoLetsGoOfTheSkeletonThatItOwns) {
    FbxIOMotionInfo& motion = settings.GetImportMotionInfo();
    const auto skeleton = std::make_shared<FbxIOMotionSkeleton>();
    motion.SetASFScene(skeleton, false);
    motion.Reset();
    EXPECT_EQ(motion.GetASFScene(), skeleton.get());
    motion.SetASFScene(skeleton, true);
    motion.Reset();
    EXPECT_EQ(motion.GetASFScene(), nullptr);
    EXPECT_EQ(skeleton.use_count(), 1);
}

}  // namespace
}  // namespace fbxkit
